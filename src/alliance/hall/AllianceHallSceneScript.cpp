#include "alliance/hall/AllianceHallSceneScript.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/AllianceLevelUpPanel.h"
#include "alliance/hall/AllianceHallAltarFunction3DObject.h"
#include "alliance/hall/AllianceHallFloatingOverlayHUD.h"
#include "alliance/hall/AllianceHallHudPanel.h"
#include "alliance/hall/AltarObjectBlob.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/ClientStaticDataManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "engine/base/FlagGuard.h"
#include "engine/cameras/TrackedDolly.h"
#include "engine/canvas/RichText.h"
#include "engine/physics/Collider.h"
#include "meta/home/HomeState.h"
#include "meta/yard/MacroInputManager.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/characters/Character.h"
#include "model/data/ListUtility.h"
#include "model/units/UnitData.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/Reopen.h"

FIELDS(AllianceHallSceneScript, _enableOnActivate, _mainCamera, _panSpeedX, _altars, _pollCadenceSeconds)

static constexpr int MEMBERS_AT_FIRST = 3;

void AllianceHallSceneScript::Init() {
    MacroUnitManagerBaseScript::Init();
    ServiceLocator::Populate(_inputManager);
    _inputManager->OnDrag.AddListener(this, &AllianceHallSceneScript::OnDrag);
    _inputManager->OnClick.AddListener(this, &AllianceHallSceneScript::OnWorldClick);
    _inputManager->OnDragEnd.AddListener(this, &AllianceHallSceneScript::OnDragEnd);
    _accountManager->OnAllianceUpdated.AddListener(this, &AllianceHallSceneScript::OnAllianceUpdated);
    _dolly = _mainCamera->Owner().GetInParents<TrackedDolly>();
    for (size_t i = 0; i < _altars.size(); i++)
        _altars[i]->AltarIndex = int(i);
    _enableOnActivate->SetActive(false);
    SetEnabled(false);
}

void AllianceHallSceneScript::EnableScript() {
    _hudPanel = ServiceLocator::Get<UIManager>()->Get<AllianceHallHudPanel>();
    _overlayPanel = ServiceLocator::Get<UIManager>()->Get<AllianceHallFloatingOverlayHUD>();
    _enableOnActivate->SetActive(true);  // first: the name tags go by the live camera
    for (const Ref<MacroUnitAI>& character : Characters())
        character->Owner().SetActive(true);
    MacroUnitManagerBaseScript::EnableScript();
    Reopen(*_hudPanel);
    _hudPanel->SetAllianceHallScriptReference(this);
    Reopen(*_overlayPanel);
    _overlayPanel->Show();
    ResetMainCameraPos();
    SetupAltars();
    _nextPollTime = Time::Unscaled() + _pollCadenceSeconds;
    _accountManager->OnAllianceDataUpdated.AddListener(this, &AllianceHallSceneScript::AllianceDataUpdated);
    Start(EnableScriptAsync());
    Start(CheckAltarRewardAsync());
}

void AllianceHallSceneScript::DisableScript() {
    if (!_hudPanel)
        return;
    MacroUnitManagerBaseScript::DisableScript();
    for (const Ref<MacroUnitAI>& character : Characters())
        character->Owner().SetActive(false);
    _accountManager->OnAllianceDataUpdated.RemoveListener(this, &AllianceHallSceneScript::AllianceDataUpdated);
    std::exchange(_hudPanel, {})->Close(false);
    DeselectAltar();
    std::exchange(_overlayPanel, {})->Close(false);
    _lastMousePos.reset();
    _enableOnActivate->SetActive(false);
}

void AllianceHallSceneScript::OnFrame() {
    MacroUnitManagerBaseScript::OnFrame();
    if (!_hudPanel || _nextPollTime > Time::Unscaled())
        return;
    _nextPollTime = Time::Unscaled() + _pollCadenceSeconds;
    Start(_accountManager->GetAlliance(true));
}

// What the account tells.

Task<> AllianceHallSceneScript::EnableScriptAsync() {
    co_await _accountManager->GetAlliance(true);
    co_await LoadAllianceMemberCharacters();
}

void AllianceHallSceneScript::AllianceDataUpdated(Shared<Alliance> alliance) {
    _nextPollTime = Time::Unscaled() + _pollCadenceSeconds;
    if (alliance)
        SetupAltars();
    else
        LeaveForHome();
}

