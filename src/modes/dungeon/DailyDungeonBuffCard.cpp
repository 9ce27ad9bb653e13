#include "modes/dungeon/DailyDungeonBuffCard.h"
#include "model/abilities/BuffData.h"
#include "model/characters/ClientCharacterUtility.h"

FIELDS(DailyDungeonBuffCard, _animator, _majorBuffBg, _minorBuffBg, _buffImage, _buffTitle, _buffDescription, _classType,
       _classIcon, _everybody, _button)

void DailyDungeonBuffCard::OnCreated() { _button->OnClick.AddListener(this, &DailyDungeonBuffCard::OnIndividualCardClicked); }

void DailyDungeonBuffCard::SetCard(const ::BattleBuffWrapper& buffData) {
    _battleBuffWrapper = buffData;
    const BattleBuff& drawn = buffData.BattleBuff;
    const BuffData& buff = *drawn._buffDataReference;
    ShowCategory(buffData.Restriction._categoryRestriction);
    _buffTitle->SetText(buff._displayName);
    _buffDescription->SetText(buff._displayDescription);
    _buffImage->SetSprite(drawn._buffImageReference);
    _majorBuffBg->SetActive(drawn._buffVariable1 == 1);
    _minorBuffBg->SetActive(drawn._buffVariable1 != 1);
    SetCardAnimationState(0);
}

void DailyDungeonBuffCard::ShowCategory(ClassCategoryType category) {
    const bool isForAll = category == ClassCategoryType::Any;
    _everybody->SetActive(isForAll);
    _classIcon->SetActive(!isForAll);
    _classType->SetActive(!isForAll);
    if (isForAll)
        return;
    _classIcon->SetSprite(ClientCharacterUtility::GetColorIconForClass(category));
    _classType->SetText(ClientCharacterUtility::GetDisplayString(category));
}

void DailyDungeonBuffCard::SetCardAnimationState(int state) {
    _animator->Play(state == 1 ? "selected" : state == 2 ? "disabled" : "idle");
}
