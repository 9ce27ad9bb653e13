/*
 * Orders heroes, or the cards that show them, for one battle. RankOf turns a hero and the chosen
 * method into a Rank, whose members are compared from top to bottom, and SortByRank sorts by these
 * ranks. Whether he can go in this battle comes before anything the player chooses, and level,
 * tier, gear and class settle what the method leaves equal. To change the order, change the order
 * of the members in Rank or the values that RankOf puts into them.
 */
#include "battle_setup/squads/SortingCharChicletUtil.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterSlotButton.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/squads/FormationData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

/// A hero's keys in the order in which they decide, worked out once. The greater comes first; a key that the method doesn't use
/// is the same for all.
struct SortingCharChicletUtil::Rank {
    /// The smaller text comes first.
    struct Ascending {
        std::string_view Text;
        bool operator==(const Ascending&) const = default;
        // The operands are swapped, so the smaller text counts as the greater: "Ash" against
        // "Birch" gives greater, and the sort puts "Ash" first.
        std::strong_ordering operator<=>(const Ascending& other) const { return other.Text <=> Text; }
    };

    // Compared from left to right, true before false. A hero who fails only the last check still
    // comes before one who fails the first.
    std::array<bool, 4> Availability{};
    // Entries that a method doesn't fill stay 0 and so decide nothing.
    std::array<int, 3> ByMethod{};
    Ascending FactionCode;
    int Power = 0;
    // Level, tier, lowest gear, class: level 60 tier 4 comes before level 59 tier 6.
    std::array<int, 4> LevelChain{};
    // The last resort, which gives different units a definite order. It is a view into the
    // character's record, and the faction code is one into the faction, so both must live until
    // the sort is done.
    std::string_view UnitId;

    auto operator<=>(const Rank&) const = default;
};

SortingCharChicletUtil::SortingCharChicletUtil(const BattleStartParameters& startParams,
                                               std::set<const UnitData*> recommendedUnits)
    : _eligibility(startParams)
    , _recommendedUnits(std::move(recommendedUnits)) {}

// Works out each rank once and not at each comparison, because the power level and the checks
// would otherwise be repeated many times. An empty list is fine: front() appears only inside
// decltype and is never run.
template <class Item, class RankOfItem> static void SortByRank(std::vector<Item>& items, RankOfItem rankOf) {
    std::vector<std::pair<decltype(rankOf(items.front())), Item>> ranked;
    for (const Item& item : items)
        ranked.emplace_back(rankOf(item), item);
    // Sorts the greater ranks to the front; being stable, it leaves equal ones, such as empty
    // cards, in their former order.
    std::ranges::stable_sort(ranked, [](const auto& x, const auto& y) { return x.first > y.first; });
    for (size_t i = 0; i < items.size(); i++)
        items[i] = std::move(ranked[i].second);
}

// Takes the list by value, so the caller's own list keeps its order.
std::vector<Shared<Character>> SortingCharChicletUtil::Sorted(SortMethod sortMethod,
                                                              std::vector<Shared<Character>> characters) const {
    SortByRank(characters, [&](const Shared<Character>& character) { return RankOf(sortMethod, character.get()); });
    return characters;
}

void SortingCharChicletUtil::SortRoster(SortMethod sortMethod, std::vector<Ref<CharacterSlotButton>>& chrSlotButtons) const {
    SortByRank(chrSlotButtons, [&](const Ref<CharacterSlotButton>& button) {
        const Shared<Character> character = button->CurrentCharacter();
        // An empty optional is smaller than any rank, which puts the empty cards last.
        return character ? std::optional(RankOf(sortMethod, character.get())) : std::nullopt;
    });
    // True if the cards' places on the screen already rise along the sorted list.
    const bool inPlace = std::ranges::is_sorted(chrSlotButtons, {}, [](auto& button) { return button->Owner().SiblingIndex(); });
    for (const Ref<CharacterSlotButton>& button : chrSlotButtons) {
        if (!inPlace)  // a card that moves is laid out anew
            button->MoveToLast();
        // Has to be set even if no card moves, since the method may have changed while the order
        // stayed the same.
        button->ShowFaction(sortMethod == SortMethod::Faction);
    }
}

