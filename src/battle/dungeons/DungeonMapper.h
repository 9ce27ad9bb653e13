#pragma once
#include "engine/base/AssetReference.h"
#include "engine/scene/Object.h"
#include <deque>

class BattleState;
class DungeonSection;
class Encounter;
class EncounterManager;
class NavMeshSurface;
class Pattern;
class RandomManager;
struct BattleData;
struct DungeonSectionData;
struct WorldData;

/// Builds a dungeon while its battle loads: joins room to room, from the one that came with the scene, and queues an encounter
/// for each. Afterwards it counts those that are cleared, and of a generated dungeon shows only the nearest.
class DungeonMapper final : public Component {
    OBJECT(DungeonMapper, Component)
public:
    static inline bool Debug_ShowEntireDungeon = false;

    float LoadingProgress = 0;
    bool IsLoading = false;

    /// For a generated dungeon that begins further down, before its rooms are loaded.
    void SetTotalDungeonSectionsCompleted(int completedSections);
    void SetWorldTileSetOverride(const WorldData* world) { _worldTileSetOverride = world; }
    /// The battle's list, or as far as the next lesser boss. Throws without a cadence of those.
    int DungeonCountNeeded() const;
    void StartLoadingDungeonSections();
    /// Also when some have failed, and are missing.
    bool AllSectionsLoaded() const { return _allSectionsLoaded; }
    /// Placed, and not yet cleared.
    const std::vector<Ref<DungeonSection>>& DungeonSections() const { return _dungeonSections; }

    const ::BattleData* BattleData() const { return _battleData; }
    int CurrentDifficultyLevel() const { return _currentDifficultyLevel; }
    /// In the whole run, through its phases.
    int CompletedDungeonCount() const { return _totalDungeonsCompleted; }
    /// Among the rooms of this phase; -1 while the current encounter is no room's.
    int CurrentDungeonIndex() const;
    int DungeonCount() const { return int(_nextDungeonSections.size() + _dungeonSections.size()) + _completedDungeonCount; }

protected:
    void OnCreated() override;

private:
    Task<> LoadNextDungeonSections(int count);
    Task<> LoadNextDungeonSection();
    Task<> SpawnDungeonSection();
    const DungeonSectionData* GetNextDungeonSectionData();
    void DrawRoomsUpToMiniBoss();
    Task<> PreloadAssets(const DungeonSectionData* dungeonSection, AssetReference overrideDungeonAsset);
    Object* GetExitTransform();
    DungeonSection& Attach(const Pattern& room, const Object& exit);
    void QueueEncounter(DungeonSection& room);
    void OnEncounterEnd(Encounter* encounter);
    void OnDungeonSectionComplete(DungeonSection& section);
    void UpdateActiveDungeonSections(bool isFirstUpdate);
    void OnCombatComplete() { _battleActive = false; }

    EncounterManager* _encounterManager = nullptr;
    RandomManager* _randomManager = nullptr;
    BattleState* _battleState = nullptr;
    const ::BattleData* _battleData = nullptr;
    const WorldData* _worldTileSetOverride = nullptr;
    Ref<NavMeshSurface> _navMeshSurface;
    std::deque<const DungeonSectionData*> _nextDungeonSections;
    std::vector<Ref<DungeonSection>> _dungeonSections, _completedDungeons;
    int _dungeonID = 0, _currentDifficultyLevel = 1, _completedDungeonCount = 0, _totalDungeonsCompleted = 0;
    bool _loadingSections = false, _allSectionsLoaded = false, _battleActive = false;
};
