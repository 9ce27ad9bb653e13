#pragma once
#include "engine/scene/Component.h"

class Ability;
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
    /// Whether it warns of one of them.
    bool IsOfOne(const std::vector<std::shared_ptr<Ability>>& abilities) const;
    void Recycle();

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    const AbilityInfo* _ability = nullptr;  // only to compare it
    Ref<Image> _abilityIcon;
    Ref<Text> _label;
    Optional<Animator> _animator;
};
