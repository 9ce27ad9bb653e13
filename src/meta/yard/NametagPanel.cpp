#include "meta/yard/NametagPanel.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/units/Unit.h"
#include "ui/UIManager.h"

FIELDS(NametagPanel, _nametagTemplate, _gachaNametagTemplate, _content)

void NametagPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_poolManager);
}

void NametagPanel::OnOpen() {
    SetCamera();
    Panel::OnOpen();
    ShowAll(true);
}

void NametagPanel::OnClose() {
    _camera = nullptr;
    Panel::OnClose();
}

void NametagPanel::SetCamera() { SetCamera(::Camera::Live()); }
void NametagPanel::SetCamera(::Camera* camera) { _camera = camera; }
Camera* NametagPanel::Camera() const { return _camera.Get(); }

UnitNametagPlumbob* NametagPanel::SpawnNametag(Unit* source, NametagType type, Object* altSource,
                                               const std::optional<std::string>& overrideLabel) {
    bool isInShop = type == NametagType::GachaShop;
    Ref<UnitNametagPlumbob> tag =
        _poolManager->RetrieveOrInstantiate(isInShop ? _gachaNametagTemplate : _nametagTemplate, _content.Get());
    if (source)
        tag->SetData(*source, true, type == NametagType::Combat, overrideLabel);
    UpdatePosition(_activeNameTags.emplace_back(tag, source, source ? nullptr : altSource, isInShop));
    return tag.Get();
}

void NametagPanel::UpdatePosition(const NametagData& data) const {
    if (!_camera)
        return;
    Vec3 point = !data.Anchor ? data.AltAnchor->Position() : data.AnchorToBottom ? data.Anchor->Position() : data.Anchor->Top();
    const Canvas& canvas = _uiManager->RootCanvas();
    CanvasUtility::StandOn(*data.NameTag->Owner().Get<Widget>(), canvas, CanvasUtility::WorldToCanvas(canvas, point, *_camera));
}

void NametagPanel::KillNametag(const NametagData& data) const { _poolManager->Release(&data.NameTag->Owner()); }

void NametagPanel::RemoveNameTag(const Unit* unit) {
    auto found = std::ranges::find_if(_activeNameTags, [&](const NametagData& data) { return data.Anchor.Get() == unit; });
    if (!unit || found == _activeNameTags.end())
        return;
    KillNametag(*found);
    _activeNameTags.erase(found);
}

void NametagPanel::ClearAll() {
    for (const NametagData& data : std::exchange(_activeNameTags, {}))
        KillNametag(data);
}

void NametagPanel::OnLateFrame() {
    if (!_camera && State() == PanelState::Open)
        SetCamera();
    std::erase_if(_activeNameTags, [this](const NametagData& data) {
        bool isGone = !data.Anchor && !data.AltAnchor;
        if (isGone)
            KillNametag(data);
        return isGone;
    });
    for (const NametagData& data : _activeNameTags)
        UpdatePosition(data);
}
