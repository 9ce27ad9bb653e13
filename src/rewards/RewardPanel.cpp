/*
 * Lays out cards for a batch of loot and remembers which way the player left. Initialize sets the
 * buttons, orders and filters the loot and passes it through AddCards to AddCard, which gives each
 * card a place of its own. _rewardItems holds those places until OnClose destroys them, so that
 * the panel can be filled again. The battle choice stays readable after closing, until the next
 * Initialize resets it.
 */
#include "rewards/RewardPanel.h"
#include "account/AccountManager.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "rewards/CharacterRewardCard.h"
#include "rewards/RewardTooltip.h"
#include "rewards/RewardUtility.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(RewardPanel, _rewardContent, _rewardPlace, _newHeroPlace, _rewardTooltipPrefab, _closeButton, _nextBattleButton,
       _repeatBattleButton, _continueButton)

void RewardPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, &RewardPanel::OnCloseButton);
    if (_continueButton)
        _continueButton->OnClick.AddListener(this, [this] { Close(true); });
    if (_nextBattleButton)
        _nextBattleButton->OnClick.AddListener(this, [this] { CloseWith(_gotoNextBattle); });
    if (_repeatBattleButton)
        _repeatBattleButton->OnClick.AddListener(this, [this] { CloseWith(_gotoRepeatBattle); });
}

void RewardPanel::Initialize(const std::vector<LootData>& loot, const std::vector<Shared<Character>>& characters,
                             Shared<DeepLinkReward> deepLink, const BattleData* repeatBattle, const BattleData* nextBattle) {
    _showBattleFlowOptions = repeatBattle || nextBattle;
    _gotoNextBattle = _gotoRepeatBattle = false;
    _animator->SetBool("postcombat_options", _showBattleFlowOptions);
    IfThere::Show(_nextBattleButton, nextBattle != nullptr);
    IfThere::Show(_repeatBattleButton, repeatBattle != nullptr);
    // OnClose empties the list, so cards found here mean that the panel was filled twice without
    // closing. They are removed, or both batches would show.
    if (!_rewardItems.empty()) {
        Log::Error(Format("initing reward panel with there are already {0} displaying", _rewardItems.size()));
        DestroyCards();
    }
    _deeplink = std::move(deepLink);
    std::vector<LootData> shown = loot;
    // New heroes come first, and both groups keep their order: shards, new hero, currency becomes
    // new hero, shards, currency.
    std::ranges::stable_partition(shown, [this](const LootData& entry) { return Joins(entry); });
    // Character XP gets no card, and neither does an amount of zero, unless the entry is a new
    // hero.
    for (const LootData& entry : shown)
        if ((entry._amount > 0 && entry._lootType != LootType::CharacterXP) || Joins(entry))
            AddCards(entry, characters);
}

bool RewardPanel::Joins(const LootData& loot) const {
    return loot._lootType == LootType::Character && loot._unlockCharacter &&
           _accountManager->PendingCharacterUnlocks().contains(loot._data._guid);
}

void RewardPanel::AddCards(const LootData& loot, const std::vector<Shared<Character>>& characters) {
    if (loot._lootType == LootType::CharacterShards) {
        for (const Shared<Character>& character : characters) {
            // Shards without an ID go to the whole team: three characters give three cards for the
            // same entry. With an ID, just the matching character gets one.
            const bool isHis = loot._data._guid.empty() || loot._data._guid == character->UnitDataID;
            if (RewardCard* card = isHis ? AddCard(loot, character.get()) : nullptr)
                card->AllowTap(false);
        }
    } else if (RewardCard* card = AddCard(loot, _accountManager->GetCharacterByUnitID(loot._data._guid, false).get()))
        card->CustomTapAction = [this](RewardCard* tapped) { ToggleTooltip(tapped); };
}

RewardCard* RewardPanel::AddCard(const LootData& loot, const Character* character) {
    Ref<Widget> place = (Joins(loot) ? _newHeroPlace : _rewardPlace).Instantiate(_rewardContent.Get());
    RewardCard* card = RewardUtility::GetRewardCard(loot, &place->Owner(), AspectRatioFitterType::AspectRatioFitter);
    if (!card) {
        // Without this, loot that has no card would leave an empty place in the row.
        place->Destroy();
        return nullptr;
    }
    if (auto* hero = dynamic_cast<CharacterRewardCard*>(card); hero && character)
        hero->InitWithCharacter(loot, *character, true, Joins(loot));
    card->ShowName(true);
    if (_deeplink)
        card->ShowFarmProgress(*_deeplink);
    _rewardItems.push_back(place);
    return card;
}

void RewardPanel::ToggleTooltip(RewardCard* card) {
    // Has to be worked out before the tooltip is destroyed. A second tap on the same card just
    // closes it, while a tap on another card moves it there.
    const bool wasOnThisCard = _tooltipInsance && _tooltipInsance->Owner().Parent() == &card->Owner();
    if (_tooltipInsance)
        _tooltipInsance->Destroy();
    if (wasOnThisCard)
        return;
    _tooltipInsance = _rewardTooltipPrefab.Instantiate(&card->Owner());
    _tooltipInsance->Button->OnClick.AddListener(this, [this] { _tooltipInsance->Destroy(); });
    _tooltipInsance->Title->SetText(UIUtility::GetItemName(card->Loot()));
    _tooltipInsance->Desc->SetText(UIUtility::GetItemDescription(&card->Loot(), Records()));
}

/// While the buttons are still on their way, a player who taps means to hurry, not to leave.
void RewardPanel::OnCloseButton() {
    // Without battle buttons the first tap closes. With them, a tap at 0.5 finishes the animations
    // and leaves the panel open, and one at 0.95 or later closes it.
    if (!_showBattleFlowOptions || _animator->NormalizedTime() >= 0.95f)
        return Close(true);
    for (Animator* animator : Owner().GetAllInChildren<Animator>())
        animator->Finish();
    _closeButton->AppearAnew();
}

void RewardPanel::CloseWith(bool& choice) {
    // Set before Close, because RewardState's listener reads the choice when the panel closes. The
    // reference is to one of the panel's own flags.
    choice = true;
    Close(true);
}

void RewardPanel::OnClose() {
    DestroyCards();
    Panel::OnClose();
}

void RewardPanel::DestroyCards() {
    // The exchange empties the member before the first place is destroyed, so nothing that runs
    // meanwhile finds half-destroyed cards in it.
    for (const Ref<Widget>& place : std::exchange(_rewardItems, {}))
        place->Destroy();
}
