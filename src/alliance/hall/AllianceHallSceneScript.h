#pragma once
#include "meta/yard/MacroUnitManagerBaseScript.h"

class AllianceHallFloatingOverlayHUD;
class AllianceHallHudPanel;
class AltarObjectBlob;
class MacroInputManager;
class TrackedDolly;
class VirtualCamera;
struct Alliance;
struct AllianceMemberInfo;
struct AllianceStatueData;

/// The alliance's hall in the home scene: its altars, and the favourite heroes of some members. A drag goes along the altars, a
/// tap on one comes closer.
class AllianceHallSceneScript : public MacroUnitManagerBaseScript {
    OBJECT(AllianceHallSceneScript, MacroUnitManagerBaseScript)
public:
    /// The hall is off until it is entered.
    void Init() override;
    // With its panels.
    void EnableScript() override;
    void DisableScript() override;
    /// Nothing before an altar, whose pane would cover it.
    std::string_view TalkTag() const override { return _selectAltar ? "" : "AllianceHall"; }

    void SelectAltar(AltarObjectBlob* altar);
    void DeselectAltar();
    /// -1 or 1. At either end nothing happens.
    void MoveToAdjacentAltar(int direction);
    /// Without one, how many there are.
    int GetCurrentSelectedAltarIndex() const;
    int AllianceAltarTotalNumbers() const { return int(_altars.size()); }

    /// From 0 to 1.
    void SetCameraPan(float normalizedPos);
    void ResetMainCameraPos() { SetCameraPan(0); }

protected:
    void OnFrame() override;
    Shared<Character> GetRandomUnspawnedCharacter() override;
    std::vector<std::string> GetValidLocatorIds() const override { return {POINT_LOWER}; }
    void OnSpawned(MacroUnitAI& character) override;

private:
    void OnDrag(Vec2 point);
    void OnDragEnd();
    void OnWorldClick(Vec2 point);
    void AllianceDataUpdated(Shared<Alliance> alliance);
    void OnAllianceUpdated();
    static void LeaveForHome();

    Task<> EnableScriptAsync();
    Task<> CheckAltarRewardAsync();
    bool ShouldShowLevelUp();

    void SetupAltars();
    void SetupAltar(AltarObjectBlob& altar);
    static void ClearAltarBlob(AltarObjectBlob& blob);
    Task<> SetAltarBlobFunction(Ref<AltarObjectBlob> blob, const AllianceStatueData* altarData);

    std::vector<Shared<AllianceMemberInfo>> MembersToCome() const;
    Task<> LoadAllianceMemberCharacters();
    Task<bool> SpawnMember(Shared<AllianceMemberInfo> member);

    Ref<Object> _enableOnActivate;
    Ref<VirtualCamera> _mainCamera;
    float _panSpeedX = 0.0015f;  // shares of the way for each pixel
    std::vector<Ref<AltarObjectBlob>> _altars;
    float _pollCadenceSeconds = 15;

    MacroInputManager* _inputManager = nullptr;
    Ref<TrackedDolly> _dolly;
    std::optional<Vec2> _lastMousePos;
    double _nextPollTime = 0;
    Ref<AltarObjectBlob> _selectAltar;
    Ref<AllianceHallHudPanel> _hudPanel;  // while the hall is on
    Ref<AllianceHallFloatingOverlayHUD> _overlayPanel;
    bool _isClaiming = false;
};
