#include "store/recruiting/GachaShopSceneScript.h"
#include "account/AccountManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AudioManager.h"
#include "assets/visuals/ParticleManualEmitterHelper.h"
#include "assets/visuals/ParticleTriggerScript.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/animation/SeekClips.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "engine/render/Figure.h"
#include "engine/scene/Pattern.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "store/recruiting/GachaShopPanel.h"
#include "store/recruiting/ShardRewardGroupV2.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Reopen.h"

FIELDS(GachaShopSceneScript, _animator, _enableOnActivate, _characterParent, _timeline, _shardFx, _heartFx, _particleDeathZone,
       _sounds, _flyDistanceFromCamera)
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceNormalPull1, DebugToggleAttribute("Gacha/Force Pull rarity 1"))
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceNormalPull2, DebugToggleAttribute("Gacha/Force Pull rarity 2"))
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceNormalPull3, DebugToggleAttribute("Gacha/Force Pull rarity 3"))
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceNomalPull4, DebugToggleAttribute("Gacha/Force Pull rarity 4"))
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceNewChara, DebugToggleAttribute("Gacha/Force new character on"))
DEBUG_MEMBER(GachaShopSceneScript::Debug_ForceBonusShards, DebugToggleAttribute("Gacha/Force bonus shards on"))

static constexpr int MOST_USUAL_SHARDS = 35;
static constexpr float TALL = 3, SECONDS_OF_SHARDS = 1.4f;

void GachaShopSceneScript::OnCreated() {
    for (const Ref<Particles>& flight : {_shardFx, _heartFx}) {
        flight->_zone.Set(_particleDeathZone.Get());
        flight->Owner().Get<ParticleTriggerScript>()->ParticleHit.AddListener(this, [this](int) { OnParticleHitShardBar(); });
    }
    _animator->OnCue.AddListener(this, &GachaShopSceneScript::OnCue);
}

void GachaShopSceneScript::Init() {
    ServiceLocator::Populate(_accountManager, _audioManager);
    SwitchOn(false);
}

/// Off, it also ends its routines: whoever waits for a reveal.
void GachaShopSceneScript::SwitchOn(bool on) {
    _enableOnActivate->SetActive(on);
    _animator->SetEnabled(on);
    SetEnabled(on);
}

void GachaShopSceneScript::EnableGachaShop(const StoreEntryData* selectData) {
    _panel = ServiceLocator::Get<UIManager>()->Get<GachaShopPanel>();
    SwitchOn(true);
    ResetCamera();
    Reopen(*_panel);
    _panel->Setup(this);
    _panel->SelectData(selectData);
}

void GachaShopSceneScript::DisableGachaShop() {
    if (!_panel)
        return;
    ResetCamera();
    SwitchOn(false);
    std::exchange(_panel, {})->Close(false);
}

/// Common, uncommon, rare and epic heroes come from 0 to 3.
static int StageOf(const UnitData& unit) {
    if (GachaShopSceneScript::Debug_ForceNomalPull4)
        return 3;
    const bool forced[] = {GachaShopSceneScript::Debug_ForceNormalPull1, GachaShopSceneScript::Debug_ForceNormalPull2,
                           GachaShopSceneScript::Debug_ForceNormalPull3};
    if (const auto* first = std::ranges::find(forced, true); first != std::end(forced))
        return int(first - forced);
    const auto* kind = dynamic_cast<const CharacterClassData*>(unit._class.Data());
    switch (kind ? kind->_characterRarity : CharacterRarity::Common) {
    case CharacterRarity::Common: return 0;
    case CharacterRarity::Uncommon: return 1;
    case CharacterRarity::Rare: return 2;
    case CharacterRarity::Epic: return 3;
    }
    return 0;
}

static bool IsRare(const UnitData& unit) {
    const auto* kind = dynamic_cast<const CharacterClassData*>(unit._class.Data());
    return kind && kind->_characterRarity == CharacterRarity::Rare;
}

static Task<std::string> LoadModel(const UnitData* unit) {
    try {
        co_return co_await AssetReferenceUtility::LoadTemplate(unit->_modelAsset);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return "";
    }
}