SortingCharChicletUtil::Rank SortingCharChicletUtil::RankOf(SortMethod sortMethod, const Character* character) const {
    const UnitData* unit = CharacterUtils::GetUnitData(character);
    // Worked out for each method: it is the main key for Role and the last link of the level chain
    // for the others.
    const int classOrder = ClientCharacterUtility::GetSortOrderForClass(CharacterUtils::GetCharacterClass(character));
    Rank rank{
        .Availability = {_eligibility.MeetsCommonRequirement(character), _eligibility.EquipmentCheck(character),
                         _eligibility.AllianceRaidCheck(character), _eligibility.CloneTowerCheck(character)},
        .LevelChain = {character->CurrentLevel, character->CurrentTier, CharacterUtils::EquipmentFloor(character), classOrder},
        .UnitId = character->UnitDataID,
    };
    if (sortMethod == SortMethod::Role)
        rank.ByMethod = {classOrder};
    else if (sortMethod == SortMethod::Faction) {
        const FactionData* faction = unit ? unit->_faction.Data() : nullptr;
        // Negated because the greater comes first: the first locked formation gives 0, the second
        // -1, and a unit nobody favours the lowest value. The second key puts heroes without a
        // faction last; by their empty code alone they would come first.
        rank.ByMethod = {-FormationRank(unit), faction != nullptr};
        if (faction)
            rank.FactionCode.Text = faction->_displayCode;
    } else if (sortMethod != SortMethod::Level)
        rank.Power = CharacterUtils::CalculatePowerLevel(character, PlayerAccount(), Records());
    // Goes before the power, which was worked out above for this method too and decides between
    // equal damage types.
    if (sortMethod == SortMethod::DamageType)
        rank.ByMethod = DamageTypeKeys(character);
    return rank;
}

/// The first locked formation that wants the unit's faction.
int SortingCharChicletUtil::FormationRank(const UnitData* unit) const {
    // The largest int stays in range when RankOf negates it. A missing unit normally ends here
    // too, so the code below may use the pointer.
    if (!_recommendedUnits.contains(unit))
        return std::numeric_limits<int>::max();
    const auto& formations = _eligibility.Battle()->_lockedFormations;
    // Empty entries and formations without restrictions are passed over but still count in the
    // position: if only the third entry fits, the rank is 2.
    auto found = std::ranges::find_if(formations, [unit](const FormationData* formation) {
        return formation && !formation->_formationRestrictions.empty() &&
               formation->_formationRestrictions.front()._faction._guid == unit->_faction._guid;
    });
    return found == formations.end() ? 0 : int(found - formations.begin());
}

std::array<int, 3> SortingCharChicletUtil::DamageTypeKeys(const Character* character) const {
    const CharacterClassData* heroClass = CharacterUtils::GetCharacterClass(character);
    // All zeros, so the power decides next.
    if (!heroClass)
        return {};
    const int level = character->CurrentLevel;
    const ClassDamageType attack = _eligibility.Battle()->_reccomendedAttackDamageType;
    const ClassDamageType defence = _eligibility.Battle()->_reccomendedDefenseDamageType;
    // With both types recommended, one key is enough: 5 if attack and defence fit, 3 for the
    // attack alone, 2 for the defence alone, 0 for neither. The weights differ so that attack
    // beats defence.
    if (attack != ClassDamageType::Any && defence != ClassDamageType::Any)
        return {3 * (heroClass->_damageType == attack) +
                2 * (ClientCharacterUtility::ArmouredAgainst(*heroClass, level) == defence)};
    auto at = [level](const StatCurveData* curve) { return curve ? curve->Evaluate(level) : 0; };
    // Without a full recommendation heroes are grouped by damage type, and inside a group the
    // higher magical and then the higher physical defence at the hero's level comes first. A
    // missing curve counts as 0.
    return {int(heroClass->_damageType), at(heroClass->_magicalDefenseMultiplier), at(heroClass->_physicalDefenseMultiplier)};
}
