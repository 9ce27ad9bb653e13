/*
 * Runs the game's own battle state frame by frame on a clock that it moves itself, so that a
 * battle takes as little real time as the machine allows. The constructor starts the services,
 * gives them a fresh account and listens to the battle state; Parameters chooses who fights. Begin
 * then loads a battle, Step advances it by one frame, and Finish steps until IsOver. Services,
 * clock and screens are global and shared with the rest of the program, which is why the
 * destructor puts them back in a fixed order. PlayedBy has to be set before a battle becomes
 * active.
 */
#include "tools/fight/Fight.h"
#include "account/AccountManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleEventLog.h"
#include "battle/session/BattleInProgressState.h"
#include "battle/session/BattleIntroSubState.h"
#include "battle/session/BattleState.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/battle/DungeonSectionData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/data/StaticDataCatalog.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootBoxData.h"
#include "model/units/UnitData.h"
#include "services/ClientBootstrap.h"
#include "services/GameStateManager.h"
#include "tools/fight/SkilledPlayer.h"
#include "tutorials/TutorialManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

// The moment at which the clock stands when a battle begins. It is the same for all, so that
// nothing that reads the time differs between two runs.
static constexpr double START_DATE = 1767225600;

// The order counts: the look files bring the templates, and the providers must be bound before the
// locator can find the data manager that takes the records.
void Fight::StartServices(std::initializer_list<std::string_view> moreRecords) {
    Content::UseFolder(Content::FolderBesideProgram());
    // Look files stay loaded when a Fight ends and another begins, so they are read only if this
    // template is not there yet.
    if (!Templates::Contains("FenArena"))
        LoadLookFiles(Content::FolderBesideProgram());
    Templates::Instantiate("StartScene", nullptr);
    ClientBootstrap::BindServiceProviders();

    CatalogReader reader;
    reader.ReadFolder(Content::FolderBesideProgram() / "records");
    for (std::string_view records : moreRecords)
        reader.ReadFile("more.json", records);
    // Faults are logged and don't stop the start; the catalogue is filled with what the reader
    // has.
    for (const std::string& fault : reader.Faults())
        Log::Error(fault);
    ServiceLocator::Get<StaticDataManager>()->Populate(reader.Records());
}

// The window for the daily dungeon's buffs is replaced by a function that picks the first offer at
// once, as nobody is there to click. The former one is kept for the destructor.
Fight::Fight(std::string_view moreRecords)
    : _buffsWindow(std::exchange(Screens::DailyDungeonBuffs.Open,
                                 [](bool, const auto& offers, auto onChosen) { onChosen(offers[0], false); })) {
    StartServices({moreRecords});
    // Fills the three public pointers, which works only once StartServices has bound the
    // providers.
    ServiceLocator::Populate(Records, Units, Encounters);

    auto account = std::make_shared<UserAccount>();
    account->Id = "fighter";
    ServiceLocator::Get<AccountManager>()->Initialize();
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(account, true);

    auto* states = ServiceLocator::Get<GameStateManager>();
    Battle = states->GetState<BattleState>();
    // Decides for each battle anew who plays it. Auto-play stays off where the player's orders are
    // awaited, because a lesson waits for an input that auto-play would not give.
    Battle->OnBattleActive.AddListener([this] {
        auto* hand = ServiceLocator::Get<BattleInputManager>();
        hand->Autoplay = PlayedBy == Hand::Autoplay && hand->InputAllowed() && !WaitsForOrders(*Battle->BattleData());
        _player = PlayedBy == Hand::Skilled ? std::make_unique<SkilledPlayer>() : nullptr;
    });
    Battle->OnBattleComplete.AddListener([this, states] {
        // At the end of an earlier phase the battle state stays, and Step loads what follows. Only
        // after the last one is it left for no state at all, and IsOver asks whether it is active.
        if (Battle->PhaseState == BattlePhaseState::Completed)
            states->ChangeState(nullptr);
    });
}

