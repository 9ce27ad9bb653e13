/*
 * Prepares a campaign battle for squad tests and turns squads into text that can be compared. The
 * helpers change the battle in place, so a test calls them before it builds what reads them.
 */
#pragma once
#include "battle_setup/squads/ICombatConfigPanel.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "tests/content/AdvancedScreenTest.h"

/// The advanced player before a battle of the campaign, whose record a test changes as it needs.
struct SquadsTest : AdvancedScreenTest {
    /// "brannoc - odo | isolde -"
    static std::string Names(const std::vector<SquadMembers>& squads) {
        std::string text;
        for (const SquadMembers& squad : squads) {
            // Empty text marks the very first hero, who gets no space before him. Squads {brannoc,
            // null} and {isolde} become "brannoc - | isolde".
            text += text.empty() ? "" : " |";
            for (const Shared<Character>& hero : squad)
                text += (text.empty() ? "" : " ") + (hero ? hero->UnitDataID : "-");
        }
        return text;
    }
    // The outer list goes by squad, the inner one by slot. Rules from an earlier call are dropped.
    void Require(std::vector<std::vector<ClassRoleType>> roles) {
        Battle->_useCharacterRestrictions = true;
        Battle->_characterRestrictionList.clear();
        for (const auto& squad : roles) {
            CharacterRequirementList& rules = Battle->_characterRestrictionList.emplace_back();
            for (ClassRoleType role : squad)
                rules.RequirementsList.emplace_back()._roleRestriction = role;
        }
    }
    // Appends a group of one unit, so further calls add more lent heroes.
    void Lend(const std::string& unit) { Battle->_npcCharacters.emplace_back()._unitList.emplace_back()._unit._guid = unit; }
    /// The second epic hero.
    void LetMorwenJoin() {
        ChangeHero("morwen",
                   [](Character& morwen) { morwen.IsUnlocked = true, morwen.CurrentLevel = 19, morwen.CurrentTier = 5; });
    }

    BattleData* Battle = Catalogue.Get<BattleData>("toll-bridge");
};