/// Nobody and nothing of the one before stays, whether he is in the hall or not.
void AllianceHallSceneScript::OnAllianceUpdated() {
    DespawnAll();
    for (const Ref<AltarObjectBlob>& altar : _altars)
        ClearAltarBlob(*altar);
    if (_hudPanel && !_accountManager->IsInAlliance())
        LeaveForHome();
}

void AllianceHallSceneScript::LeaveForHome() {
    if (HomeState* home = HomeState::Current())
        home->LeaveView(HomeState::SubState::AllianceHall);
}

/// One claim at a time: whoever leaves and comes back finds the first one under way.
Task<> AllianceHallSceneScript::CheckAltarRewardAsync() {
    if (_isClaiming)
        co_return;
    if (!AllianceUtility::CanClaimAllianceStatueRewards(*_accountManager->UserAccount()->AllianceInfo)) {
        ShouldShowLevelUp();
        co_return;
    }
    std::optional<std::vector<LootData>> loot;
    {
        const FlagGuard claiming(_isClaiming);
        loot = co_await _accountManager->ClaimAllianceStatueRewards();
    }
    if (!loot)
        co_return;
    if (loot->empty()) {
        ShouldShowLevelUp();
        co_return;
    }
    auto* rewards = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>();
    rewards->RewardsCompleted.AddListenerOneShot(this, [this] { ShouldShowLevelUp(); });
    rewards->EnterState(*loot, {}, nullptr, false);
}

/// Not once he has left.
bool AllianceHallSceneScript::ShouldShowLevelUp() {
    if (!_hudPanel || !_accountManager->IsInAlliance() ||
        _accountManager->UserPrefs()->LastViewedAllianceLevel >=
            _accountManager->AllianceInfo()->Alliance->AllianceProgression.CurrentLevel)
        return false;
    Reopen<AllianceLevelUpPanel>();
    return true;
}

// The altars.

void AllianceHallSceneScript::SetupAltars() {
    for (const Ref<AltarObjectBlob>& altar : _altars)
        SetupAltar(*altar);
    if (!_selectAltar)
        _overlayPanel->Show();
    _overlayPanel->UpdateAltarInfo(_altars);
}

void AllianceHallSceneScript::SetupAltar(AltarObjectBlob& altar) {
    const AllianceStatue* statue = altar.Statue();
    altar.Altar->SetActive(statue != nullptr);
    const std::string function = statue ? statue->StatueId : "";
    if (function != altar.AltarFunctionalityID) {
        ClearAltarBlob(altar);
        if (const auto* data = _staticDataManager->Get<AllianceStatueData>(function, true)) {
            altar.AltarFunctionalityID = function;
            Start(SetAltarBlobFunction(&altar, data));
        }
    } else if (altar.AltarFunctionObject && altar.AltarFunctionObject->CheckLevelUp(statue->Level))
        _hudPanel->DoLevelUpAnimation();
}

void AllianceHallSceneScript::ClearAltarBlob(AltarObjectBlob& blob) {
    if (blob.AltarFunctionalityPrefabCopy)
        blob.AltarFunctionalityPrefabCopy->Destroy();
    blob.AltarFunctionalityPrefabCopy = nullptr;
    blob.AltarFunctionObject = nullptr;
    blob.AltarFunctionalityID.clear();
}

