#include "battle/session/BattleStartParameters.h"
#include "account/AccountManager.h"
#include "model/characters/Character.h"
#include "model/net/BattleRequests.h"
#include "services/ServiceLocator.h"

/// As the account has him now.
static void LookUpAgain(Shared<Character>& character) {
    if (!character || character->IsNPC)
        return;
    if (auto current = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(character->UnitDataID, true))
        character = std::move(current);
}

void BattleStartParameters::TakeAnswer(const BattleStartResponse& answer) {
    RandomSeed = answer.BattleRandomSeed;
    BattleStartGuid = answer.BattleGuid;
    for (auto& squad : PlayerComp)
        std::ranges::for_each(squad, LookUpAgain);
    LookUpAgain(MainTank);
}
