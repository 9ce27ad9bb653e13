/*
 * Wins the campaign battle by battle, steering the client through its own screens and reading the
 * account to decide what to tap. A round goes home, claims quests, spends on the squad, claims
 * again and fights the highest available battle; a lost battle is still the highest one, so the
 * next round repeats it. The same choice of squad serves spending and marching, so upgrades go to
 * those who fight. The helpers named Wants decide from records and account whether a purchase is
 * possible, and the taps follow only then. The rounds end when nothing is left to win, a late
 * feature opens, or an exception says that he is stuck.
 */
#include "tools/autoplay/Campaigner.h"
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/device/Device.h"
#include "engine/http/Http.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementCache.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/MainQuestGlobalsData.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "services/GameStateManager.h"
#include <thread>

static constexpr double BATTLE_STEP = 1 / 30.0;
static constexpr float SECONDS_BETWEEN_LOOKS = 20;
static constexpr std::string_view HEROES = "ManageCharactersPanel/_backButton", QUESTS = "AchievementPanel/_backButton";
static constexpr std::string_view CAMPAIGNS = "HomePanel/_campaignSelectionSubPanelContent";
// One tap per look is enough: whoever waits calls TapFirstOf again until the goal is reached, so
// nested panels close one after another.
static constexpr std::string_view WAYS_BACK[] = {HEROES, QUESTS, "CampaignPanelCombo/_backButton", "RaidConfigPanel/_backBtn"};
static constexpr std::string_view WAYS_TO_THE_HERO[] = {"_equipmentDeeplink/_closeButton", "_closeTrainingXPButton",
                                                        "_tierUpPanelCloseButton", "_abilityView/_closeButton"};

using Squad = std::vector<Shared<Character>>;

static AccountManager& Accounts() { return *ServiceLocator::Get<AccountManager>(); }
static const FeatureUnlockGlobalsData& Features() { return *Records().Get<FeatureUnlockGlobalsData>(); }

static void TapFirstOf(std::span<const std::string_view> places) {
    if (const auto place = std::ranges::find_if(places, Robot::CanTap); place != places.end())
        Robot::Tap(*place);
}

static bool IsReady(const AchievementData* quest) {
    // A quest without a record hasn't been touched yet and counts as not ready.
    const Achievement* record = PlayerAccount().AchievementInfo->Achievements.Find(quest->_guid);
    return record && record->State == AchievementState::ReadyToCollect;
}

static bool IsDailyQuestReady() {
    return std::ranges::any_of(AchievementCache::GetAchievementsForCategory(AchievementCategory::Daily), IsReady);
}

static bool IsMainQuestReady() {
    const QuestLineData* chapter = AchievementUtility::GetActiveMainQuestLine(PlayerAccount());
    return chapter && std::ranges::any_of(chapter->_achievements.list, IsReady);
}

static Squad SquadFor(const BattleData& battle) {
    Squad squad = PlayerAccount().UnlockedCharacters();
    // The minimum keeps resize from adding empty heroes: three unlocked heroes for five places
    // give a squad of three.
    squad.resize(std::min(squad.size(), size_t(CampaignUtility::PlacesToFill(&battle))));
    return squad;
}

static Squad BenchOf(const Squad& squad) {
    Squad bench = PlayerAccount().UnlockedCharacters();
    std::erase_if(bench, [&](const auto& hero) {
        // Heroes are compared by unit id, not by pointer, because the squad may hold other copies
        // of them. Empty places in it are passed over.
        return std::ranges::any_of(squad, [&](const auto& member) { return member && member->UnitDataID == hero->UnitDataID; });
    });
    return bench;
}

// No cost means that there is nothing to buy, which counts as not affordable.
static bool Affords(const std::optional<CostData>& cost) { return cost && CostUtility::CanAfford(PlayerAccount(), *cost); }

static bool WantsStar(const Character& hero) { return CharacterUtils::CanTierUp(&hero) && Affords(UpgradeCosts::TierUp(hero)); }

static bool WantsLevel(const Character& hero, const BattleData& battle) {
    // Heroes at the battle's recommended level get no more training, which leaves the rest for
    // others. The price is for the missing part alone: with 1000 XP needed and 400 gained, it is
    // that of 600.
    return hero.CurrentLevel < battle._recommendedCharacterLevel && Accounts().IsFeatureUnlocked(Features()._trainingXP) &&
           ClientCharacterUtility::CanLevelUpFromTrainingXP(PlayerAccount(), &hero) &&
           Affords(UpgradeCosts::Training(CharacterUtils::GetCharacterXPTotalNeeded(&hero) - hero.XPProgress));
}

