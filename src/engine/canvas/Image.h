#pragma once
#include "engine/base/AssetReference.h"
#include "engine/canvas/Pictures.h"
#include "engine/canvas/Widget.h"

/// An icon in the style's colours, or a picture in its own.
class Image : public Widget {
    OBJECT(Image, Widget)
public:
    /// An icon by its name, or nothing for none.
    void SetIcon(std::string name);
    const std::string& Icon() const { return _icon; }
    /// "icons/castle" and the like; nothing for none. One of "pictures/" keeps its colours and its shape: what doesn't fit is cut
    /// off. It appears late if its sheet must be downloaded first.
    void SetSprite(const AssetReference& sprite);
    void SetTexture(std::shared_ptr<const GlTexture> texture, Vec2 from = {0, 0}, Vec2 to = {1, 1});
    const GlTexture* Texture() const { return _texture.get(); }
    /// The path of the picture that it shows; nothing for an icon.
    const std::string& PicturePath() const { return _picture; }
    /// False while its picture is unpacked, which begins now at the latest. One that isn't on the device counts as none.
    bool Prepare();
    /// Of the picture that it shows, in pixels; 0 for an icon.
    Vec2 PictureSize();
    /// Shows this share of it and its frame: from the left, or with `fills="round"` clockwise from the top.
    void SetFillAmount(float share);
    float FillAmount() const { return _fill; }
    /// A scale along its own axes, however it is turned; below 0 it mirrors. Between -1 and 1, or it may end at its place's edge.
    void SetOwnStretch(Vec2 stretch);
    /// Light around an icon, that wide.
    void SetGlow(float width, const Color& color);
    std::string Description() const override { return " " + _icon + _picture; }

protected:
    void PaintFrame(Painter& painter) override;
    void PaintContent(Painter& painter) override;
    bool Draws() const override { return !_icon.empty() || !_picture.empty() || _texture; }
    void OnCloned(const Component& original) override;

private:
    friend struct WidgetMaker;
    void LimitToFill(Painter& painter) const;
    void PaintGlow(Painter& painter, const Rect& inner) const;
    bool FindPicture();
    void OnPictureArrived() { PaintChanged(); }
    void PaintPicture(Painter& painter, const Rect& inner);
    Color TintOnArrival();

    std::string _icon, _picture;
    Pictures::Found _found;
    std::shared_ptr<const GlTexture> _texture;
    Vec2 _from{0, 0}, _to{1, 1}, _ownStretch{1, 1};
    float _fill = 1, _glowWidth = 0;
    Color _glow;
    bool _fillsRound = false;
    bool _isLate = false;  // it was looked for in vain
    double _arrival = -1;  // when a late one came
};
