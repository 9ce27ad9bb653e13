/*
 * Shows a sign's picture in the world as soon as it is ready. Init picks the picture and switches
 * the component on; OnFrame then tries again each frame until the picture can be drawn, and
 * switches the component off.
 */
#include "alliance/raid_map/AllianceRaidRestrictionSignPost.h"
#include "engine/content/Content.h"
#include "engine/render/Sprite.h"

FIELDS(AllianceRaidRestrictionSignPost, _icon, _desaturateMaterial, _defaultMaterial)

static constexpr float ICON_PIXELS = 164;
static constexpr std::string_view ICONS = "icons/", SIGNS = "pictures/signs/";

/// In the world an icon is shown as a picture of itself.
void AllianceRaidRestrictionSignPost::Init(const AssetReference& sprite, bool isActive, float iconScale) {
    _picture = sprite;
    // So "icons/tank" becomes "pictures/signs/tank"; other paths stay as they are.
    if (sprite.Path.starts_with(ICONS))
        _picture.Path = std::string(SIGNS) + sprite.Path.substr(ICONS.size());
    _found.Part = nullptr;
    _iconScale = iconScale;
    _icon->SetImage(nullptr);
    _icon->Material = Content::Loaded<MaterialProperties>(isActive ? _defaultMaterial : _desaturateMaterial);
    SetEnabled(true);
}

void AllianceRaidRestrictionSignPost::OnFrame() {
    if (!_picture.HasPath())
        return SetEnabled(false);
    if (!Gl::IsStarted())
        return;
    if (!_found.Part)
        _found = Pictures::Find(_picture);
    if (!_found.Part || !Pictures::Prepare(_found))
        return;
    const PictureSheet::View view = _found.Sheet->Show(*_found.Part);
    _icon->SetImage(view.Texture, view.From, view.To);
    // A picture 328 pixels high gets half the scale of one with 164, which evens out their
    // heights.
    _icon->Owner().SetLocalScale(Vec3(ICON_PIXELS / float(_found.Part->Size.y) * _iconScale));
    SetEnabled(false);
}
