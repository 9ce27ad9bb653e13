/*
 * Fills one hero's row from his character data and his battle result. Init sets the texts and
 * stores the amounts, but the bars need the highest amounts of all rows, so SetMax must follow
 * once every row has been initialised. A click on the button hands the row itself to the callback
 * given to Init.
 */
#include "battle_hud/results/CombatResultsCharacterListItem.h"
#include "battle_hud/panels/RaidTrackerUnitInfoComponent.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClassTypes.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "ui/UIUtility.h"

FIELDS(CombatResultsCharacterListItem, _portrait, _tierText, _levelText, _gearText, _nameText, _squadText, _dpsTrack, _healTrack,
       _recievedTrack, _detailsButton)

void CombatResultsCharacterListItem::OnCreated() {
    _detailsButton->OnClick.AddListener(this, &CombatResultsCharacterListItem::OnDetailsButton);
}

void CombatResultsCharacterListItem::Init(const CharacterBattleResult* battleResult, const Character& character,
                                          DetailsAction onDetails, int index) {
    // Comes first because a hero without a result returns early below, and a reused row would
    // otherwise keep the amounts of its last hero.
    Clear();
    _defaultIndex = index;
    _buttonAction = std::move(onDetails);
    ShowCharacter(character);
    _squadText->SetText(battleResult ? Format("Squad {0}", battleResult->SquadId) : "");
    if (!battleResult || !battleResult->StatTracker)
        return;
    const UnitDataTracker& tracker = *battleResult->StatTracker;
    const StatType health = StatType::HitPoints;
    // Each pair is Base, then Total, in the order of Amount's fields.
    _damage = {tracker.GetDamageAmountDealt(health, false), tracker.GetDamageAmountDealt(health)};
    _heal = {tracker.GetHealingAmountDealt(health, false), tracker.GetHealingAmountDealt(health)};
    _receive = {tracker.GetDamageAmountRecieved(health, false), tracker.GetDamageAmountRecieved(health)};
}

void CombatResultsCharacterListItem::ShowCharacter(const Character& character) {
    const UnitData* unit = CharacterUtils::GetUnitData(&character);
    _portrait->SetSprite(unit->_iconAsset);
    _nameText->SetText(unit->_name);
    _tierText->SetText(NumberText(character.CurrentTier));
    _levelText->SetText(Format("Lv. {0}", character.CurrentLevel));

    const int floor = CharacterUtils::EquipmentFloor(&character);
    // The highest int stands for no floor at all and is shown as tier 0.
    const int gearTier = floor == std::numeric_limits<int>::max() ? 0 : floor;
    _gearText->SetText(UIUtility::ToRoman(gearTier));
    _gearText->SetColor(Records().Get<EquipmentGlobalsData>()->TierColor(gearTier));
}

void CombatResultsCharacterListItem::SetMax(float damageMaxVal, float healMaxVal, float recievedMaxVal) {
    auto show = [](RaidTrackerUnitInfoComponent& track, const char* label, ClassCategoryType color, Amount amount, float max) {
        // With a max of 900, a base of 300 and a total of 450 fill a third and a half of the bar.
        // If nobody did anything the max is 0, and the bar stays empty instead of dividing by it.
        auto share = [&](int value) { return max > 0 ? std::clamp(float(value) / max, 0.f, 1.f) : 0; };
        track.SetInfo(label, {}, color, amount.Total, share(amount.Base), share(amount.Total));
    };
    show(*_dpsTrack, "Total Damage", ClassCategoryType::LightMelee, _damage, damageMaxVal);
    show(*_healTrack, "Total Healing", ClassCategoryType::Support, _heal, healMaxVal);
    show(*_recievedTrack, "Total Damage Received", ClassCategoryType::HeavyMelee, _receive, recievedMaxVal);
}

// Resets just the amounts and the index; the texts, the bars and the callback stay until the next
// Init or SetMax.
void CombatResultsCharacterListItem::Clear() {
    _damage = _heal = _receive = {};
    _defaultIndex = 0;
}

void CombatResultsCharacterListItem::OnDetailsButton() {
    // Calling an empty std::function would throw, and the button is connected before Init provides
    // one.
    if (_buttonAction)
        _buttonAction(*this);
}
