#pragma once
#include "engine/scene/Component.h"

class AbilityInfo;
class Animator;
class Image;
class Text;
struct AssetReference;

/// One warning. It goes back to its pool when its animation has ended.
class RaidWarningElement : public Component {
    OBJECT(RaidWarningElement, Component)
public:
    void Setup(const AbilityInfo& ability);
    void Setup(const AssetReference& icon, std::string text);
    void Recycle();

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<Image> _abilityIcon;
    Ref<Text> _label;
    Optional<Animator> _animator;
};
