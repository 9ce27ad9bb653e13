#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

class AllianceMemberInfoItem;
struct Alliance;
struct AllianceInfo;

/// The charter of any alliance, and who has signed it.
class AllianceDetailsPanel : public Panel {
    OBJECT(AllianceDetailsPanel, Panel)
public:
    void Init() override;
    /// After it was opened.
    Task<> Initialize(std::string allianceId);

private:
    Task<> PopulateAllianceMembers(std::string allianceId);
    void ShowAlliance(const Alliance& alliance);
    void ShowMembers(const AllianceInfo& info);

    Ref<Object> _mainPanel;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Text> _nameText, _levelText, _membersText, _createdDateText, _raidInfo;
    Ref<InputField> _descritionText;
    std::vector<Ref<AllianceMemberInfoItem>> _members;

    int _requests = 0;  // the last one counts
};