Fight::~Fight() {
    Screens::DailyDungeonBuffs.Open = _buffsWindow;
    // The reset is only requested here; the frame after it carries it out, so that services end
    // while content is still there. Content goes after that, and the clock, which Begin has
    // stopped, follows the device again.
    Frame::RequestReset(ClientBootstrap::EndServices);
    Frame::Run(0);
    Content::Shutdown();
    CommonServiceProvider::Provider = nullptr;
    Clock::UseDevice();
}

// An encounter teaches something if one of its events is triggered by a command from the user.
static bool HasLesson(const EncounterData& encounter) {
    return std::ranges::count(encounter._triggeredEvents, EncounterEventTriggerType::UserGaveInputCommand,
                              &EncounterEventData::_triggerType) > 0;
}

bool Fight::WaitsForOrders(const BattleData& battle) {
    return std::ranges::any_of(battle._encounters, HasLesson) ||
           std::ranges::any_of(battle._dungeonSections,
                               [](const DungeonSectionData* room) { return HasLesson(room->_encounter); });
}

bool Fight::PlaysByItself(const BattleData& battle) {
    // Arena and mirror tower battles need an opponent in their parameters, which Parameters
    // doesn't supply.
    const BattleType type = BattleUtility::GetBattleType(&battle);
    return type != BattleType::PvPArena && type != BattleType::CloneTower && !WaitsForOrders(battle);
}

static Shared<Character> AsRecommended(const BattleData& battle, UnitData* hero, int level) {
    // Raises what a battle leaves at zero: a recommended level of 0 becomes 1, and a hero who
    // starts at tier 2 stays there though the battle recommends 1.
    const UnitWrapperData wrapper(hero, std::max(1, level), std::max(hero->_startingTier, battle._recommendedCharacterTier),
                                  std::max(1, battle._recommendedGearTier), battle._reccomendedAbilityLevel, {}, nullptr, 1,
                                  nullptr);
    return ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&wrapper);
}

static const CharacterClassData* ClassOf(const UnitData* unit) { return dynamic_cast<CharacterClassData*>(unit->_class.Data()); }

/// Those that a new player has come first.
static std::vector<UnitData*> AllHeroes() {
    std::vector<UnitData*> heroes;
    // Loot that is no unit arrives here as null and is passed over, as are units without a hero's
    // class, debug characters and those already in the list.
    auto add = [&](UnitData* unit) {
        if (unit && ClassOf(unit) && !unit->_isDebugCharacter && !std::ranges::count(heroes, unit))
            heroes.push_back(unit);
    };
    for (const auto& table : Records().Globals()->_newPlayerDefaultInventory->_lootTables)
        for (const auto& loot : table._weightedLoot)
            add(dynamic_cast<UnitData*>(loot._data.Data()));
    std::ranges::for_each(AllRecords<UnitData>(), add);
    return heroes;
}

/// Of those left that the slot admits, the first with the role that a squad wants there.
static Shared<Character> TakeHeroFor(const BattleData& battle, int squad, int slot, std::vector<UnitData*>& left) {
    const ClassRoleType wanted = slot == 0 ? ClassRoleType::Tank : slot == 2 ? ClassRoleType::Support : ClassRoleType::Damage;
    const auto* rule = ClientCharacterUtility::GetCharacterRequirementForSquadSlot(&battle, squad, slot);
    // The first pass insists on the role, the second takes anybody. The slot's rule holds in both,
    // so a slot can stay empty although heroes are left.
    for (bool anyRole : {false, true})
        for (UnitData* hero : left) {
            Shared<Character> character = AsRecommended(battle, hero, battle._recommendedCharacterLevel);
            if ((anyRole || ClassOf(hero)->_role == wanted) && (!rule || CharacterUtils::IsMatch(character.get(), *rule))) {
                // Taken heroes leave the list, so that no one fights twice. Erasing inside the
                // loop is possible only because the method returns right after it.
                std::erase(left, hero);
                return character;
            }
        }
    return nullptr;
}

