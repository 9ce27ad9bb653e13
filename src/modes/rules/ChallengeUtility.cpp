/*
 * Answers three questions about a challenge: whether it is open today, how many attempts its
 * energy still pays for, and which of its battles the account may fight. Opening depends on the
 * weekday, progress on the stars kept under a battle's id, where a missing record counts as no
 * stars. Battles unlock in list order, so both the lock test and the search for the highest battle
 * walk that list from its start.
 */
#include "modes/rules/ChallengeUtility.h"
#include "battle/rules/BattleData.h"
#include "model/AccountBattleProgress.h"
#include "model/CommonServiceProvider.h"
#include "model/EnergyUtils.h"
#include "model/StaticDataManager.h"
#include "model/UnixTimeUtility.h"
#include "model/UserAccount.h"
#include "model/UserEnergyInfo.h"
#include "modes/rules/ChallengeData.h"

static bool IsOpenOn(const ChallengeData& challenge, DateTime date) {
    return std::ranges::find(challenge._scheduledDays, date.DayOfWeek()) != challenge._scheduledDays.end();
}

bool ChallengeUtility::IsChallengeAvailable(const ChallengeData* challenge, double* timeUntil) {
    DateTime now = UnixTimeUtility::NowDateTime();
    bool isOpen = IsOpenOn(*challenge, now);
    if (!timeUntil)
        return isOpen;
    *timeUntil = 0;
    // While it is open, the first pass already matches, so the time runs to the next midnight.
    // While closed, it runs to the start of the next scheduled day: on Wednesday at 18:00, with
    // only Friday scheduled, i = 2 matches and gives 30 hours. With no match it stays 0.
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
    // The first battle's cost stands for the whole challenge, and at() throws if there are no
    // battles.
    const CostData& cost = challenge->_battles.at(0)->_cost;
    const UserEnergy* energy = account.Energies->UserEnergies.Find(cost._energy._guid);
    if (!energy)
        throw std::out_of_range("The account has no energy for the challenge " + challenge->_guid);
    // Keeps the division below from meeting a zero. That division drops the rest: 7 energy at a
    // cost of 3 gives 2 attempts.
    if (cost._amount <= 0)
        return 0;
    return EnergyUtils::GetEnergyAmountSimulated(*energy, account, *CommonServiceProvider::Get<StaticDataManager>()) /
           cost._amount;
}

static int Stars(const UserAccount& account, const std::string& battleId) {
    auto* progress = account.AccountBattleProgress->Find(battleId);
    return progress ? int(progress->Progress) : 0;
}

bool ChallengeUtility::IsChallengeBattleComplete(const UserAccount& account, const BattleData* battle, int* progress) {
    int stars = Stars(account, battle->_guid);
    if (progress)
        *progress = stars;
    return stars != 0;
}

ChallengeData* ChallengeUtility::GetChallengeForBattle(const BattleData* battle) {
    std::vector<ChallengeData*> challenges;
    CommonServiceProvider::Get<StaticDataManager>()->Get(challenges);
    for (ChallengeData* challenge : challenges)
        for (const BattleDataReference& own : challenge->_battles)
            if (own._guid == battle->_guid)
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
            // One unwon battle before this one is enough. With stars on A alone in A, B, C, B is
            // open and C is locked.
            if (Stars(account, earlier._guid) == 0)
                return true;
        }
    return true;
}

BattleData* ChallengeUtility::GetHighestAvailableBattle(const UserAccount& account, const ChallengeData* challenge) {
    BattleData* highest = nullptr;
    for (BattleData* battle : challenge->_battles) {
        if (IsChallengeBattleLocked(account, battle))
            break;
        highest = battle;
    }
    return highest;
}
