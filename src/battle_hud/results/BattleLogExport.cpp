/*
 * Lays a battle's log out as rows of text and writes rows or plain text into the log folder.
 * BattleLogToSpreadsheetLayout first asks SumColumnsOf which running sums the hero needs, then
 * adds them to the end of each event's row. WriteToCSV joins such rows into text and leaves the
 * file itself to WriteToTextFile.
 */
#include "battle_hud/results/BattleLogUtility.h"
#include "engine/base/Files.h"
#include "engine/base/MemberName.h"
#include "engine/content/Content.h"
#include "model/abilities/AbilityData.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/UnitData.h"

namespace BattleLogUtility {

namespace {
/// The columns that sum a hero's damage: the first all of it, each further one that of an ability.
struct SumColumns {
    std::vector<std::string> Titles;
    // From an ability's id to its index in Titles, which is also its index among the running sums.
    OrderedMap<std::string, size_t> ByAbility;
};
}  // namespace

static SumColumns SumColumnsOf(const UnitData* unit) {
    SumColumns columns;
    const auto* kind = unit ? dynamic_cast<CharacterClassData*>(unit->_class.Data()) : nullptr;
    // No titles means no sums: the layout then has just the event columns and never reads the
    // unit.
    if (!kind)
        return columns;
    auto add = [&](const std::string& standing, const AbilityData* ability) {
        if (!ability)
            return;
        // The index is taken before the title is added, so it is that of the new title. The total
        // has 0, so a "super" ability gets 1 and the first "basic" one 2.
        columns.ByAbility[ability->_guid] = columns.Titles.size();
        columns.Titles.push_back(Format("({0}) damage sum of {1}", standing, ability->_guid));
    };
    columns.Titles.push_back("sum of " + unit->_guid + " total damage");
    add("super", kind->_activeAbility.Ability());
    for (const AbilityDataReference& ability : kind->_abilities)
        add("basic", ability);
    for (const UnlockableAbilityWrapper& entry : kind->_unlockableAbilities)
        add(Format("T{0}", entry.MinTier()), entry.Ability());
    return columns;
}

static std::vector<std::string> RowOf(const BattleEventLogItem& event, float offsetTimeStamp) {
    auto text = [](auto value) { return Format("{0}", value); };
    // The order must match the titles that BattleLogToSpreadsheetLayout puts in its first row. The
    // time counts from the offset: 12.5 with an offset of 10 gives 2.5. The amount keeps its sign
    // here, unlike in the sums.
    return {text(event.TimeStamp - offsetTimeStamp),
            MemberName(event.EventType),
            event.CasterName,
            text(event.CasterIsPlayer),
            event.TargetName,
            text(event.TargetIsPlayer),
            event.AbilityName,
            text(event.Amount),
            text(event.IsCrit),
            event.BuffName,
            MemberName(event.Priority)};
}

Rows BattleLogToSpreadsheetLayout(const std::vector<BattleEventLogItem>& battleLog, float offsetTimeStamp,
                                  const UnitData* unitData) {
    const SumColumns columns = SumColumnsOf(unitData);
    Rows rows = {{"timestamp", "eventType", "caster name", "caster is player", "target name", "target is player", "ability name",
                  "amount", "is crit", "buff name", "priority"}};
    std::ranges::copy(columns.Titles, std::back_inserter(rows[0]));
    std::vector<int> sums(columns.Titles.size());
    for (const BattleEventLogItem& event : battleLog) {
        // Sums exist only if the unit was there to build them from, so this test also guards the
        // use of unitData. Only the hero's own casts count; SummonerGUID isn't consulted, as it is
        // in AggregateResults.
        if (!sums.empty() && event.EventType == BattleEventType::Damage && event.CasterGUID == unitData->_guid) {
            // Widened before the sign is dropped, since the lowest 32-bit integer has no positive
            // counterpart in 32 bits.
            const int64_t damage = std::abs(int64_t(event.Amount));
            AddSaturating(sums[0], damage);
            if (const size_t* column = columns.ByAbility.Find(event.AbilityGUID))
                AddSaturating(sums[*column], damage);
        }
        // Built after the sums are updated, so a row includes its own event: hits of 30 and 20
        // show totals of 30 and then 50.
        std::vector<std::string>& row = rows.emplace_back(RowOf(event, offsetTimeStamp));
        for (int sum : sums)
            row.push_back(NumberText(sum));
    }
    return rows;
}

// Resolved as text, without looking at the disk: "/game/build/bin" gives "/game/Logs/". The slash
// at the end stays, and WriteToTextFile relies on it when it appends the file's name.
std::filesystem::path LOGPATH() { return (Content::FolderBesideProgram() / "../../Logs/").lexically_normal(); }

void WriteToCSV(const std::string& header, const Rows& contents, const std::string& filename) {
    std::string text = header + "\n";
    for (const auto& row : contents) {
        for (const char* separator = ""; std::string value : row) {
            // Values aren't quoted, so a comma inside one would split it into two columns. `value`
            // is a copy, and the caller's rows stay as they are.
            std::ranges::replace(value, ',', ' ');
            text += std::exchange(separator, ",") + value;
        }
        text += "\n";
    }
    WriteToTextFile(text, filename, "csv");
}

void WriteToTextFile(const std::string& contents, const std::string& filename, const std::string& extention) {
    const std::string path = LOGPATH().string() + filename + "." + extention;
    Log::Debug("writing to " + path);
    // Must come before the write, as the folder may not exist yet. One that already exists is no
    // error.
    std::filesystem::create_directories(LOGPATH());
    WriteFile(path, contents + "\n");
    Log::Debug("write complete");
}

}  // namespace BattleLogUtility
