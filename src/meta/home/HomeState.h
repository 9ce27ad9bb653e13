#pragma once
#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include "model/data/PreloadableUtility.h"
#include "services/GameState.h"
#include <set>

class AllianceRaidSceneScript;
class AllianceHallSceneScript;
class CloneTowerSceneScript;
class GachaShopSceneScript;
class HomeStateSceneScript;
class HomeStateUICharacterRenderer;
class MacroInputManager;
class Panel;
class Scene;
struct Character;
struct StoreEntryData;

ENUM(HomeSubState, Loading, GuildHall, RecruitHall, ManageCharacters, AllianceRaidMap, CloneTower, AllianceHall)

/// The guild's home: where the player is whenever no battle, reward or start is under way.
class HomeState : public GameState {
public:
    using SubState = HomeSubState;

    static inline bool Debug_ForceHomesceneLoadFailure = false;
    static inline bool Debug_TestBackgroundloading = true;

    Signal<> OnEnterComplete;
    // The yard, the heroes' hall, the tavern, the mirror tower, the alliance's hall and the raid's map, while the scene is
    // loaded.
    Ref<::HomeStateSceneScript> HomeStateSceneScript;
    Ref<HomeStateUICharacterRenderer> ManageCharacterRenderer;
    Ref<::GachaShopSceneScript> GachaShopSceneScript;
    Ref<::CloneTowerSceneScript> CloneTowerSceneScript;
    Ref<::AllianceRaidSceneScript> AllianceRaidSceneScript;
    Ref<::AllianceHallSceneScript> AllianceHallSceneScript;
    /// Runs once, when the next entry has loaded the scene.
    Action PostLoadAction;

    /// Nothing while the game is in another state.
    static HomeState* Current();
    static void EnterStateWithAction(Action action);
    void Enter() override;
    void Update() override;
    void Exit() override;

    /// The view that is shown.
    SubState CurrentState() const { return _subState; }
    /// Until entering has finished.
    bool Loading() const { return _loading; }

    // These do nothing before the scene is loaded. Each switches all other views off, with their panels.
    void ChangeToGuildHallState();
    void ChangeToManageState();
    /// The heroes' hall, empty, for this screen's figure. Whoever had it before no longer has. Nothing before the scene is
    /// loaded.
    HomeStateUICharacterRenderer* TakeHall(const Panel* screen);
    /// Back to the yard, unless another screen has taken the hall meanwhile.
    void LeaveHall(const Panel* screen);
    /// At that bundle, if there is any.
    void ChangeToRecruitState(const StoreEntryData* selectCard);
    void ChangeToCloneTowerState();
    void ChangeToAllianceRaidState();
    void ChangeToAllainceHallState();
    /// Back to the yard, unless another view has taken this one's place meanwhile.
    void LeaveView(SubState view);
    /// In the yard, if he is there: he looks different now.
    void RespawnCharacter(Shared<Character> character);

private:
    Task<> EnterHome();
    Task<> PreloadSprites();
    Task<Scene*> LoadScene();
    void SetUpScene(const Scene* scene);
    Task<> ClaimLastFight();
    Task<bool> RefreshAlliance();
    void StartBackgroundDownload();
    void RestoreView();
    void ShowOnly(SubState view, float shadowDistance, const Action& switchOn);
    void LeaveYard();
    void OnWorldTap(Vec2 position);

    MacroInputManager* _inputManager = nullptr;
    const Panel* _hallsScreen = nullptr;
    std::set<SpritePreloadTag> _preloadedSprites;
    SubState _subState = SubState::Loading;
    bool _loading = false, _isFightCounted = true;
    double _nextRefresh = 0;
    int _exits = 0;  // an entry ends where it waits when the state is left meanwhile
};
