/*
 * Fills one row with the result of a battle: its owner, its times, its squad and its outcome. Init
 * has to come first, because it stores the result that the private steps read. ShowRank has to
 * follow it, since Init hides the rank and shows the time again. On a board that earns a currency,
 * the currency's icon takes the place of the times and the squad. Many of the controls are
 * optional, so that rows of different layouts can share this code.
 */
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "characters/cards/CharacterChiclet.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/alliance/AllianceRaid.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterStats.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/FillRows.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"

FIELDS(BattleHistoryItem, _userName, _userIcon, _allianceName, _timeSince, _completionTime, _rankText, _scoreText, _starCount,
       _damageText, _title, _youGroup, _rankGroup, _winGroup, _lossGroup, _raidGroup, _charactersGroup, _currencyImage,
       _profileButton, _characterChiclets, _showWinLossState, _hidesSquad)

static constexpr int MOST_MINUTES = 99;

void BattleHistoryItem::OnCreated() {
    if (_profileButton)
        _profileButton->OnClick.AddListener(this, [this] {
            // The result is looked up at the tap and not when the listener is added, so a row that
            // has been filled anew opens the profile of its present owner.
            if (_battleResult && Screens::Profile.IsBuilt())
                Screens::Profile(_battleResult->AccountId, false);
        });
}

void BattleHistoryItem::Init(Shared<BattleResult> battleResult, const AllianceRaidNodeInfo* allianceNodeInfo,
                             const LeaderboardEntry* userEntry) {
    _battleResult = std::move(battleResult);
    ShowOwner(userEntry);
    ShowTimes();

    // Without an entry, a known board or a currency on it, this ends up null and the row is shown
    // as a plain battle.
    const LeaderboardData* board = userEntry ? Records().Get<LeaderboardData>(userEntry->LeaderboardDataId) : nullptr;
    const CurrencyData* currency = board ? board->_currencyEarned.Data() : nullptr;
    for (const Ref<Text>& detail : {Ref<Text>(_timeSince), Ref<Text>(_completionTime)})
        IfThere::Show(detail, !currency);
    IfThere::Show(_charactersGroup, !currency && !_hidesSquad);
    IfThere::Show(_rankGroup, false);
    IfThere::Show(_currencyImage, currency != nullptr);
    if (currency)
        IfThere::SetSprite(_currencyImage, currency->_iconAsset);
    else
        ShowCharacters(_characterChiclets, *_battleResult);
    // Without the node, RaidDamage can't work out a share and falls back to the plain number.
    ShowOutcome(currency ? nullptr : allianceNodeInfo);
}

void BattleHistoryItem::ShowOwner(const LeaderboardEntry* entry) {
    auto own = [&](std::string LeaderboardEntry::* ofEntry, const std::string& ofResult) {
        // Chosen field by field: an entry with a portrait but no title gives its portrait, while
        // the title comes from the result.
        return entry && !(entry->*ofEntry).empty() ? entry->*ofEntry : ofResult;
    };
    if (_profileButton)
        _profileButton->SetInteractable(!_battleResult->AccountId.empty());
    _userName->SetPlainText(_battleResult->Username);
    _userIcon->SetSprite(
        ProfilePortraitUtility::GetProfilePortraitAsset(own(&LeaderboardEntry::OwnerPortrait, _battleResult->UserNameIcon)));
    if (_allianceName)
        _allianceName->SetPlainText(own(&LeaderboardEntry::OwnerAllianceName, _battleResult->AllianceName));
    if (_title)
        _title->SetTitle(own(&LeaderboardEntry::OwnerTitle, _battleResult->UserTitle));
}

void BattleHistoryItem::ShowTimes() {
    // A completion time ahead of this clock counts as 0 minutes. 7,500 seconds are 125 minutes and
    // read "2h 5m ago"; there are no days, so two of them read "48h 0m ago".
    const int minutes = std::max(0, RoundToInt(UnixTimeUtility::Now() - _battleResult->TimeCompleted)) / 60;
    IfThere::SetText(_timeSince,
                     minutes >= 60 ? Format("{0}h {1}m ago", minutes / 60, minutes % 60) : Format("{0}m ago", minutes));
    // 125 seconds read "02:05". From 6,000 on, which is 100 minutes, the text stays at "99:00".
    const int seconds = ToInt(_battleResult->TimeToCompletion);
    IfThere::SetText(_completionTime, seconds / 60 > MOST_MINUTES ? Format("{0}:00", MOST_MINUTES)
                                                                  : Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60));
}

