/*
 * Edits the home screen part of the user's preferences: the chosen heroes and pets, the number of
 * visitors and the name tags. The controls are filled from the preferences while _isSettingUp is
 * set, and the handlers that save do nothing during that time. A choice goes through Select to the
 * account manager, and Redraw then rebuilds both lists, their counts and the two flags that the
 * next Select relies on.
 */
#include "meta/settings/SettingsGuildHallPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/FlagGuard.h"
#include "meta/settings/SettingsGuildHallCharacterListItem.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/FillRows.h"

FIELDS(SettingsGuildHallPanel, _closetButtons, _noPetsGroup, _noCharactersGroup, _petsList, _charactersList, _petsLimitText,
       _charactersLimitText, _numCharactersSlider, _numCharactersMinText, _numCharactersMaxText, _showNameTags)

static constexpr int MOST_CHARACTERS = 5, MOST_PETS = 2, MOST_VISITORS = 10;

void SettingsGuildHallPanel::Init() {
    Panel::Init();
    for (const Ref<Button>& button : _closetButtons)
        button->OnClick.AddListener(this, &SettingsGuildHallPanel::OnClose);
    _numCharactersSlider->OnValueChanged.AddListener(this, &SettingsGuildHallPanel::OnNumCharactersChanged);
    _showNameTags->OnValueChanged.AddListener(this, &SettingsGuildHallPanel::OnShowNameTagChanged);
}

void SettingsGuildHallPanel::OnOpen() {
    Panel::OnOpen();
    {
        // Without the guard, a change raised by setting the range or value could be saved as if
        // the player had made it. The braces end it before Redraw, which has a guard of its own.
        const FlagGuard settingUp(_isSettingUp);
        _numCharactersMinText->SetText("0");
        _numCharactersMaxText->SetText(NumberText(MOST_VISITORS));
        _numCharactersSlider->_wholeNumbers = true;
        _numCharactersSlider->SetRange(0, float(MOST_VISITORS));
        _numCharactersSlider->SetValue(float(_accountManager->UserPrefs()->HomeScreenMaxCharacters));
        _showNameTags->SetValue(_accountManager->UserPrefs()->HomeScreenShowNameTags, false);
    }
    Redraw();
}

void SettingsGuildHallPanel::Redraw() {
    // Marking the rows can raise OnValueChanged. Select ignores that while the flag is set;
    // otherwise it could save and enter Redraw again from within itself.
    const FlagGuard settingUp(_isSettingUp);
    // One list holds the guids of heroes and pets alike, so its size can't serve as either count.
    // With three heroes and one pet chosen, the matching rows give 3/5 and 1/2.
    const std::vector<std::string>& chosen = _accountManager->UserPrefs()->HomeScreenCharacters;
    auto show = [&](std::vector<Ref<Row>>& rows, const auto& records, auto onSelected) {
        int count = 0;
        FillRows(rows, records, [&](Row& row, const auto* record) {
            // A guid that is stored twice still marks one row and adds one to the count.
            const bool isChosen = std::ranges::count(chosen, record->_guid) > 0;
            row.Setup(record);
            row.SetIsOn(isChosen);
            row.OnValueChanged.AddListener(this, onSelected);
            count += isChosen;
        });
        return count;
    };

    std::vector<const UnitData*> characters;
    for (const Shared<Character>& character : _accountManager->UserAccount()->UnlockedCharacters())
        if (const UnitData* unit = CharacterUtils::GetUnitData(character.get()))
            characters.push_back(unit);
    const int characterCount = show(_charactersList, characters, &SettingsGuildHallPanel::OnCharacterSelected);
    // This goes by the rows and not by the characters, so the notice also appears when there are
    // characters but none has unit data.
    _noCharactersGroup->SetActive(characters.empty());
    // Reaching or passing the limit both count as full, so a stored choice that is already too
    // long can't grow further.
    _charactersAtMax = characterCount >= MOST_CHARACTERS;
    _charactersLimitText->SetText(Format("{0}/{1}", characterCount, MOST_CHARACTERS));

    std::vector<const PetData*> pets;
    for (const Shared<Pet>& pet : *_accountManager->UserAccount()->Pets)
        if (const auto* record = Records().Get<PetData>(pet->PetDataId))
            pets.push_back(record);
    const int petCount = show(_petsList, pets, &SettingsGuildHallPanel::OnPetSelected);
    _noPetsGroup->SetActive(pets.empty());
    _petsAtMax = petCount >= MOST_PETS;
    _petsLimitText->SetText(Format("{0}/{1}", petCount, MOST_PETS));
}

void SettingsGuildHallPanel::OnCharacterSelected(Row* item, bool isOn) {
    Select(item, item->UnitData()->_guid, isOn, _charactersAtMax, "Max characters selected");
}

void SettingsGuildHallPanel::OnPetSelected(Row* item, bool isOn) {
    Select(item, item->PetData()->_guid, isOn, _petsAtMax, "Max pets selected");
}

void SettingsGuildHallPanel::Select(Row* item, const std::string& id, bool isOn, bool atMax, const char* refusal) {
    if (_isSettingUp)
        return;
    // Only switching on is refused. With five heroes chosen, a sixth is switched back off, while
    // any of the five can still be taken out.
    if (isOn && atMax) {
        item->SetIsOn(false);
        return ErrorStingerPanel::Show(refusal);
    }
    _accountManager->SetCharactersOnHomeScreen(isOn, {id});
    Redraw();
}

void SettingsGuildHallPanel::OnShowNameTagChanged(bool value) {
    if (!_isSettingUp)
        _accountManager->SetHomeScreenShowNameTags(value);
}

void SettingsGuildHallPanel::OnNumCharactersChanged(float value) {
    // The slider reports a float even when it is set to whole numbers.
    if (!_isSettingUp)
        _accountManager->SetHomeScreenMaxCharacters(ToInt(value));
}
