#include "modes/dungeon/BuffHistoryItem.h"
#include "model/abilities/BuffUtility.h"
#include "model/battle/BattleBuff.h"
#include "model/characters/ClientCharacterUtility.h"

FIELDS(BuffHistoryItem, _icon, _description)

void BuffHistoryItem::Init(const BattleBuffWrapper& buff) {
    const AssetReference& picture = buff.BattleBuff._buffImageReference;
    _icon->SetSprite(picture.HasPath() ? picture : ClientCharacterUtility::GetIconForCharacterRequirement(buff.Restriction));
    _description->SetText(BuffUtility::ToDisplayString(buff));
}