std::vector<const CharacterBattleResult*> BattleHistoryItem::GetDisplayCharacters(const BattleResult& battleResult) {
    // A battle that has no id or isn't in the records counts as one with a single squad, so all
    // its known heroes are shown.
    const auto* battle = battleResult.BattleId.empty() ? nullptr : Records().Get<BattleData>(battleResult.BattleId);
    const bool leadersOnly = battle && battle->_squadSizes.size() > 1;
    std::vector<const CharacterBattleResult*> shown;
    for (const CharacterBattleResult& member : battleResult.CharacterResults)
        if (CharacterStats::IsKnown(member) && (member.IsLeader || !leadersOnly))
            shown.push_back(&member);
    // The pointers lead into the result that was passed in, so they are good just as long as it
    // lives and its list isn't changed.
    return shown;
}

void BattleHistoryItem::ShowCharacters(const std::vector<Ref<CharacterChiclet>>& chiclets, const BattleResult& battleResult) {
    const auto shown = GetDisplayCharacters(battleResult);
    for (size_t i = 0; i < chiclets.size(); i++) {
        // Chiclets without a hero are hidden, and heroes beyond the last chiclet are left out.
        chiclets[i]->SetActive(i < shown.size());
        if (i < shown.size())
            chiclets[i]->Init(shown[i]->Character, {}, shown[i]->EquippedMods, true, 0, true);
    }
}

void BattleHistoryItem::ShowOutcome(const AllianceRaidNodeInfo* node) {
    const auto* battle = _battleResult->BattleId.empty() ? nullptr : Records().Get<BattleData>(_battleResult->BattleId);
    const bool isRaid = _showWinLossState && battle && BattleUtility::GetBattleType(battle) == BattleType::AllianceRaid &&
                        BattleUtility::GetBattleFormat(battle) == BattleFormatType::Raid;
    // Relies on the order of the states: whatever comes after NotCompleted is a win. The same
    // value, as a number, is the star count.
    const bool hasWon = _battleResult->Result > BattleProgressState::NotCompleted;
    IfThere::Show(_raidGroup, isRaid);
    IfThere::Show(_winGroup, _showWinLossState && !isRaid && hasWon);
    IfThere::Show(_lossGroup, _showWinLossState && !isRaid && !hasWon);
    IfThere::SetText(_starCount, std::to_string(int(_battleResult->Result)));
    // RaidDamage reads the battle from the records without a test, so it may be called just after
    // isRaid has shown that there is one.
    if (isRaid)
        IfThere::SetText(_damageText, RaidDamage(node));
}

/// As a share of what the node's bosses have, if that is known.
std::string BattleHistoryItem::RaidDamage(const AllianceRaidNodeInfo* node) const {
    int64_t damage = 0, total = 0;
    auto find = [](const auto& results, const std::string& unitId) -> const EnemyResult* {
        auto found = std::ranges::find(results, unitId, &EnemyResult::EnemyUnitDataId);
        return found == results.end() ? nullptr : &*found;
    };
    for (const UnitDataLocatorPair& placed : Records().Get<BattleData>(_battleResult->BattleId)->_initialUnits) {
        // Damage comes from this one battle, the total from the full health in the node's state. A
        // boss of 2,000,000 left with 1,500,000 gives 500,000 damage, or 25 percent; without a
        // node the text is the plain 500,000.
        if (const EnemyResult* boss = find(_battleResult->EnemyResults, placed._unit._guid))
            damage += boss->MaxHealth - boss->FinalHealth;
        if (const EnemyResult* boss = node ? find(node->EnemyState, placed._unit._guid) : nullptr)
            total += boss->MaxHealth;
    }
    return total > 0 ? NumberText(float(damage) / float(total), "P2") : Format("{0:N0} DMG", damage);
}

void BattleHistoryItem::ShowRank(int rank, int score) {
    IfThere::Show(_rankGroup, true);
    IfThere::SetText(_rankText, std::to_string(rank));
    IfThere::SetText(_scoreText, NumberText(score, "N0"));
    // The rank takes the place of the battle's age.
    IfThere::Show(_timeSince, false);
}

void BattleHistoryItem::ShowYouGroup(bool enable) { IfThere::Show(_youGroup, enable); }
