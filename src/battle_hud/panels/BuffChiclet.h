#pragma once
#include "engine/scene/Component.h"

class Animator;
class Buff;
class Image;
class Text;

/// A buff's icon, with how often it is stacked.
class BuffChiclet : public Component {
    OBJECT(BuffChiclet, Component)
public:
    void Init(std::shared_ptr<::Buff> buff);
    void Refresh();
    void Remove();
    /// Nothing while it is empty.
    const std::shared_ptr<::Buff>& Buff() const { return _buff; }

private:
    void UpdateStackCount();

    Optional<Animator> _animator;
    Ref<Image> _icon, _stackFxIcon;
    Ref<Text> _stackCount;

    std::shared_ptr<::Buff> _buff;
};