auto GachaShopSceneScript::GatherMoments(std::vector<LootData> characterLoot) -> Task<std::vector<Moment>> {
    const WaitingGuard waiting;
    std::vector<Moment> moments;
    for (const LootData& loot : characterLoot) {
        auto* unit = dynamic_cast<UnitData*>(loot._data.Data());
        if (!unit) {
            Log::Error("unexepected data " + loot._data._guid + " in character loot");
            continue;
        }
        const bool isNew = _accountManager->PendingCharacterUnlocks().contains(unit->_guid);
        _accountManager->MarkCharacterUnlockAsSeen(unit->_guid);
        moments.push_back({.Unit = unit,
                           .ShardsEarnedTotal = loot._amount,
                           .IsNew = isNew,
                           .ShowShardBonus = IsRare(*unit) && loot._amount > MOST_USUAL_SHARDS,
                           .OriginalLoot = loot,
                           .Model = co_await LoadModel(unit)});
    }
    co_return moments;
}

Task<> GachaShopSceneScript::ShowRewardMoment(std::vector<LootData> characterLoot) {
    _panel->SetSkipAll(false);
    _animator->SetBool("awaited", !characterLoot.empty());
    const std::vector<Moment> moments = co_await GatherMoments(std::move(characterLoot));
    for (size_t i = 0; i < moments.size() && !_panel->SkipAll(); i++) {
        _panel->SetMultiPullText(int(i), int(moments.size()));
        co_await ShowCharacterRewardMoment(moments[i]);
    }
    if (moments.size() > 1)
        co_await _panel->ShowSummaryPanel(moments);
}

Task<> GachaShopSceneScript::ShowCharacterRewardMoment(Moment moment) {
    _moment = std::move(moment);
    _isBarShown = false;
    _audioManager->SetMusicVolume(0);
    if (_moment.Model.empty()) {
        Log::Error("no character loaded for loot " + _moment.Unit->_guid);
        _state = GachaAnimationState::LoopIdle;
    } else {
        PlaceCharacter();
        OpenDoor();
    }
    _panel->EnableTapToSkip(true);
    co_await Until([this] { return _state != GachaAnimationState::IntroDoorTimeline; });
    ShowShardBar();
    if (!_panel->SkipAll()) {
        _panel->ShardRewardGroup().SetFinalShardAmounts();
        _panel->ShowDetailsPanel(_moment.Unit, _moment.IsNew, _moment.ShardsEarnedTotal);
    }
    co_await Until([this] { return _state == GachaAnimationState::None; });
    ResetCamera();
}

void GachaShopSceneScript::PlaceCharacter() {
    Object& figure = *Templates::Instantiate(_moment.Model, _characterParent.Get());
    _character = figure.GetOrAdd<Unit>();
    _character->Init(_moment.Unit, true, 1, 1, Records().Globals()->_homeScreenAIStrategy);
    _character->Clear();  // nobody else meets him here
    _character->UnitMaterialController()->SetXRayEffect(false);
    _character->UnitAnimationController()->SetIsMoving(true);
}

void GachaShopSceneScript::OpenDoor() {
    _state = GachaAnimationState::IntroDoorTimeline;
    _animator->SetBool("tall", _moment.Unit->_height > TALL);
    _animator->SetInteger("door", StageOf(*_moment.Unit) + 1);
}

/// The hall as it is while nobody knocks, with the player's music.
void GachaShopSceneScript::ResetCamera() {
    _state = GachaAnimationState::None;
    for (const char* parameter : {"awaited", "door", "tall", "joins", "bonus"})
        _animator->SetInteger(parameter, 0);
    _shardFx->SetActive(false);
    _heartFx->SetActive(false);
    _characterParent->DestroyChildren();
    float music = 0, effects = 0;
    AudioManager::GetAudioVolume(music, effects);
    _audioManager->SetMusicVolume(music);
}

