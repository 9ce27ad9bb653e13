#include "battle_hud/panels/BuffChiclet.h"
#include "combat/effects/Buff.h"
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"
#include "model/abilities/BuffData.h"

FIELDS(BuffChiclet, _animator, _icon, _stackFxIcon, _stackCount)

void BuffChiclet::Init(std::shared_ptr<::Buff> buff) {
    _animator ? _animator->Play("Init", 0) : _icon->SetActive(true);
    _buff = std::move(buff);
    const BuffData& data = *_buff->Data();
    const AssetReference& icon = data._miniIconAsset.Path.empty() ? data._iconAsset : data._miniIconAsset;
    _icon->SetSprite(icon);
    _stackFxIcon->SetSprite(icon);
    UpdateStackCount();
}

void BuffChiclet::Refresh() {
    if (_animator)
        _animator->Play("Refresh", 0);
    UpdateStackCount();
}

void BuffChiclet::UpdateStackCount() {
    _stackCount->SetActive(_buff->Data()->Stackable() && _buff->StackCount() > 1);
    _stackCount->SetText(std::to_string(_buff->StackCount()));
}

void BuffChiclet::Remove() {
    _buff.reset();
    _animator ? _animator->Play("Hidden") : _icon->SetActive(false);
}
