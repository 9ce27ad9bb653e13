#pragma once

struct BattleData;
struct ChallengeData;
struct UserAccount;

/// Which challenges are open today, and which of their battles.
struct ChallengeUtility {
    /// `timeUntil`: seconds until it closes, or until it opens; 0 if it never does.
    static bool IsChallengeAvailable(const ChallengeData* challenge, double* timeUntil = nullptr);
    /// As often as the player can pay for the first battle.
    static int AttemptsRemaining(const ChallengeData* challenge, const UserAccount& account);
    /// `progress`: its stars.
    static bool IsChallengeBattleComplete(const UserAccount& account, const BattleData* battle, int* progress = nullptr);
    static bool IsChallengeBattleLocked(const UserAccount& account, const BattleData* battle);
    static ChallengeData* GetChallengeForBattle(const BattleData* battle);
    static BattleData* GetHighestAvailableBattle(const UserAccount& account, const ChallengeData* challenge);
};
