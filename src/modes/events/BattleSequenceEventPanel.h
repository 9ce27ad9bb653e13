/*
 * Declares the event panel, whose two Init overloads do different work: the one without arguments
 * wires the controls, the other fills them for an event and may run again for another.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "ui/Panel.h"

class CharacterSlotButton;
class EventBattleCard;
class TopBarHUD;
struct EnergyData;
struct ScheduledEventData;

/// The battles that an event offers while it runs.
class BattleSequenceEventPanel : public Panel {
    OBJECT(BattleSequenceEventPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Init(const ScheduledEventData* eventData);

protected:
    void OnOpen() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    void ShowLook();
    void ShowStatus(std::string countdown);
    // Null when there is no energy to show here, which hides the energy group.
    const EnergyData* EventEnergy() const;
    void UpdateEventEnergyUI();
    bool DoShowLeadboardButton() const;
    void RefreshEventCardList();
    void RedrawReccomendedCharactersList();
    void OnRecommendedPressed(CharacterSlotButton* slot);
    void OnDetailsButton();
    void OnLeaderboardButton();

    Ref<TopBarHUD> _topNav;
    Ref<Button> _backButton, _detailsButton, _leaderboardButton;
    Ref<Text> _timerText, _descriptionText, _titleText;
    Ref<Image> _bgImage, _bgImage2;
    Ref<Widget> _headerImage, _bgGradient;
    std::vector<Ref<EventBattleCard>> _eventCardPrefab;  // the first is the template's
    Ref<Scroll> _eventListRect;
    Ref<Object> _reccomendedCharactersGroup;
    std::vector<Ref<CharacterSlotButton>> _reccomendedCharactersChicklets;
    Ref<Object> _eventEnergyGroup, _eventEnergyRefreshGroup;
    Ref<Text> _eventEnergyText, _eventEnergyRefreshText;

    // Null until the event is given; not owned by the panel.
    const ScheduledEventData* _eventData = nullptr;
    // Set while the cards are filled and emptied by the next OnLateFrame, so it normally lasts no
    // longer than a frame.
    Ref<EventBattleCard> _scrollNextFrame;
};
