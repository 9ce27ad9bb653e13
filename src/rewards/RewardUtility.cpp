/*
 * Decides from a loot's type and its item record whether it is shown, and builds the matching
 * card. GetRewardCard picks a template by type, instantiates it under the parent, sizes it if
 * asked and fills it with the loot. ShowWare builds on that for a single card, which the caller
 * holds and hands in again each time. CanDisplayReward is a separate and narrower question, so a
 * type can have a card and still not count there.
 */
#include "rewards/RewardUtility.h"
#include "engine/scene/Pattern.h"
#include "model/data/StaticData.h"
#include "model/loot/IItemData.h"
#include "ui/UIManager.h"

namespace RewardUtility {

// Data that is no IItemData, or none at all, makes the cast yield null, and such loot counts as
// not hidden.
bool IsHidden(const LootData& loot) {
    auto* item = dynamic_cast<const IItemData*>(loot._data.Data());
    return item && item->HideInRewards();
}

bool CanDisplayReward(const LootData& loot) {
    using enum LootType;
    // LootBox, CharacterXP and GuaranteedGear are left out although TemplateFor has cards for
    // them: alone they don't make a list displayable.
    static const LootType SHOWN[] = {Character,
                                     CharacterShards,
                                     Equipment,
                                     CraftItem,
                                     AccountLevelXP,
                                     Energy,
                                     TrainingXP,
                                     AllianceCurrency,
                                     Skin,
                                     ProfilePortrait,
                                     Mod,
                                     ProfileTitle,
                                     Pet,
                                     AllianceXP};
    // Only Currency asks for the hidden mark here, while GetRewardCard asks it for every type.
    // Callers must therefore still expect a null card after a yes.
    return loot._lootType == Currency ? !IsHidden(loot) : std::ranges::count(SHOWN, loot._lootType) > 0;
}

bool CanDisplayReward(const std::vector<LootData>& loot) {
    // One displayable entry is enough; an empty list gives false.
    return std::ranges::any_of(loot, [](const LootData& entry) { return CanDisplayReward(entry); });
}

static std::string_view TemplateFor(LootType type, bool useSmallVariant) {
    const UIManager& cards = *ServiceLocator::Get<UIManager>();
    switch (type) {
    case LootType::Character:
    case LootType::CharacterShards: return useSmallVariant ? cards.CharacterRewardCardSmall : cards.CharacterRewardCard;
    case LootType::Currency:
    case LootType::Energy:
    case LootType::TrainingXP:
    case LootType::AllianceCurrency:
    case LootType::AllianceXP: return cards.CurrencyRewardCard;
    case LootType::Equipment: return cards.EquipmentRewardCard;
    case LootType::CraftItem:
    case LootType::LootBox: return cards.ItemRewardCard;
    case LootType::CharacterXP: return cards.XPRewardCard;
    case LootType::AccountLevelXP: return cards.AccountXPRewardCard;
    case LootType::GuaranteedGear: return cards.EquipmentGenericRewardCard;
    case LootType::Skin: return cards.SkinRewardCard;
    case LootType::ProfilePortrait: return cards.PortraitRewardCard;
    case LootType::Mod: return cards.ModRewardCard;
    case LootType::ProfileTitle: return cards.TitleRewardCard;
    case LootType::Pet: return cards.PetRewardCard;
    // The empty name tells GetRewardCard that this type has no card.
    default: return {};
    }
}

static void Fit(LayoutRule& layout, AspectRatioFitterType fitter) {
    using Kind = LayoutRule::Length::Kind;
    // Must come before the two lines below, which overwrite the sizes it reads. A template of 200
    // by 300 keeps a ratio of about 0.67.
    layout.Ratio = layout.Size[0].Value / layout.Size[1].Value;
    layout.Size[0] = {fitter == AspectRatioFitterType::AspectRatioFitter ? Kind::Fill : Kind::Fit, 0};
    layout.Size[1] = {Kind::Fill, 0};
}

RewardCard* GetRewardCard(const LootData& lootItem, Object* parent, AspectRatioFitterType aspectRatioFitter,
                          bool useSmallVariant) {
    const std::string_view name = TemplateFor(lootItem._lootType, useSmallVariant);
    // Checked before anything is instantiated, so a refusal leaves no stray object under the
    // parent.
    if (name.empty() || IsHidden(lootItem))
        return nullptr;
    Object& object = *Templates::Instantiate(name, parent);
    if (aspectRatioFitter != AspectRatioFitterType::None)
        Fit(object.Get<Widget>()->Layout(), aspectRatioFitter);
    auto* card = object.Get<RewardCard>();
    card->Initialize(lootItem, nullptr);
    return card;
}

RewardCard* ShowWare(Ref<RewardCard>& card, const LootData& ware, Object* parent) {
    // An existing card is only refilled: its template stays that of the first ware, and `parent`
    // isn't used again. If the first call got no card, the next one tries anew.
    if (card)
        card->Initialize(ware, nullptr);
    else
        card = GetRewardCard(ware, parent, AspectRatioFitterType::AspectRatioFitter);
    if (!card)
        return nullptr;
    // Set again after each filling, whether the card is new or reused.
    card->AllowTap(false);
    card->ShowName(true);
    return card.Get();
}

}  // namespace RewardUtility
