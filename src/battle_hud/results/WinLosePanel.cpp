/*
 * Shows the end of a battle in two stages. Init with the battle's data stores the result and
 * starts the intro animation, whose cues come back through OnCue to play sounds and to reach
 * AnimationEvent_OnCanSkip. That step fills in either the squads or the earned XP, and turns the
 * continue button from a speed-up into a way to close. OnFrame takes the same step if the cue has
 * not come in time. Opening the panel wipes the stored battle, so that Init must come after the
 * opening.
 */
#include "battle_hud/results/WinLosePanel.h"
#include "assets/AudioManager.h"
#include "assets/AudioSequence.h"
#include "battle_hud/results/CombatResultsCharacterOverviewPanel.h"
#include "battle_hud/results/ResultRoster.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "engine/base/Time.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(WinLosePanel, _completeResultText, _tipText, _levelTitle, _weaponQuestText, _continueButtonGraphic, _weaponQuestGroup,
       _rosterContent, _xpGroup, _combatDetailsButton, _continueButton, _completeSequence, _winSequence, _defeatSequence,
       _star1Sequence, _star2Sequence, _star3Sequence, _weaponQuestIcon, _chicletRowTemplate, _chicletPrefab, _squadsGroup,
       _allySquadGroup, _enemySquadGroup, _squadPrefab)

static constexpr float LOCKOUT_SECONDS = 10, SKIPPING_SPEED = 1'000'000, LOWERED_MUSIC_VOLUME = 0.3f;

void WinLosePanel::Init() {
    Panel::Init();
    _continueButton->OnClick.AddListener(this, &WinLosePanel::OnContinueButton);
    _combatDetailsButton->OnClick.AddListener(this, &WinLosePanel::OnCombatDetailsButton);
    _animator->OnCue.AddListener(this, &WinLosePanel::OnCue);
}

void WinLosePanel::OnOpen() {
    Panel::OnOpen();
    Clear();
}

void WinLosePanel::Init(const BattleData* data, Shared<BattleResult> battleResult, std::vector<Shared<Character>> characters,
                        int individualXPEarned) {
    _battleData = data;
    _battleResult = std::move(battleResult);
    _characters = std::move(characters);
    _xpEarned = individualXPEarned;
    // From here OnFrame waits ten seconds before it stops relying on the animation to unlock the
    // panel.
    _lockoutTime = Time::Now() + LOCKOUT_SECONDS;
    _canClose = _showSquads = false;
    _continueButtonGraphic->SetActive(false);
    _squadsGroup->SetActive(false);
    _xpGroup->SetActive(false);
    _weaponQuestGroup->SetActive(false);
    _completeResultText->SetText("");
    // Needs _battleData and _battleResult, set above, and gives the animator its parameters before
    // "intro" starts.
    ShowOutcome();
    _animator->_speed = 1;
    _animator->Play("intro", 0);
    LimitMusicVolume(LOWERED_MUSIC_VOLUME);
}

// Whatever is not NotCompleted counts as a win. Needs a _battleResult, so it can't be asked after
// Clear.
bool WinLosePanel::IsWin() const { return _battleResult->Result != BattleProgressState::NotCompleted; }

// Picks title, text and stars by battle type. A Challenge with 12 drops reads "Mimics Defeated:
// 12", while one without drops falls through to the last case and is judged like an ordinary
// battle. There the numeric value of Result is the number of stars.
void WinLosePanel::ShowOutcome() {
    const BattleType type = BattleUtility::GetBattleType(_battleData);
    _showSquads = type == BattleType::CloneTower || type == BattleType::PvPArena;
    if (type == BattleType::DailyDungeon)
        ShowCompletion("Daily Dungeon", Format("Floor Reached: {0}", _battleResult->LeaderboardScore));
    else if (type == BattleType::CloneTower)
        ShowVerdict(Format("Floor {0}", _battleResult->CloneTowerFloor), 0,
                    "Result HP will persist. Try again with another squad!");
    else if (type == BattleType::Challenge && !_battleResult->LootDropped.empty())
        ShowCompletion(_battleData->_name, Format("Mimics Defeated: {0:N0}", _battleResult->LootDropped.size()));
    else if (type == BattleType::PvPArena)
        ShowVerdict("PVP", 0, "");
    else
        ShowVerdict(_battleData->_name, int(_battleResult->Result),
                    ListUtility::TakeRandom(_battleData->_battleTips, Random::Cosmetic()));
}

