/*
 * Builds one Markdown page from the game records and returns it as a string. The section methods
 * choose and order the records, take most phrases from Wording, and append through Paragraph,
 * Table and Row to one shared buffer, so the order of calls is the order on the page. A row
 * belongs to the table head written last: rows must follow their Table call with no paragraph
 * between, and with as many cells as it has heads.
 */
#include "WorldPage.h"
#include "engine/base/Format.h"
#include "LeftUnused.h"
#include "model/abilities/AbilityData.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CostCollectionData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/stats/StatCurveData.h"
#include "model/store/StoreEntryData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "Wording.h"

using Wording::Each;
using Wording::Of;

namespace {

// Doubles as the test for a hero: the cast gives null for a unit whose class is of another kind,
// or that has none. Heroes and Enemies divide the units by it.
const CharacterClassData* HeroClass(const UnitData* unit) { return dynamic_cast<CharacterClassData*>(unit->_class.Data()); }

// Gives the highest value among the curves at this level. A missing curve counts as 0, so a unit
// with only physical power still gets a figure; with 120 physical and 90 magical the result is
// 120.
int Best(std::initializer_list<const StatCurveData*> curves, int level) {
    int best = 0;
    for (const StatCurveData* curve : curves)
        best = std::max(best, curve ? curve->Evaluate(level) : 0);
    return best;
}

// Keeps references to the records and globals, which must outlive it. Write adds to the text
// without clearing it, so one Page serves for one call.
class Page {
public:
    explicit Page(StaticDataManager& records)
        : _records(records)
        , _globals(*records.Globals()) {}

    std::string Write() {
        Paragraph("# The world of Gravemoor");
        Paragraph("Written from `content/records` by `cmake --build build/test --target world-page`. Change the records, not "
                  "this page.");
        Paragraph(
            "In the records, ratings count in thousandths, speeds in centimetres a second, and damage is a negative share of the "
            "user's power. An enemy's level is its own `_level` (1 unless given) above its battle's `_encounterBaseUnitLevel`.");
        Paragraph("A new guild starts with " + Of(_globals._newPlayerDefaultInventory.Data()) + ".");
        for (const FactionData* faction : All<FactionData>())
            Paragraph(Format("**{0}.** {1}", faction->_name, faction->_description));
        Campaigns();
        Heroes();
        Enemies();
        Growth();
        Purse();
        Machinery();
        // Paragraph puts a line break before its text, so the page would open with an empty line;
        // this cuts that first character. It relies on the first thing written being a Paragraph.
        return _text.substr(1);
    }

private:
    // The manager picks the records by the element type of the vector it is given, so T alone
    // selects them.
    template <class T> std::vector<T*> All() const {
        std::vector<T*> all;
        _records.Get(all);
        return all;
    }
    // The break on each side leaves an empty line between paragraphs and also ends a table that
    // stands before one.
    void Paragraph(const std::string& text) { _text += "\n" + text + "\n"; }
    // Cells are written as they are, so they must hold no pipe or line break, which would split
    // the row.
    void Row(std::initializer_list<std::string> cells) {
        for (const std::string& cell : cells)
            _text += "| " + cell + " ";
        _text += "|\n";
    }
    void Table(std::initializer_list<std::string> heads) {
        _text += "\n";
        Row(heads);
        // Markdown needs one rule cell for each head, or it won't read the lines as a table: two
        // heads give "|---|---|".
        for (size_t i = 0; i < heads.size(); i++)
            _text += "|---";
        _text += "|\n";
    }

    void Battles(const std::vector<BattleData*>& battles) {
        Table({"battle", "level", "costs", "against", "first win", "every win"});
        // A recommended level of 0 means no recommendation and reads "any". A battle without a
        // loot box leaves its cell empty, since Of gives "" for null.
        for (const BattleData* battle : battles)
            Row({battle->_name, battle->_recommendedCharacterLevel ? NumberText(battle->_recommendedCharacterLevel) : "any",
                 Of(battle->_cost), Wording::Enemies(*battle), Of(battle->_firstTimeLootBox.Data()),
                 Of(battle->_winLootBox.Data())});
    }

