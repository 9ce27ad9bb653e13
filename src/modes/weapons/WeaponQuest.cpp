/*
 * Gathers what a weapon battle needs and starts it. The lent squads get the seeker as their first
 * member, and Begin asks for the battle with everyone in them, then hands squads and formations to
 * the battle state once the reply is good. Both the panel and a row's debug button come through
 * here.
 */
#include "modes/weapons/WeaponQuest.h"
#include "battle/session/BattleState.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/squads/SquadLineup.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/net/BattleRequests.h"
#include "modes/weapons/WeaponDungeonPanel.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/UIManager.h"

std::vector<BattleData*> WeaponQuest::Of(const Character* seeker) {
    std::vector<BattleData*> quests;
    for (const EquipmentData* weapon : CharacterUtils::GetAllValidEquipmentForSlot(seeker, EquipmentSlotType::Weapon))
        if (WeaponQuestUtility::IsEarned(*weapon))
            quests.push_back(weapon->_unlockCraftingBattle);
    // In the order of the weapons, which WeaponDungeonPanel relies on to match each quest to its
    // weapon.
    return quests;
}

WeaponQuest::Squads WeaponQuest::SquadsFor(Shared<Character> seeker, const BattleData& quest) {
    Squads squads = SquadLineup::LentSquads(quest);
    // The seeker takes the first place of the first squad, whoever was lent for it. Without such a
    // place the squads stay as they are.
    if (!squads.empty() && !squads[0].empty())
        squads[0][0] = std::move(seeker);
    return squads;
}

std::vector<Shared<Character>> WeaponQuest::CharactersOf(const Squads& squads) {
    std::vector<Shared<Character>> all;
    for (const auto& squad : squads)
        all.insert(all.end(), squad.begin(), squad.end());
    std::erase(all, nullptr);
    return all;
}

Task<> WeaponQuest::Begin(Ref<Button> button, BattleData* quest, Squads squads, std::vector<FormationData*> formations) {
    // Taken before the squads are moved away below; the main tank is still chosen from this list.
    const std::vector<Shared<Character>> characters = CharactersOf(squads);
    Shared<BattleStartResponse> reply;
    {
        WaitingGuard waiting;
        button->SetInteractable(false);
        reply = co_await KeptFight::StartBattle(quest, characters);
        // The button may be gone after the wait, so it is checked again before it is switched back
        // on.
        if (button)
            button->SetInteractable(true);
    }
    // Without a reply, or with a seed of 0 or less, no battle begins and the panel stays open.
    if (!reply || reply->BattleRandomSeed <= 0)
        co_return;
    auto battle = std::make_shared<BattleStartParameters>();
    battle->BattleData = quest;
    battle->PlayerComp = std::move(squads);
    battle->SquadFormations = std::move(formations);
    battle->MainTank = ClientCharacterUtility::GetMainTank(characters);
    battle->TakeAnswer(*reply);
    ServiceLocator::Get<UIManager>()->Close<WeaponDungeonPanel>(true);
    ServiceLocator::Get<GameStateManager>()->ChangeState<BattleState>()->LoadBattle(battle);
}
