#pragma once
#include "engine/base/Color.h"
#include "engine/base/Fields.h"

/// What the world's shaders let one change, by the names that content and game use. Others don't exist.
ENUM(MaterialProperty,
     _Color,          // multiplies all colours; see-through below an alpha of 1
     _EmissionColor,  // added
     _OutlineColorVertex,
     _OutlineWidth,   // in thousandths of the screen's height
     _BlowoutColor,   // laid over the model as far as its alpha says; black leaves a silhouette
     _Desaturate,     // 0 full colour to 1 grey
     _L_F_XRAY_ON,    // 1: shines through whatever stands before it
     _TextureOffset)  // of a sprite's picture, in widths and heights; what leaves at one side comes in at the other

struct AssetFile;

/// A material is a set of these, shared by many; a renderer's own come before it.
class MaterialProperties {
public:
    static constexpr size_t COUNT = 8;

    /// A .material file: <Material _Color="#808080" _Desaturate="1"/>
    static std::shared_ptr<MaterialProperties> Parse(AssetFile file);

    bool Has(MaterialProperty property) const { return _set & 1u << int(property); }
    /// As it was set, or its default.
    Vec4 Get(MaterialProperty property) const { return _values[size_t(property)]; }
    float GetFloat(MaterialProperty property) const { return Get(property).x; }
    void Set(MaterialProperty property, Vec4 value) {
        _values[size_t(property)] = value;
        _set |= 1u << int(property);
    }
    void Set(MaterialProperty property, float value) { Set(property, Vec4(value, 0, 0, 0)); }
    void Set(MaterialProperty property, const Color& color) { Set(property, color.ToVec4()); }
    void Clear() { *this = {}; }

private:
    std::array<Vec4, COUNT> _values{
        Vec4(1), Vec4(0, 0, 0, 1), Vec4(0.086f, 0.047f, 0.102f, 1), Vec4(1.5f, 0, 0, 0), Vec4(0), Vec4(0), Vec4(0), Vec4(0)};
    uint32_t _set = 0;
};