static bool WantsGear(const Character& hero) {
    return Accounts().IsFeatureUnlocked(Features()._crafting) &&
           ClientCharacterUtility::CanCraftBetterEquipment(PlayerAccount(), &hero);
}

/// Only the first, of the ability that the screen offers first.
static bool WantsLesson(const Character& hero) {
    const IUnlockableAbility& ability =
        dynamic_cast<const CharacterClassData&>(*CharacterUtils::GetUnitData(&hero)->_class.Data())._activeAbility;
    // Level 0 is required, so an ability that has been upgraded once is left alone from then on.
    return CharacterUtils::AbilityUpgradeLevel(&hero, ability.Ability()->_guid) == 0 &&
           CharacterUtils::CanUpgradeAbility(&hero, PlayerAccount(), &ability);
}

/// "brannoc 10**"
static std::string Describe(const Squad& squad) {
    std::string text;
    for (const Shared<Character>& hero : squad)
        if (hero)
            text += Format("{0}{1} {2}{3}", text.empty() ? "" : ", ", hero->UnitDataID, hero->CurrentLevel,
                           std::string(size_t(hero->CurrentTier), '*'));
    return text;
}

void Campaigner::Play() {
    for (;;) {
        // There is no limit to the number of defeats; what ends a losing streak is March, which
        // throws when the energy is used up.
        GoHome();
        ClaimQuests();
        const BattleData* battle = CampaignUtility::GetHighestAvailableBattle(PlayerAccount());
        // The king's fall opens the last door of home; what follows takes weeks.
        if (CampaignUtility::IsBattleComplete(PlayerAccount(), battle) || Accounts().IsFeatureUnlocked(Features()._cloneTower))
            return;
        Strengthen(*battle);
        // Claimed a second time because the upgrades just bought can complete quests too.
        ClaimQuests();
        March(*battle);
        Fight(*battle);
    }
}

void Campaigner::GoHome() {
    WaitUntil("home", [] { return Player::IsAtHome() || (TapFirstOf(WAYS_BACK), false); });
}

/// From home each time: a hero whom a quest brings calls to the tavern.
void Campaigner::ClaimQuests() {
    if (!Accounts().IsFeatureUnlocked(Features()._achievements))
        return;
    // Opens the quests on one tab, runs the given taps there and goes home again. The loops below
    // ask the account anew after each round, so they end once no quest is left in the ready state.
    auto claim = [this](std::string_view tab, const std::function<void()>& take) {
        Tap("HomePanel/_achievements/_button");
        Tap(tab);
        WaitFor(QUESTS);
        take();
        Pass(1);
        GoHome();
    };
    while (IsDailyQuestReady())
        claim("AchievementPanel/_dailyAchievements", [this] { Tap("AchievementPanel/_claimAll"); });
    // This takes one reward a round, and the active chapter is looked up again each time, so
    // claiming goes on when a new chapter begins with a quest that is ready.
    while (IsMainQuestReady())
        claim("AchievementPanel/_mainQuestAchievements", [this] {
            LookOnce("main-quest");
            TapInFirstRow("_questListContent", "_claimButton");
        });
}

void Campaigner::Strengthen(const BattleData& battle) {
    for (const Shared<Character>& member : SquadFor(battle)) {
        if (!WantsStar(*member) && !WantsLevel(*member, battle) && !WantsGear(*member) && !WantsLesson(*member))
            continue;
        // After the first hero the roster is still open, so the button at home is tapped for the
        // first one alone.
        if (Player::IsAtHome())
            Tap("HomePanel/_manageHeroes/_button");
        WaitFor(HEROES);
        TapCard("ManageCharactersPanel/_rosterScrollRect", member->UnitDataID);
        Strengthen(member->UnitDataID, battle);
    }
    GoHome();
}

void Campaigner::Strengthen(const std::string& id, const BattleData& battle) {
    // Looked up again before each question, since a purchase changes the hero, and what he wanted
    // before may no longer be possible or needed. That is why the id is passed and not the hero.
    auto hero = [&] { return Accounts().GetCharacterByUnitID(id, true); };
    if (WantsStar(*hero()))
        Buy("_promoteButton", "_teirUpPanelButton");
    if (WantsLevel(*hero(), battle))
        Buy("_trainButton/_button", "_addTrainingXPButton");
    if (WantsGear(*hero()))
        Buy("_equipmentIconGroupObject/_equipmentIcons", "_craftAllButton");
    if (WantsLesson(*hero()))
        Buy("_abilityPanelButton", "_upgradeButton");
}

