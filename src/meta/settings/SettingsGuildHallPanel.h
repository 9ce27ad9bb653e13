/*
 * Declares a panel whose heroes and pets share one row type and one path for choices. The two
 * selection handlers differ only in the record they read, the flag they pass to Select and the
 * words of the refusal.
 */
#pragma once
#include "ui/Panel.h"

class QLVFancyButtonToggle;
class SettingsGuildHallCharacterListItem;

/// Who is always to be met at home, and how many others drop in.
class SettingsGuildHallPanel : public Panel {
    OBJECT(SettingsGuildHallPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    using Row = SettingsGuildHallCharacterListItem;

    void Redraw();
    void OnCharacterSelected(Row* item, bool isOn);
    void OnPetSelected(Row* item, bool isOn);
    void Select(Row* item, const std::string& id, bool isOn, bool atMax, const char* refusal);
    void OnNumCharactersChanged(float value);
    void OnShowNameTagChanged(bool value);

    std::vector<Ref<Button>> _closetButtons;
    Ref<Object> _noPetsGroup, _noCharactersGroup;
    std::vector<Ref<Row>> _petsList, _charactersList;
    Ref<Text> _petsLimitText, _charactersLimitText, _numCharactersMinText, _numCharactersMaxText;
    Ref<Slider> _numCharactersSlider;
    Ref<QLVFancyButtonToggle> _showNameTags;

    // The two limit flags are worked out in Redraw and are only as fresh as its last run, so a
    // change to the choice has to be followed by one.
    bool _isSettingUp = false, _charactersAtMax = false, _petsAtMax = false;
};
