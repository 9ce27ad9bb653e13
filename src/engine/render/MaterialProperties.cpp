#include "engine/render/MaterialProperties.h"
#include "engine/base/FieldText.h"
#include "engine/content/Content.h"
#include "engine/render/Numbers.h"
#include "engine/render/WorldStyle.h"

std::shared_ptr<MaterialProperties> MaterialProperties::Parse(AssetFile file) {
    Element element = ReadPlainXml(file.Path, file.Bytes);
    if (element.Tag != "Material")
        element.Fail("<" + element.Tag + "> is no <Material>");
    auto material = std::make_shared<MaterialProperties>();
    for (auto& [name, text] : element.Attributes) {
        MaterialProperty property{};
        if (std::string wrong = ReadFieldText(TypeOf<MaterialProperty>::value, &property, name); !wrong.empty())
            element.Fail(wrong);
        if (Color color; text.starts_with('#') && Color::Parse(text, color))
            material->Set(property, color);
        else {
            Numbers numbers = ReadNumbers(element, name, 1, 4);
            material->Set(property, Vec4(numbers.ToVec3(), numbers[3]));
        }
    }
    return material;
}
