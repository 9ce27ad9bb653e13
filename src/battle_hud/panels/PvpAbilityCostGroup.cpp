/*
 * Draws an ability's price in colours picked by two questions: how it compares with the usual
 * price, and whether the squad can pay. SetCost can be called again and again, since it remembers
 * the last price and starts the animation only on a rise.
 */
#include "battle_hud/panels/PvpAbilityCostGroup.h"
#include "combat/abilities/Ability.h"
#include "model/abilities/IActiveAbility.h"

FIELDS(PvpAbilityCostGroup, _manaCoseAnimator, _manaCostBG, _manaCostTextMet, _manaCostTextUnmet, _manaCostBGColorMet,
       _manaCostTextColorMet, _manaCostBGColorUnmet, _manaCostTextColorUnmet, _manaCostBGColorMetDiscount,
       _manaCostTextColorMetDiscount, _manaCostBGColorUnmetDiscount, _manaCostTextColorUnmetDiscount,
       _manaCostBGColorMetExpensive, _manaCostTextColorMetExpensive, _manaCostBGColorUnmetExpensive,
       _manaCostTextColorUnmetExpensive)

void PvpAbilityCostGroup::SetCost(const Ability& ability, bool canAfford) {
    struct Look {
        Color Background, Letters;
    };
    const Look looks[3][2] = {{{_manaCostBGColorUnmetDiscount, _manaCostTextColorUnmetDiscount},
                               {_manaCostBGColorMetDiscount, _manaCostTextColorMetDiscount}},
                              {{_manaCostBGColorUnmet, _manaCostTextColorUnmet}, {_manaCostBGColorMet, _manaCostTextColorMet}},
                              {{_manaCostBGColorUnmetExpensive, _manaCostTextColorUnmetExpensive},
                               {_manaCostBGColorMetExpensive, _manaCostTextColorMetExpensive}}};
    const int price = ability.SquadManaCost, usual = ability.ActiveAbilityData->SquadManaPoolCost();
    // Rows run cheaper, usual, dearer; canAfford serves as the column, so the unmet pair must
    // stand first. A price of 3 against a usual 4 that can be paid takes looks[0][1], the discount
    // colours for met.
    const Look& look = looks[price < usual ? 0 : price == usual ? 1 : 2][canAfford];

    Text &used = canAfford ? *_manaCostTextMet : *_manaCostTextUnmet,
         &other = canAfford ? *_manaCostTextUnmet : *_manaCostTextMet;
    other.SetActive(false);
    used.SetActive(true);
    used.SetText(std::to_string(price));
    used.SetColor(look.Letters);
    _manaCostBG->SetColor(look.Background);
    // Going from 3 to 5 triggers it, from 5 to 3 doesn't. After enabling, the -1 keeps the first
    // price from counting as a rise.
    if (_lastFrameManaCost != -1 && _lastFrameManaCost < price)
        _manaCoseAnimator->SetTrigger("increase");
    _lastFrameManaCost = price;
}