// Null if the battle lends nobody for this place: too few squads, too short a list, or an entry
// without a unit.
static Shared<Character> LentTo(const BattleData& battle, int squad, int slot) {
    if (squad >= std::ssize(battle._npcCharacters) || slot >= std::ssize(battle._npcCharacters[size_t(squad)]._unitList))
        return nullptr;
    const UnitWrapperData& lent = battle._npcCharacters[size_t(squad)]._unitList[size_t(slot)];
    return lent._unit.Data() ? ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&lent) : nullptr;
}

static Shared<Character> Named(const BattleData& battle, const Fight::Hero& hero) {
    auto* unit = Records().Get<UnitData>(hero.Id, true);
    if (!unit || !ClassOf(unit))
        throw std::invalid_argument("there is no hero " + hero.Id);
    return AsRecommended(battle, unit, hero.Level);
}

// Three cases: a battle that brings all its fighters is taken as scripted; named heroes fill the
// slots in the order given; otherwise each slot gets the lent hero, or else one that fits. Throws
// for unknown heroes and for more than there are slots.
std::shared_ptr<BattleStartParameters> Fight::Parameters(BattleData* battle, int seed, const std::vector<Hero>& heroes) {
    if (heroes.empty() && !battle->_npcCharacters.empty() && CampaignUtility::PlacesToFill(battle) == 0) {
        auto params = BattleBridgeState::ScriptedBattleParams(battle);
        params->RandomSeed = seed;
        return params;
    }
    auto params = std::make_shared<BattleStartParameters>(BattleStartParameters{.BattleData = battle, .RandomSeed = seed});
    std::vector<UnitData*> left = AllHeroes();
    // Whoever the battle lends must not be picked a second time for another slot.
    std::erase_if(left, [&](const UnitData* hero) {
        return std::ranges::any_of(battle->_npcCharacters, [&](const UnitDataList& squad) {
            return std::ranges::count(squad._unitList, hero, [](const UnitWrapperData& lent) { return lent._unit.Data(); });
        });
    });
    std::vector<Shared<Character>> all;
    for (int squad = 0; squad < std::ssize(battle->_squadSizes); squad++) {
        auto& slots = params->PlayerComp.emplace_back(size_t(battle->_squadSizes[size_t(squad)]));
        // The number of heroes placed is also the index of the next one named. With squads of 3
        // and 3, four names fill the first squad and one slot of the second; the other two stay
        // empty.
        for (int slot = 0; slot < std::ssize(slots) && (heroes.empty() || all.size() < heroes.size()); slot++)
            if (auto hero = !heroes.empty()                ? Named(*battle, heroes[all.size()])
                            : LentTo(*battle, squad, slot) ? LentTo(*battle, squad, slot)
                                                           : TakeHeroFor(*battle, squad, slot, left))
                all.push_back(slots[size_t(slot)] = hero);
    }
    // With slots for 6 and 7 names, 6 have been placed here, and the message says so.
    if (all.size() < heroes.size())
        throw std::invalid_argument(Format("{0} takes {1} heroes at most", battle->_guid, all.size()));
    params->MainTank = ClientCharacterUtility::GetMainTank(all);
    return params;
}

void Fight::TurnAutoplayOn() {
    auto* accounts = ServiceLocator::Get<AccountManager>();
    // Works on a copy and hands that in as an update, rather than changing the account that the
    // services hold.
    auto account = std::make_shared<UserAccount>(Cloned(*accounts->UserAccount()));
    account->FeatureUnlocks.Edit()["open-autoplay"] = true;
    accounts->UpdateUserAccount(account, true);
    accounts->SetAutplaySetting(true);
    accounts->SetCombatSpeedSetting(0);
}