void GachaShopSceneScript::OnCue(const std::string& cue) {
    if (_state != GachaAnimationState::IntroDoorTimeline)
        return;
    if (const AssetReference* sound = _sounds.Find(cue))
        _audioManager->PlayUIFrom(Owner(), *sound);
    if (cue == "stands")
        Arrive();
    else if (cue == "joins")
        Joins() ? Join() : JumpTo("shards");
    else if (cue == "shards")
        ShowShardBar();
    else if (cue == "shards-fly")
        Send(*_shardFx, _moment.ShardsEarnedTotal - Hearts());
    else if (cue == "hearts-fly")
        Hearts() > 0 ? Send(*_heartFx, Hearts()) : JumpTo("rests");
    else if (cue == "rests")
        _state = GachaAnimationState::LoopIdle;
}

bool GachaShopSceneScript::Joins() const { return _moment.IsNew || Debug_ForceNewChara; }

void GachaShopSceneScript::JumpTo(std::string_view cue) {
    const std::vector<Timing::Cue>& cues = _timeline->Played().Cues;
    SeekClips(*_animator, std::ranges::find(cues, cue, &Timing::Cue::Name)->Time);
}

void GachaShopSceneScript::Arrive() {
    _character->UnitAnimationController()->SetIsMoving(false);
    _character->UnitAnimationController()->DoCelebration();
    _character->DoEmote("happy");
}

void GachaShopSceneScript::Join() {
    _animator->SetBool("joins", true);
    const auto character = _accountManager->GetCharacterByUnitID(_moment.Unit->_guid, true);
    _panel->ShowNewCharaGroup(character ? character->CurrentTier : 0);
    ServiceLocator::Get<SpeechBubbleManager>()->PlayConversation(DialogEvent::RecruitPurchase, nullptr, _character.Get(),
                                                                 SpeechBubbleManager::UnitList());
}

/// Once a reveal, or the next one of the same hero would count from the wrong number.
void GachaShopSceneScript::ShowShardBar() {
    if (std::exchange(_isBarShown, true))
        return;
    _animator->SetBool("bonus", _moment.ShowShardBonus || Debug_ForceBonusShards);
    _panel->ShowShardBar(_moment);
}

int GachaShopSceneScript::Hearts() const {
    return CharacterUtils::GetTotalHearts(_accountManager->GetCharacterByUnitID(_moment.Unit->_guid, true).get(),
                                          *_accountManager->UserAccount());
}

void GachaShopSceneScript::Send(Particles& particles, int count) {
    auto& emitter = *particles.Owner().Get<ParticleManualEmitterHelper>();
    emitter.NumCycles = float(count);
    emitter.Delay = SECONDS_OF_SHARDS / float(std::max(count, 1));
    particles.SetActive(true);
    _character->DoEmote("Raise");
}

void GachaShopSceneScript::OnParticleHitShardBar() {
    if (_state != GachaAnimationState::IntroDoorTimeline)
        return;
    _panel->ShardRewardGroup().IncrementShard();
    if (const AssetReference* sound = _sounds.Find("shard"))
        _audioManager->PlayUIFrom(Owner(), *sound);
}

void GachaShopSceneScript::OnTapToSkip() {
    if (_state == GachaAnimationState::IntroDoorTimeline) {
        _state = GachaAnimationState::LoopIdle;
        _animator->SetBool("joins", Joins());
        JumpTo("rests");
        if (_character->UnitAnimationController()->IsMoving()) {
            _character->Owner().GetInChildren<Figure>()->Teleported();
            Arrive();
        }
        _panel->SkipNewCharaAnimation();
    } else if (_state == GachaAnimationState::LoopIdle) {
        ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
        _panel->HideDetailsPanel();
        _state = GachaAnimationState::None;
    }
    if (_panel->SkipAll())
        _state = GachaAnimationState::None;
}

void GachaShopSceneScript::OnLateFrame() {
    const Camera* camera = Camera::Live();
    if (!camera || !_panel)
        return;
    const Vec2 crystal = Canvas::Screen().PixelOf(_panel->ShardRewardGroup().Crystal());
    _particleDeathZone->Owner().SetPosition(camera->ScreenToWorld(Vec3(crystal, _flyDistanceFromCamera)));
}
