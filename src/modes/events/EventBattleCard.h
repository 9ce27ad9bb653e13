#pragma once

class AccountManager;
struct CharacterRequirementData;

/// One battle of an event. Not built yet: the card itself; the campaign map asks it about required heroes.
struct EventBattleCard {
    /// Has the hero of the requirement's class joined, with the stars that it asks for? True for one that names no class.
    static bool HasRequiredCharacter(const AccountManager* accountManager, const CharacterRequirementData* chrRecData);
};