    void Campaigns() {
        Paragraph("## Battles");
        Paragraph("Heroes who join are **bold**, features that open are *slanted*. "
                  "[How hard the story is](balance.md) is measured by playing it.");
        // The order of this list is the order on the page. The element type is spelled out so that
        // every field converts to a plain pointer, and each one is dereferenced below, so all six
        // must be set.
        for (const CampaignData* campaign : std::initializer_list<const CampaignData*>{
                 _globals._mainCampaign, _globals._mainCampaignHard, _globals._modCampaignMagic, _globals._modCampaignPhysical,
                 _globals._weaponQuestCampaign, _globals._epicCharactersCampaign})
            for (const WorldData* world : campaign->_worlds) {
                Paragraph(Format("### {0}: {1}", campaign->_name, world->_name));
                Paragraph(world->_description);
                Battles({world->_battles.begin(), world->_battles.end()});
            }
        Paragraph("### Off the road");
        std::vector<BattleData*> others = All<BattleData>();
        // Removes the battles for which a campaign is found, leaving those that belong to none.
        std::erase_if(others, CampaignUtility::GetCampaignForBattle);
        Battles(others);
    }

    void Ability(const AbilityData& ability, const std::string& use) {
        // A cooldown of 0 adds nothing; one of 8 turns "by itself" into "by itself, every 8 s".
        // The record's own description stands beside the wording made from its numbers, so the two
        // can be compared.
        Row({ability._displayName, use + (ability._cooldown > 0 ? Format(", every {0} s", ability._cooldown) : ""),
             ability._displayDescription, Of(ability)});
    }

    void Unit(const UnitData& unit, const std::string& kind) {
        const ClassData& stats = *unit._class;
        Paragraph("### " + unit._name);
        Paragraph(Format("*{0}.* {1}", kind, unit._characterBiography));
        // Called for the first and the last level. Power and defence show the better of the
        // physical and magical curves, and healing appears only if the class has a curve for it.
        auto numbers = [&](int level) {
            return Format("level {0}: {1:N0} health, {2} power, {3}{4} defence", level, Best({stats._hitPoints}, level),
                          Best({stats._physicalPower, stats._magicPower}, level),
                          stats._healPower ? Format("{0} healing, ", stats._healPower->Evaluate(level)) : "",
                          Best({stats._physicalDefense, stats._magicDefense}, level));
        };
        std::string job = unit._characterClassDescription.empty() ? "" : unit._characterClassDescription + " ";
        // The length of the experience curve serves as the top level: 60 values give level 60.
        Paragraph(Format("{0}At {1}; at {2}.", job, numbers(1), numbers(int(_globals._characterXPCurve->_values.size()))));
        // The table is left open at the end, and Heroes adds more rows to it.
        Table({"ability", "used", "says", "does"});
        for (const AbilityData* ability : stats._abilities)
            Ability(*ability, ability->_aiAbilityPriority == AIAbilityPriority::Low ? "all the time" : "by itself");
    }

    void Unlockable(const IUnlockableAbility& entry, const std::string& use) {
        // An entry without an ability writes no row. The first tier goes unsaid, while a tier of 3
        // gives "by itself from 3 stars", to which Ability may still add the cooldown.
        if (entry.Ability())
            Ability(*entry.Ability(), use + (entry.MinTier() > 1 ? Format(" from {0} stars", entry.MinTier()) : ""));
    }

    void Heroes() {
        Paragraph("## Heroes");
        Paragraph("Percentages are of the user's power.");
        for (const UnitData* unit : All<UnitData>()) {
            const CharacterClassData* hero = HeroClass(unit);
            if (!hero)
                continue;
            Unit(*unit, Format("{0} {1}, {2} {3}, {4}", MemberName(hero->_characterRarity), hero->_name,
                               MemberName(hero->_rangeType), MemberName(hero->_role), unit->_faction->_name));
            // These rows continue the table that Unit has just opened, so nothing else may be
            // written between that call and the last of these loops.
            for (auto& entry : hero->_unlockableAbilities)
                Unlockable(entry, "by itself");
            Unlockable(hero->_activeAbility, "on command");
            Unlockable(hero->_epicAbility, "on command");
            for (auto& entry : hero->_unlockableSpawnAbilities)
                Unlockable(entry, "always");
        }
    }