void Campaigner::Buy(std::string_view door, std::string_view button) {
    Tap(door);
    WaitFor(button);
    // The picture's name goes without the leading underscore: "_craftAllButton" becomes
    // "craftAllButton".
    LookOnce(std::string(button.substr(1)));
    Tap(button);
    // The purchase may leave its own panel open. One close button is tapped per look until the
    // roster's back button can be reached, which the next purchase and GoHome rely on.
    WaitUntil("the hero", [] { return Robot::CanTap(HEROES) || (TapFirstOf(WAYS_TO_THE_HERO), false); });
}

void Campaigner::March(const BattleData& battle) {
    // Checked before any tap, so that he fails with a clear message instead of standing before a
    // battle he can't pay for.
    if (Accounts().GetEnergyAmount(battle._cost._energy) < battle._cost._amount)
        throw std::runtime_error("There is no energy left for " + battle._name);
    Tap("HomePanel/_raidSelect");
    Pass(1);
    // The choice of campaigns doesn't have to appear; without it the map is expected to open
    // directly.
    if (Robot::Find(CAMPAIGNS))
        TapInFirstRow(CAMPAIGNS, "_campaignButton");
    WaitFor("CampaignPanelCombo/_fightButton");
    // Records are compared by address: the map must have chosen the very battle that Strengthen
    // prepared for.
    if (Robot::At<CampaignPanelCombo>("CampaignPanelCombo").SelectedBattle() != &battle)
        throw std::runtime_error("The map doesn't offer " + battle._name);
    LookOnce(battle._guid + "-map");
    Tap("CampaignPanelCombo/_fightButton");
    // Heroes left from an earlier squad would take up places, so the squad is emptied before the
    // cards are tapped.
    Tap("RaidConfigPanel/_clearButton");
    for (const Shared<Character>& hero : SquadFor(battle))
        TapCard("RaidConfigPanel/_rosterScroll", hero->UnitDataID);
    LookOnce(battle._guid + "-squad");
    Tap("RaidConfigPanel/_goBtn");
}

void Campaigner::Fight(const BattleData& battle) {
    auto* state = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    auto isRaging = [&] { return state->Active() && state->CurrentStateName() == "BattleInProgressState"; };
    WaitUntil(battle._name, isRaging);
    const Shared<BattleStartParameters> attempt = state->BattleParameters;
    // A retry of the same battle adds nothing, so the list keeps the squad and bench of the first
    // try. Comparing with the last entry suffices while a battle is repeated until it is won.
    if (FirstAttempts.empty() || FirstAttempts.back().Battle->BattleData != &battle)
        FirstAttempts.push_back({attempt, BenchOf(attempt->PlayerComp.front())});
    for (const auto* encounters = ServiceLocator::Get<EncounterManager>(); isRaging(); _player.Act()) {
        // The button is a toggle, so its state is read first; a tap while it is on would switch
        // auto-play off.
        if (Robot::CanTap("CombatHudPanel/_autoButton") && !Robot::At<Toggle>("CombatHudPanel/_autoButton").IsOn())
            Robot::Tap("CombatHudPanel/_autoButton");
        // Rounded to the nearest multiple of 20 s: below 10 s gives 0 and no picture, 10 s gives
        // 1, 29 s still 1, and 30 s gives 2.
        if (const int looks = int(encounters->BattleTime() / SECONDS_BETWEEN_LOOKS + 0.5f); looks > 0)
            LookOnce(Format("{0}-{1}", battle._guid, looks));
        Pass(1, BATTLE_STEP);
    }
    WaitUntil("the result", [] { return Robot::Find("WinLosePanel"); });
    const BattleResult& result = *state->BattleResult;
    Say(Format("{0}: {1} after {2:F0} s; {3}; {4} {5} left", battle._name,
               result.Result == BattleProgressState::NotCompleted ? "lost" : Format("won, {0} of 3 stars,", int(result.Result)),
               result.TimeToCompletion, Describe(attempt->PlayerComp.front()), Accounts().GetEnergyAmount(battle._cost._energy),
               battle._cost._energy->_name));
}