// To be called before Begin. The screen gets its size before the panels are made.
void Fight::Watch(int width, int height) {
    Canvas::Screen().SetPixels(width, height);
    ServiceLocator::Get<UIManager>()->InstantiatePanels();
    ServiceLocator::Get<SpeechBubbleManager>()->Initialize();
    TurnAutoplayOn();
    ServiceLocator::Get<TutorialManager>()->Initialize();
}

void Fight::Begin(std::shared_ptr<BattleStartParameters> params) {
    // Must come before loading, so that the battle finds the clock at its starting moment.
    Clock::Stop(START_DATE);
    ServiceLocator::Get<GameStateManager>()->ChangeState<BattleState>()->LoadBattle(std::move(params));
    WaitForLoading();
}

void Fight::WaitForLoading() {
    // Frames of zero seconds let the loading go on while the game's time stands still. A failure
    // shows itself only as an open message box, which would otherwise wait forever for somebody to
    // close it.
    for (auto* ui = ServiceLocator::Get<UIManager>(); !IsOver() && Battle->Initializing(); Frame::Run(0))
        if (ui->Get<MessageBoxPanel>()->State() == PanelState::Open)
            throw std::runtime_error(Battle->BattleData()->_guid + " can't be loaded");
    // Skipping is asked for again on each frame until the intro state is really left.
    for (; dynamic_cast<BattleIntroSubState*>(Battle->CurrentState()); Frame::Run(0))
        Battle->CinematicSequence(CinematicBattleSequenceType::Intro)->OnSkip();
}

void Fight::Step(float seconds) {
    // The skilled player acts before the frame, so his orders count in it, and only while there is
    // fighting.
    if (_player && dynamic_cast<BattleInProgressState*>(Battle->CurrentState()))
        _player->Act();
    // Clock and frame advance by the same amount; nothing else moves the stopped clock during a
    // battle.
    Clock::Stop(Clock::Now() + seconds);
    Frame::Run(seconds);
    // The pictures for the rewards take none of the battle's time.
    while (Tasks::IsWorking() && !dynamic_cast<BattleInProgressState*>(Battle->CurrentState()))
        Frame::Run(0);
    // The frame may have ended the battle, and then there is no phase to load and no time to
    // limit.
    if (IsOver())
        return;
    if (Battle->Initializing())
        WaitForLoading();
    else if (Encounters->BattleData() && Encounters->BattleTime() > LONGEST)
        Encounters->ForceEndCombat(false, true);
}

bool Fight::IsOver() const { return !Battle->Active(); }

const BattleResult& Fight::Finish(float step) {
    while (!IsOver())
        Step(step);
    // Refers to the result that the battle state holds, so copy it if it is needed beyond the next
    // battle.
    return *Battle->BattleResult;
}

const BattleResult& Fight::Play(std::shared_ptr<BattleStartParameters> params, float step) {
    Begin(std::move(params));
    return Finish(step);
}

std::string Fight::LogText() const {
    std::string text;
    for (const BattleEventLogItem& event : Encounters->BattleEventLog().Log)
        text += Format("{0:F2}\t{1}\t{2}\t{3}\t{4}\t{5}{6}\n", event.TimeStamp, MemberName(event.EventType), event.CasterName,
                       event.TargetName, event.BuffName.empty() ? event.AbilityName : event.BuffName, event.Amount,
                       event.IsCrit ? "!" : "");
    return text;
}

std::string Fight::Outcome(const BattleResult& result) {
    // The timeout is asked first, so a battle that ran out of time is called that and not lost.
    // Floors appear only with a score above zero, as in " floors=12".
    const char* word = result.TimedOut ? "timeout" : result.Result == BattleProgressState::NotCompleted ? "lost" : "won";
    return Format("{0} stars={1} seconds={2:F1}", word, int(result.Result), result.TimeToCompletion) +
           (result.LeaderboardScore > 0 ? Format(" floors={0}", result.LeaderboardScore) : "");
}
