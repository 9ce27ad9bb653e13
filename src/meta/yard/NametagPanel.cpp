/*
 * Holds the active name tags, taken from a pool, and lays them out anew in each late frame. First
 * go the tags whose anchors are gone, then names under the HUD fade, KeepApart works out how far
 * each must rise, and UpdatePosition moves the widgets. KeepApart relies on the places and
 * distances that UpdatePosition stored before, at the spawn or in the previous frame. Without a
 * camera the positions stay as they were.
 */
#include "meta/yard/NametagPanel.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/units/Unit.h"
#include "engine/base/Time.h"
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
    // A pooled tag may come back with the alpha that HideUnderHud last gave it.
    tag->Owner().Get<Widget>()->SetAlpha(1);
    if (source)
        tag->SetData(*source, true, type == NametagType::Combat, overrideLabel);
    // Placed at once, so that KeepApart already has a place and a distance for it.
    UpdatePosition(_activeNameTags.emplace_back(tag, source, source ? nullptr : altSource, isInShop));
    return tag.Get();
}

void NametagPanel::UpdatePosition(NametagData& data) const {
    if (!_camera)
        return;
    Vec3 point = !data.Anchor ? data.AltAnchor->Position() : data.AnchorToBottom ? data.Anchor->Position() : data.Anchor->Top();
    const Canvas& canvas = _uiManager->RootCanvas();
    data.Place = CanvasUtility::WorldToCanvas(canvas, point, *_camera);
    data.Distance = glm::distance(_camera->Owner().Position(), point);
    CanvasUtility::StandOn(*data.NameTag->Owner().Get<Widget>(), canvas, data.Place + Vec2(0, data.Up));
}

/// Whoever stands further away gives way upwards. He glides, and neither a step more nor less changes who it is.
void NametagPanel::KeepApart() {
    const float CLEARLY_NEARER = 0.3f, GAP = 14, STAYS_WITHIN = 12, LIFTS_PER_SECOND = 8;
    // One pass of neighbour swaps per frame, which brings the nearer ones forward over several
    // frames. Tags at 5.0 and 4.8 keep their order; at 5.0 and 4.6 they swap.
    for (size_t i = 1; i < _activeNameTags.size(); i++)
        if (_activeNameTags[i].Distance < _activeNameTags[i - 1].Distance - CLEARLY_NEARER)
            std::swap(_activeNameTags[i], _activeNameTags[i - 1]);
    auto sizeOf = [](const NametagData& data) {
        const Rect& place = data.NameTag->Owner().Get<Widget>()->Place();
        return Vec2(place.Width, place.Height);
    };
    for (size_t i = 0; i < _activeNameTags.size(); i++) {
        NametagData& tag = _activeNameTags[i];
        const Vec2 size = sizeOf(tag);
        // A tag already lifted needs more room before it comes down, which prevents flicker. Two
        // tags 100 wide collide below 114 between their middles, but a lifted one stays up until
        // 126.
        const float reach = size.x / 2 + GAP + (tag.Lift > 0 ? STAYS_WITHIN : 0);
        float bottom = tag.Place.y;
        // Only tags earlier in the order can push this one. After each push the search starts
        // over, and it ends because `bottom` only rises, so no tag can push twice.
        for (size_t j = 0; j < i;) {
            const NametagData& before = _activeNameTags[j];
            const Vec2 other = sizeOf(before);
            const float otherBottom = before.Place.y + before.Lift, otherTop = otherBottom + other.y;
            const bool isInTheWay = std::abs(tag.Place.x - before.Place.x) < reach + other.x / 2 && bottom < otherTop &&
                                    bottom + size.y > otherBottom;
            if (isInTheWay)
                bottom = otherTop;
            j = isInTheWay ? 0 : j + 1;  // higher up, another may be in its way
        }
        tag.Lift = bottom - tag.Place.y;
        // Covers a share of the remaining way that depends on the time passed: about 12% in a
        // frame of 1/60 second. Others are measured against Lift, the goal, so the gliding doesn't
        // disturb the layout.
        tag.Up += (tag.Lift - tag.Up) * (1 - std::exp(-LIFTS_PER_SECOND * Time::Delta()));
    }
}

static bool IsHudAt(Vec2 pixel) {
    return std::ranges::any_of(Canvas::Screen().WidgetsAt(pixel), [](const Widget* hit) {
        const auto* panel = hit->Owner().GetInParents<Panel>();
        return panel && panel->PanelType() == PanelType::HudOverlay;
    });
}

/// No name is written across a button. One is looked at in each frame: people only stroll.
void NametagPanel::HideUnderHud() {
    const float FADES_PER_SECOND = 10;
    if (_activeNameTags.empty())
        return;
    // The remainder also brings the index back into range when tags have gone: 4 with three tags
    // left becomes 2.
    _lookedAt = (_lookedAt + 1) % _activeNameTags.size();
    const Widget& name = *_activeNameTags[_lookedAt].NameTag->Owner().Get<Widget>();
    const Vec2 middle = Canvas::Screen().PixelOf(name), half(name.Place().Width / 2 * Canvas::Screen().PixelsPerUnit(), 0);
    // Left end, middle and right end are probed, at the height of the middle.
    _activeNameTags[_lookedAt].IsUnderHud = IsHudAt(middle - half) || IsHudAt(middle) || IsHudAt(middle + half);
    for (const NametagData& tag : _activeNameTags) {
        auto* widget = tag.NameTag->Owner().Get<Widget>();
        // The verdict on a tag stands until its next turn, while all fade in each frame; a full
        // fade takes a tenth of a second.
        const float step = FADES_PER_SECOND * Time::Delta();
        widget->SetAlpha(std::clamp(widget->Alpha() + (tag.IsUnderHud ? -step : step), 0.f, 1.f));
    }
}

void NametagPanel::KillNametag(const NametagData& data) const { _poolManager->Release(&data.NameTag->Owner()); }

void NametagPanel::RemoveNameTag(const Unit* unit) {
    auto found = std::ranges::find_if(_activeNameTags, [&](const NametagData& data) { return data.Anchor.Get() == unit; });
    // A null unit would match a tag that has only an alternative anchor, so it is turned away
    // here.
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
    // The predicate also returns the tag to the pool, which works because it is applied exactly
    // once to each element.
    std::erase_if(_activeNameTags, [this](const NametagData& data) {
        bool isGone = !data.Anchor && !data.AltAnchor;
        if (isGone)
            KillNametag(data);
        return isGone;
    });
    HideUnderHud();
    KeepApart();
    for (NametagData& data : _activeNameTags)
        UpdatePosition(data);
}
