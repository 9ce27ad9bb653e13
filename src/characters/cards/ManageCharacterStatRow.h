#pragma once
#include "engine/canvas/Text.h"
#include "model/stats/StatType.h"

class StaticDataManager;
struct Character;
struct ModInventory;

/// One stat of a character: its total, and how much of that is base, gear, tier and powerstones.
class ManageCharacterStatRow : public Component {
    OBJECT(ManageCharacterStatRow, Component)
public:
    using Stats = std::vector<StatType>;

    /// The rows of the stats view. One of two stats shows the stronger, under the name of the first.
    static const std::vector<Stats>& StatsByRow();

    void Init(StaticDataManager& staticDataManager, const ModInventory& modInventory, const Character* character,
              const Stats& stats);
    Color GetTextColor(StatType type) const;
    /// Ratings as percentages. `isBase`: a whole value, not a bonus to one.
    static std::string FormatValue(StaticDataManager& staticDataManager, float number, StatType type, bool isBase);

protected:
    void ShowName(StatType type);

    Ref<Text> _statName, _totalValue, _baseValue;

private:
    Optional<Text> _equipBonus, _tierBonus, _modsBonus;
    Color _offensiveColor, _defensiveColor, _otherColor;
};
