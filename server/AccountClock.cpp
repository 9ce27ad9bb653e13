/*
 * Shifts the server-wide time offset by the amount stored for one account, on developer servers
 * alone, and puts back the offset it found when destroyed, so nested clocks must end in reverse
 * order.
 */
#include "server/AccountClock.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"

AccountClock::AccountClock(GameServer& server, const std::string& accountId)
    : _offsetBefore(UnixTimeUtility::ServerTimeOffset()) {
    if (!server.IsForDevelopers)
        return;
    for (const auto& row : server.Data.Run("SELECT ahead FROM clock WHERE account = ?", {accountId}))
        UnixTimeUtility::SetServerTimeOffset(_offsetBefore + double(std::stoll(row[0])));
}

AccountClock::~AccountClock() { UnixTimeUtility::SetServerTimeOffset(_offsetBefore); }
