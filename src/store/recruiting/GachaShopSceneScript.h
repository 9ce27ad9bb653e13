#pragma once
#include "assets/StringAudioClipDictionary.h"
#include "engine/animation/Animator.h"
#include "store/recruiting/GachaRewardMomentDataBlob.h"

class AccountManager;
class AudioManager;
class Collider;
class GachaShopPanel;
class Particles;
class Unit;
struct StoreEntryData;

/// The tavern in the home scene where heroes come in by the door, whether they join or bring shards. One clip, `_timeline`, leads
/// a reveal by its cues; every other clip of the hall begins with it.
class GachaShopSceneScript : public Component {
    OBJECT(GachaShopSceneScript, Component)
public:
    // A developer's switches for the next reveals.
    static inline bool Debug_ForceNormalPull1 = false, Debug_ForceNormalPull2 = false, Debug_ForceNormalPull3 = false;
    static inline bool Debug_ForceNomalPull4 = false, Debug_ForceNewChara = false, Debug_ForceBonusShards = false;

    /// The hall is off until it is entered.
    void Init();
    /// With its panel, at that bundle if there is any.
    void EnableGachaShop(const StoreEntryData* selectData);
    /// Ends a reveal where it stands.
    void DisableGachaShop();
    void OnExit() { DisableGachaShop(); }

    /// One after the other, each until the player has tapped; then all of them together.
    Task<> ShowRewardMoment(std::vector<LootData> characterLoot);
    void OnTapToSkip();

protected:
    void OnCreated() override;
    void OnLateFrame() override;

private:
    enum class GachaAnimationState { None, IntroDoorTimeline, LoopIdle };
    using Moment = GachaRewardMomentDataBlob;

    void SwitchOn(bool on);
    Task<std::vector<Moment>> GatherMoments(std::vector<LootData> characterLoot);
    Task<> ShowCharacterRewardMoment(Moment moment);
    void PlaceCharacter();
    void OpenDoor();
    void ResetCamera();

    void OnCue(const std::string& cue);
    void JumpTo(std::string_view cue);
    void Arrive();
    bool Joins() const;
    void Join();
    void ShowShardBar();
    void Send(Particles& particles, int count);
    void OnParticleHitShardBar();
    int Hearts() const;

    Optional<Animator> _animator;
    Ref<Object> _enableOnActivate, _characterParent;
    Ref<ClipPlayer> _timeline;
    Ref<Particles> _shardFx, _heartFx;
    Ref<Collider> _particleDeathZone;
    StringAudioClipDictionary _sounds;  // by cue
    float _flyDistanceFromCamera = 5;

    GachaAnimationState _state = GachaAnimationState::None;
    Moment _moment;  // which is shown
    Ref<Unit> _character;
    bool _isBarShown = false;
    Ref<GachaShopPanel> _panel;  // while the hall is on
    AccountManager* _accountManager = nullptr;
    AudioManager* _audioManager = nullptr;
};