    void Enemies() {
        Paragraph("## Enemies and creatures");
        const auto& kinds = _globals._globalAssetsData->_tavernBookBestiaryTypes;
        // A unit without a biography is left out, so the text in that field decides whether a
        // creature appears here.
        for (const UnitData* unit : All<UnitData>())
            if (!HeroClass(unit) && !unit->_characterBiography.empty())
                Unit(*unit, kinds.Get(unit->_enemyBestiaryTypes, "Creature") + (unit->_isMainBoss ? ", boss" : ""));
    }

    void Growth() {
        Paragraph("## What it costs to grow");
        Table({"step", "costs"});
        // Each row names the rank reached, while the costs are read at the rank before it: stars =
        // 1 gives "2 stars" with the costs at index 1. Five entries make four rows, and index 0 is
        // not shown.
        for (int stars = 1; stars < int(_globals._characterTierUpCosts._costs.size()); stars++)
            Row({Format("{0} stars", stars + 1), Format("{0} shards, {1}", _globals._characterShardCurve->Evaluate(stars),
                                                        Of(_globals._characterTierUpCosts._costs[size_t(stars)]))});
        // Still the same table: ability prices follow the star costs under the heads "step" and
        // "costs".
        for (const CostCollectionData* price : All<CostCollectionData>())
            Row({"an ability's " + price->_guid, Each(price->_costs)});

        Table({"gear", "tier", "for", "gives", "made of"});
        for (const EquipmentData* gear : All<EquipmentData>())
            Row({gear->_guid, NumberText(gear->_equipmentTier),
                 gear->_classRestrictions.empty()
                     ? "all"
                     : Each(gear->_classRestrictions, ", ", [](auto& wearer) { return wearer->_name; }),
                 Each(gear->_statModifiers), Each(gear->_craftRecipe._craftItems, ", ", [](auto& part) {
                     // Each recipe entry pairs an item with its count, and the count is written
                     // first, as in "3 Iron".
                     return Format("{0} {1}", part.second, part.first->_name);
                 })});
    }

    void Purse() {
        Paragraph("## The purse");
        Table({"what", "is"});
        for (const CurrencyData* currency : All<CurrencyData>())
            Row({currency->_name, currency->_description});
        // A day has 86400 seconds, so 1 point every 300 seconds makes 288. Multiplying first keeps
        // whole-number division from cutting a small amount to 0. The refresh rate must not be 0,
        // and the cap is the one for level 1.
        for (const EnergyData* energy : All<EnergyData>())
            Row({energy->_name,
                 Format("{0} {1:N0} come back in a day, up to {2} at first.", energy->_description,
                        energy->_refreshAmount * 86400 / energy->_refreshRate, energy->_maxEnergyPerLevel->Evaluate(1))});

        Table({"for sale", "costs", "gives"});
        for (const StoreEntryData* entry : All<StoreEntryData>())
            Row({entry->_title, entry->_useIAP ? Format("${0:F2}", entry->_iapCost) : Of(entry->_cost),
                 Of(entry->_lootBox.Data())});
    }

    void Machinery() {
        Paragraph("## What no battle uses");
        Paragraph("Every other thing that a battle can do is done in one of these.");
        Table({"what", "why"});
        for (const auto& [mechanism, reason] : LEFT_UNUSED)
            Row({mechanism, reason});
    }

    StaticDataManager& _records;
    const GlobalsData& _globals;
    // Grows with every Paragraph, Table and Row call; nothing already written is changed.
    std::string _text;
};

}  // namespace

// The temporary Page lives until Write has returned, and the result is a string of its own, so
// nothing refers back to the Page.
std::string WorldPage(StaticDataManager& records) { return Page(records).Write(); }
