#pragma once
#include "engine/canvas/Pictures.h"
#include "engine/render/MaterialProperties.h"
#include "engine/scene/Object.h"

class Sprite;

/// A sign beside a node of the raid's map: who may fight there.
class AllianceRaidRestrictionSignPost : public Component {
    OBJECT(AllianceRaidRestrictionSignPost, Component)
public:
    /// A picture, or an icon. Every one stands equally high at a scale of 1.
    void Init(const AssetReference& sprite, bool isActive, float iconScale);

protected:
    void OnFrame() override;

private:
    Ref<Sprite> _icon;
    AssetReference _desaturateMaterial, _defaultMaterial;

    AssetReference _picture;
    Pictures::Found _found;  // keeps the sheet in memory
    float _iconScale = 1;
};