/// Another function may have been built there meanwhile. One that can't be loaded is tried again with the next news.
Task<> AllianceHallSceneScript::SetAltarBlobFunction(Ref<AltarObjectBlob> blob, const AllianceStatueData* altarData) {
    std::string model;
    try {
        model = co_await AssetReferenceUtility::LoadTemplate(altarData->_statuePrefab);
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    if (!blob || blob->AltarFunctionalityID != altarData->_guid || blob->AltarFunctionalityPrefabCopy)
        co_return;
    if (model.empty()) {
        blob->AltarFunctionalityID.clear();
        co_return;
    }
    blob->AltarFunctionalityPrefabCopy = Templates::Instantiate(model, blob->Altar.Get());
    blob->AltarFunctionObject = blob->AltarFunctionalityPrefabCopy->GetInChildren<AllianceHallAltarFunction3DObject>(true);
    if (const AllianceStatue* statue = blob->Statue(); statue && blob->AltarFunctionObject)
        blob->AltarFunctionObject->CheckLevelUp(statue->Level);
}

void AllianceHallSceneScript::SelectAltar(AltarObjectBlob* altar) {
    if (_selectAltar)
        _selectAltar->Camera->SetActive(false);
    _selectAltar = altar;
    if (!altar)
        return;
    altar->Camera->SetActive(true);
    _hudPanel->SelectAltar(true, altar->AltarIndex);
    _overlayPanel->Hide();
    ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
}

void AllianceHallSceneScript::DeselectAltar() {
    SelectAltar(nullptr);
    if (_hudPanel)
        _hudPanel->SelectAltar(false, INT_MAX);
    if (_overlayPanel)
        _overlayPanel->Show();
}

int AllianceHallSceneScript::GetCurrentSelectedAltarIndex() const {
    return _selectAltar ? _selectAltar->AltarIndex : AllianceAltarTotalNumbers();
}

void AllianceHallSceneScript::MoveToAdjacentAltar(int direction) {
    const int target = GetCurrentSelectedAltarIndex() + direction;
    if (_selectAltar && target >= 0 && target < AllianceAltarTotalNumbers())
        SelectAltar(_altars[size_t(target)].Get());
}

// The player's hand. It is heard in the other views, too.

void AllianceHallSceneScript::OnWorldClick(Vec2 point) {
    if (!_hudPanel)
        return;
    for (const Ref<AltarObjectBlob>& altar : _altars)
        if (_inputManager->DidHitCollider(point, altar->HitBox.Get()))
            return altar == _selectAltar ? DeselectAltar() : SelectAltar(altar.Get());
}

void AllianceHallSceneScript::OnDrag(Vec2 point) {
    if (!_hudPanel || _selectAltar)
        return;
    if (_lastMousePos)
        SetCameraPan(_dolly->PathPosition() + (_lastMousePos->x - point.x) * _panSpeedX);
    _lastMousePos = point;
}

void AllianceHallSceneScript::OnDragEnd() { _lastMousePos.reset(); }
void AllianceHallSceneScript::SetCameraPan(float normalizedPos) { _dolly->SetPathPosition(normalizedPos); }

// The members' heroes.

static std::string LabelOf(const AllianceMemberInfo& member) {
    return Format("<color=red>[Lv.{0}]</color> {1}", member.AccountProgressInfo.AccountLevel, Literal(member.UserInfo.GuildName));
}

/// Whose favourite isn't there yet, in no order. Of several with the same one, only the first.
std::vector<Shared<AllianceMemberInfo>> AllianceHallSceneScript::MembersToCome() const {
    const AllianceInfo* info = _accountManager->AllianceInfo();
    if (!info || !info->AllianceMembers)
        return {};
    std::vector<Shared<AllianceMemberInfo>> members = *info->AllianceMembers;
    ListUtility::Shuffle(members);
    std::set<std::string> taken = _spawningUnitDataIds;
    std::erase_if(members, [&](const Shared<AllianceMemberInfo>& member) {
        const std::string& favorite = member->AccountProgressInfo.FavoriteCharacterId;
        const bool onlyAsks = member->GroupUserInfo.state >= int(AllianceRole::PendingRequest);
        return onlyAsks || !_staticDataManager->Get<UnitData>(favorite, true) || !taken.insert(favorite).second;
    });
    return members;
}

Task<> AllianceHallSceneScript::LoadAllianceMemberCharacters() {
    std::vector<Shared<AllianceMemberInfo>> members = MembersToCome();
    members.resize(std::min(members.size(), size_t(std::max(MEMBERS_AT_FIRST - CountPresent(), 0))));
    for (const Shared<AllianceMemberInfo>& member : members)
        if (!_hudPanel || !co_await SpawnMember(member))
            co_return;
}

Task<bool> AllianceHallSceneScript::SpawnMember(Shared<AllianceMemberInfo> member) {
    auto character = std::make_shared<Character>();
    character->UnitDataID = member->AccountProgressInfo.FavoriteCharacterId;
    character->SkinId = member->AccountProgressInfo.FavoriteCharacterSkin;
    return SpawnCharacter(character, {.OverrideLabel = LabelOf(*member)});
}

/// He comes with his owner's name, so the base has nobody to bring.
Shared<Character> AllianceHallSceneScript::GetRandomUnspawnedCharacter() {
    if (const auto members = MembersToCome(); !members.empty())
        Start(SpawnMember(members.front()));
    return nullptr;
}

void AllianceHallSceneScript::OnSpawned(MacroUnitAI& character) { character.Owner().SetActive(bool(_hudPanel)); }
