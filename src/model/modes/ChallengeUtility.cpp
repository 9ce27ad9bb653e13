/*
 * Answers whether a challenge is open, how many attempts the player can pay for and which of its
 * battles he may play. Opening depends on the weekday alone, attempts on opening and energy, and
 * locks on completed battles alone, so a battle can be unlocked while its challenge is closed.
 * Nothing is stored here: each answer is worked out anew from the records, the clock and the
 * account.
 */
#include "model/modes/ChallengeUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"
#include "model/modes/ChallengeData.h"
#include "model/time/UnixTimeUtility.h"

static bool IsOpenOn(const ChallengeData& challenge, DateTime date) {
    return std::ranges::find(challenge._scheduledDays, date.DayOfWeek()) != challenge._scheduledDays.end();
}

// `timeUntil` gets the time to the next midnight if open, even if tomorrow is open too, otherwise
// to the start of the next open day. Closed on Monday at 18:00 and open on Wednesday gives 30
// hours. It stays 0 if no day is scheduled.
bool ChallengeUtility::IsChallengeAvailable(const ChallengeData* challenge, double* timeUntil) {
    DateTime now = UnixTimeUtility::NowDateTime();
    bool isOpen = IsOpenOn(*challenge, now);
    if (!timeUntil)
        return isOpen;
    *timeUntil = 0;
    for (int i = 1; i <= 7; i++)
        if (DateTime day = now.Date().AddDays(i); isOpen || IsOpenOn(*challenge, day)) {
            *timeUntil = day - now;
            break;
        }
    return isOpen;
}

int ChallengeUtility::AttemptsRemaining(const ChallengeData* challenge, const UserAccount& account) {
    if (!IsChallengeAvailable(challenge))
        return 0;
    // Throws if the challenge has no battles.
    const CostData& cost = challenge->_battles.at(0)->_cost;
    const UserEnergy* energy = account.Energies->UserEnergies.Find(cost._energy._guid);
    if (!energy)
        throw std::out_of_range("The account has no energy for the challenge " + challenge->_guid);
    if (cost._amount <= 0)
        return 0;
    // Rounds down: 25 energy at a cost of 10 gives 2 attempts.
    return EnergyUtils::GetEnergyAmountSimulated(*energy, account, Records()) / cost._amount;
}

bool ChallengeUtility::IsChallengeBattleComplete(const UserAccount& account, const BattleData* battle, int* progress) {
    return CampaignUtility::IsBattleComplete(account, battle, progress);
}

ChallengeData* ChallengeUtility::GetChallengeForBattle(const BattleData* battle) {
    // A battle listed in several challenges counts for the first one found.
    for (ChallengeData* challenge : AllRecords<ChallengeData>())
        if (Holds(challenge->_battles, battle))
            return challenge;
    return nullptr;
}

bool ChallengeUtility::IsChallengeBattleLocked(const UserAccount& account, const BattleData* battle) {
    if (IsChallengeBattleComplete(account, battle))
        return false;
    if (const ChallengeData* challenge = GetChallengeForBattle(battle))
        for (const BattleDataReference& earlier : challenge->_battles) {
            if (earlier._guid == battle->_guid)
                return false;
            if (!IsChallengeBattleComplete(account, earlier))
                return true;
        }
    // Reached by an incomplete battle that belongs to no challenge.
    return true;
}

BattleData* ChallengeUtility::GetHighestAvailableBattle(const UserAccount& account, const ChallengeData* challenge) {
    BattleData* highest = nullptr;
    for (BattleData* battle : challenge->_battles) {
        // Stops at the first locked battle, so a completed one behind it isn't considered.
        if (IsChallengeBattleLocked(account, battle))
            break;
        highest = battle;
    }
    return highest;
}
