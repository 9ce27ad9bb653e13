#pragma once
#include "battle/session/BattleSubState.h"
#include "model/data/IPreloadable.h"
#include "services/SceneLoadingManager.h"

class DungeonMapper;
class GameStateLoadingPanel;
class SquadSpawnLocators;
struct BattleBuffWrapper;
struct BattleData;
struct BattleStartParameters;
struct Character;
struct Mod;
struct UnitDataLocatorPair;
struct WorldData;

/// Makes a battle, or its next phase, ready to be fought: content, scene, music, encounters and squads, behind the loading
/// screen.
class BattleLoadSubState final : public BattleSubState {
public:
    static inline bool Debug_ForceBattleSceneLoadFailure = false;
    static inline int Debug_DailyDungeonFloorStart = 0;  // the first floor is 1; 0 leaves it to the player

    /// Before the intro or the fight begins.
    Signal<> OnLoadComplete;

    void EnterLoadState(std::shared_ptr<BattleStartParameters> battleParams);
    void Enter() override;
    void Update() override;
    void Exit() override;

    /// Also after a failure.
    bool IsLoading() const { return _isLoading; }
    /// Whose scene and rooms this phase of the daily dungeon has; nothing in other battles.
    const WorldData* DailyDungeonTileSetWorld() const { return _dailyDungeonTileSetWorld; }
    /// The box that a battle ends in when it can't begin. Its OK quits.
    static void ShowLoadFailure();

private:
    struct PvpOpponentCharacter {
        Shared<::Character> Character;
        std::vector<Shared<Mod>> Mods;
    };

    bool IsFollowingPhase() const;
    Task<> LoadBattleAsync();
    Task<> LoadPhase();
    void BeginFirstPhase();
    void PrepareScene(const Scene* loadedScene, const BattleData& data);
    void HandOver();
    float SceneProgress() const;
    float PreloadProgress() const;

    // Content.
    Task<> DownloadDependencies();
    std::vector<std::string> GatherPreloadables() const;
    AssetSet GatherAssetReferences() const;
    void GatherOpponents(std::vector<const IPreloadable*>& records) const;
    Task<Scene*> LoadSceneAsync(const BattleData* data);
    Task<> LoadMusicAsync(const BattleData* data);
    Task<> PreloadAssets();

    // Dungeons.
    int MiniBossesToSkip() const;
    void GrantDailyBuffs();
    void OfferDailyDungeonBuffs();
    void DailyDungeonEndPhaseSelection(const BattleBuffWrapper& buff, bool skipAhead);
    Task<> WaitForDailyDungeonEndPhaseSelection();
    const WorldData* DrawTileSetWorld();
    std::optional<int> RoomsCompletedBefore();
    Task<> WaitForDungeonMapper();
    float DungeonProgress() const;

    // Encounters and squads.
    static std::vector<PvpOpponentCharacter> GetPvpOpponentData(const BattleStartParameters& params);
    void Spawn(const BattleStartParameters& params, bool resetBattleLog);
    void InitializeEncounters(const BattleData& data, bool resetBattleLog);
    void LoadInitialEnemyUnits(const BattleStartParameters& params, const std::vector<UnitDataLocatorPair>& units);
    void LoadCloneTowerEnemySquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators);
    void LoadPvPEnemySquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators);
    void LoadPlayerSquads(const BattleStartParameters& params, const SquadSpawnLocators* spawnLocators);
    /// The day's and the chosen ones in the daily dungeon; none elsewhere.
    std::vector<const BattleBuffWrapper*> RestrictedBuffs() const;

    std::shared_ptr<BattleStartParameters> _battleParams;
    std::vector<PvpOpponentCharacter> _pvpOpponentdata;
    const WorldData* _dailyDungeonTileSetWorld = nullptr;
    Routine _loading;
    Ref<GameStateLoadingPanel> _loadingPanel;
    SceneLoadingManager::SceneLoad _sceneLoad;
    std::vector<Operation> _loadOperations;
    Ref<SquadSpawnLocators> _enemyLocators, _playerLocators;
    Ref<DungeonMapper> _dungeonMapper;
    bool _isLoading = false, _doUpdateLoadingPanel = false, _finishedSceneLoad = false;
    bool _expectLoadDungeon = false, _waitingForDailyDungeonSelection = false;
};