// For battles that are won or lost. The tip is meant for a loss, so its text is blank after a win.
void WinLosePanel::ShowVerdict(const std::string& title, int stars, const std::string& tip) {
    _levelTitle->SetText(title);
    _tipText->SetText(IsWin() ? "" : tip);
    _animator->SetBool("IsWin", IsWin());
    _animator->SetBool("IsLoss", !IsWin());
    _animator->SetBool("HasTip", !tip.empty());
    _animator->SetInteger("Stars", stars);
}

// For battles that are measured by how far one got: with both flags false the animator takes them
// for neither a win nor a loss.
void WinLosePanel::ShowCompletion(const std::string& title, const std::string& result) {
    _levelTitle->SetText(title);
    _completeResultText->SetText(result);
    _animator->SetBool("IsWin", false);
    _animator->SetBool("IsLoss", false);
}

// The cue's name selects a member pointer from the table, so "PlayAudio_Star2" plays whatever
// _star2Sequence holds. A cue that matches no name does nothing.
void WinLosePanel::OnCue(const std::string& cue) {
    static constexpr std::pair<std::string_view, Ref<AudioSequence> WinLosePanel::*> SOUNDS[] = {
        {"PlayAudio_Complete", &WinLosePanel::_completeSequence}, {"PlayAudio_Win", &WinLosePanel::_winSequence},
        {"PlayAudio_Lose", &WinLosePanel::_defeatSequence},       {"PlayAudio_Star1", &WinLosePanel::_star1Sequence},
        {"PlayAudio_Star2", &WinLosePanel::_star2Sequence},       {"PlayAudio_Star3", &WinLosePanel::_star3Sequence}};
    if (cue == "AnimationEvent_OnCanSkip")
        return AnimationEvent_OnCanSkip();
    for (const auto& [name, sequence] : SOUNDS)
        if (cue == name)
            (this->*sequence)->PlaySequence();
}

// The fallback for a cue that has not arrived. It falls silent once _canClose is set, so the error
// is logged at most once for each Init.
void WinLosePanel::OnFrame() {
    if (State() != PanelState::Open || !_battleResult || _canClose || Time::Now() <= _lockoutTime)
        return;
    AnimationEvent_OnCanSkip();
    Log::Error("WTF happened to my animation event");
}

void WinLosePanel::AnimationEvent_OnCanSkip() {
    // The exchange sets _canClose and tells whether it was set before, so the cue and the fallback
    // can both arrive and the cards are still built once. Without a result, before Init or after
    // Clear, nothing happens and the flag stays as it was.
    if (!_battleResult || std::exchange(_canClose, true))
        return;
    // Undoes SKIPPING_SPEED, in case the player has hurried the intro.
    _animator->_speed = 1;
    _continueButton->AppearAnew();
    _continueButtonGraphic->SetActive(true);
    _showSquads ? SetupSquads() : SetupXP();
    if (_battleData->_showStatsOnComplete)
        OnCombatDetailsButton();
}

// XP and an unlocked weapon exclude each other here: the weapon gets its turn when there are no
// characters or less than 1 XP was earned.
void WinLosePanel::SetupXP() {
    if (_characters.empty() || _xpEarned < 1)
        return ShowUnlockedWeapon();
    _xpGroup->SetActive(true);
    const auto chiclets = ResultRoster::MakeChiclets(_characters.size(), _chicletRowTemplate, _chicletPrefab, *_rosterContent);
    for (size_t i = 0; i < chiclets.size(); i++) {
        chiclets[i]->Init(_characters[i]);
        // The stored characters date from before the battle, so a death has to be looked up in the
        // result and drawn on the card as zero health.
        if (IsDead(*_characters[i]))
            chiclets[i]->ShowPersistentHealth(true, 0, false);
        chiclets[i]->ShowXPEarned(_xpEarned, _characters[i].get());
    }
}

// A character without an entry in the result counts as alive.
bool WinLosePanel::IsDead(const Character& character) const {
    const CharacterBattleResult* result = CombatResultsCharacterOverviewPanel::ResultOf(character, *_battleResult);
    return result && !result->Alive;
}

