/*
 * Fills in one floor's sign from its battle info: the number, its colour, the marks and the reward
 * card. Init stores the info and flags before it draws, because the reward step reads them back.
 * It may run again on the same sign, so it sets both the on and the off state of what it shows.
 */
#include "modes/tower/CloneTowerFloorItem.h"
#include "account/PlayerAccount.h"
#include "engine/animation/ClipPlayer.h"
#include "model/account/CloneTowerInfo.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "rewards/RewardCard.h"

FIELDS(CloneTowerFloorItem, _floorText, _completedParent, _notReadyYet, _highlight, _rewardCard, _textColorSelected,
       _textColorCompleted, _textColorIncomplete, _textColorLocked, _rewardAnim)

void CloneTowerFloorItem::Init(Shared<CloneTowerBattleInfo> battleInfo, bool isCurrentBattle, bool hasEverBeaten,
                               const EvilCloneTowerGlobalsData* globals) {
    _data = std::move(battleInfo);
    _isCurrentBattle = isCurrentBattle;
    _hasEverBeaten = hasEverBeaten;
    _battleCompleted = CloneTowerUtility::IsFloorCompleted(*_data);

    _floorText->SetText(Format("FLOOR {0}", _data->FloorNumber));
    // The first match wins, so the current floor keeps its own colour whatever else holds. A floor
    // beaten before but not completed now is drawn as incomplete, and without the not-ready mark.
    _floorText->SetColor(_isCurrentBattle   ? _textColorSelected
                         : _battleCompleted ? _textColorCompleted
                         : _hasEverBeaten   ? _textColorIncomplete
                                            : _textColorLocked);
    _completedParent->SetActive(_battleCompleted);
    _highlight->SetActive(_isCurrentBattle);
    _notReadyYet->SetActive(!_isCurrentBattle && !_hasEverBeaten);
    ShowReward(globals);
    if (!_rewardAnim)
        return;
    // Stopped first, so that a sign which was current at the last Init doesn't go on playing.
    _rewardAnim->Stop();
    if (_isCurrentBattle)
        _rewardAnim->Play();
}

/// The first that isn't gold. A box in it is opened to show what may be in there.
static std::optional<LootData> FindPrize(const LootBoxData* box) {
    const std::vector<LootData> possible = LootUtility::AllPossibleLoot(box, false, false);
    std::optional<LootData> prize;
    if (!possible.empty())
        prize = possible.front();
    // The first entry is only a fallback, so a box with nothing but gold still shows gold.
    for (const LootData& entry : possible) {
        const StaticData* item = entry._data.Data();
        if (!item || item->_guid == Records().Globals()->_softCurrency._guid)
            continue;
        const auto* nested = dynamic_cast<const LootBoxData*>(item);
        if (!nested)
            return entry;
        // A nested box replaces the fallback, but the search goes on. From gold, a box and a hero,
        // the hero is returned; from gold and a box, the first loot out of the opened box.
        if (const auto loot = LootUtility::AggregateLoot(LootUtility::OpenLootBox(nested, PlayerAccount())); !loot.empty())
            prize = loot.front();
    }
    return prize;
}

void CloneTowerFloorItem::ShowReward(const EvilCloneTowerGlobalsData* globals) {
    if (!_rewardCard)
        return;
    const CloneTowerFloorData* floor = CloneTowerUtility::GetFloorData(globals, _data->FloorNumber);
    // A completed floor, or one without data, has no prize, and its card is hidden.
    const std::optional<LootData> prize = floor && !_battleCompleted ? FindPrize(floor->_loot) : std::nullopt;
    _rewardCard->SetActive(prize.has_value());
    if (prize)
        _rewardCard->Initialize(*prize, nullptr);
}