void WinLosePanel::ShowUnlockedWeapon() {
    EquipmentData* weapon = nullptr;
    // DoesUnlocksWeapon fills in `weapon`, which is read below after it has returned true.
    if (!IsWin() || !BattleUtility::DoesUnlocksWeapon(_battleData, &weapon))
        return;
    _weaponQuestGroup->SetActive(true);
    _weaponQuestText->SetText("Weapon Tier " + UIUtility::ToRoman(weapon->_equipmentTier) + " Unlocked!");
    const auto& classes = weapon->_classRestrictions;
    // The first class restriction decides the icon. With no restriction, or a first one that is
    // not a CharacterClassData, `owner` is null and the sprite gets an empty reference.
    const auto* owner = classes.empty() ? nullptr : dynamic_cast<CharacterClassData*>(classes.front().Data());
    _weaponQuestIcon->SetSprite(owner ? ClientCharacterUtility::GetColorIconForClass(owner->_categoryType) : AssetReference());
}

void WinLosePanel::SetupSquads() {
    _squadsGroup->SetActive(true);
    AddSquads(_battleResult->CharacterResults, *_allySquadGroup, false);
    AddSquads(_battleResult->EnemyCharacterResults, *_enemySquadGroup, true);
}

// Sorts the results by SquadId and builds one element for each id found. Results with the ids 0, 0
// and 1 give two squads, of two and one. Entries without a character are left out beforehand, so
// they don't count towards the size given to Setup.
void WinLosePanel::AddSquads(const std::vector<CharacterBattleResult>& results, Object& group, bool areEnemies) {
    OrderedMap<int, std::vector<const CharacterBattleResult*>> squads;
    // The map keeps pointers into `results`, which must not change until the squads are built.
    for (const CharacterBattleResult& result : results)
        if (result.Character)
            squads[result.SquadId].push_back(&result);
    const auto& formations = _battleResult->Formations;
    for (const auto& [id, members] : squads) {
        const Ref<SquadConfigElement> squad = _squadPrefab.Instantiate(&group);
        squad->Setup(id, int(members.size()));
        // Formations are the player's, indexed by squad id, so enemies get none. A negative id
        // turns into a huge size_t and fails the bounds check.
        if (!areEnemies && size_t(id) < formations.size() && formations[size_t(id)])
            squad->ManuallySelectFormation(formations[size_t(id)]);
        squad->AllowUnslot(false);
        for (const CharacterBattleResult* member : members)
            if (CharacterSlotButton* slot = squad->GetNextOpenSlot()) {
                slot->SlotUnit(member->Character, areEnemies);
                slot->ShowPersistentHealthDeath(true, HealthLeft(*member), member->Alive);
            }
        // Comes after the slots are filled, so that both updates see the members.
        squad->UpdateSquadInfo();
        squad->UpdateFormation();
    }
}

/// Only the tower keeps wounds.
float WinLosePanel::HealthLeft(const CharacterBattleResult& result) const {
    // In the arena the bar shows 0, and whether a unit is alive is passed to the slot separately.
    if (BattleUtility::GetBattleType(_battleData) == BattleType::PvPArena)
        return 0;
    return ClientCharacterUtility::GetCloneTowerHealthPercent(_battleResult->CloneTowerFloor, Records(), result);
}

// One button with two meanings: it closes once _canClose is set, and before that it races the
// animator ahead until AnimationEvent_OnCanSkip resets the speed.
void WinLosePanel::OnContinueButton() {
    if (_canClose)
        Close(true);
    else
        _animator->_speed = SKIPPING_SPEED;
}

void WinLosePanel::OnCombatDetailsButton() {
    // The request is dropped while the panel is still opening or already closing.
    if (State() == PanelState::Open)
        _uiManager->Open<CombatResultsCharacterOverviewPanel>()->Initialize(_characters, _battleResult);
}

// Lowers but doesn't raise: with a cap of 0.3, a volume of 0.8 becomes 0.3 and one of 0.2 stays.
// The sound effects' volume is read along with it and not used.
void WinLosePanel::LimitMusicVolume(float most) {
    if (!_audioManager)
        return;
    float music = 0, sfx = 0;
    AudioManager::GetAudioVolume(music, sfx);
    _audioManager->SetMusicVolume(std::min(music, most));
}

void WinLosePanel::OnClose() {
    // A cap of 1 puts the volume from GetAudioVolume back in force, ending the limit set by Init.
    LimitMusicVolume(1);
    Panel::OnClose();
    Clear();
}

// Runs on opening and on closing. Dropping _battleResult also stops OnFrame and
// AnimationEvent_OnCanSkip, which would otherwise work on a finished battle.
void WinLosePanel::Clear() {
    _xpEarned = 0;
    _characters.clear();
    _battleResult = nullptr;
    _allySquadGroup->DestroyChildren();
    _enemySquadGroup->DestroyChildren();
    _rosterContent->DestroyChildren();
}
