/*
 * Lets players claim reward codes and lets whoever runs the game create them. An offer is stored
 * as JSON under its normalized code, so both calls normalize what they are given before they
 * search the table. A claim checks the offer, counts it in the stored record, notes the offer's id
 * in the account and then grants the loot; a Refusal on the way undoes all of it.
 */
#include "engine/base/Clone.h"
#include "engine/base/Random.h"
#include "model/account/UserInfo.h"
#include "model/loot/RedeemableLoot.h"
#include "model/net/StoreRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

/// As people write it down: neither spaces around it nor its letters' size count.
static std::string Normalized(std::string code) {
    static constexpr const char* SPACES = " \t\r\n";
    // For a text of spaces alone nothing is found, and npos + 1 wraps to 0, so everything is
    // erased. " ab1 " ends up as "AB1".
    code.erase(std::min(code.find_last_not_of(SPACES) + 1, code.size()));
    code.erase(0, std::min(code.find_first_not_of(SPACES), code.size()));
    // The letter is taken as unsigned because toupper is undefined for negative values, which a
    // plain char can have.
    std::ranges::transform(code, code.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
    return code;
}

static ClaimRedeemCodeResponse ClaimRedeemCode(GameServer& server, Caller& player, const ClaimRedeemCodeRequest& request) {
    const std::string code = Normalized(request.RedeemCode);
    auto rows = server.Data.Run("SELECT data FROM redeem_code WHERE code = ?", {code});
    Require(!rows.empty(), 404, "Nobody knows that code");
    auto offer = FromJson<RedeemableLoot>(rows[0][0]);
    Require(offer.State == RedeemState::Active || (offer.State == RedeemState::AdminOnly && player.Account.UserInfo->IsAdmin),
            403, "That code isn't valid");
    // Zero or less means that the code never expires; MaxRedemptions below has the same rule for
    // no limit.
    Require(offer.ExpirationDate <= 0 || offer.ExpirationDate > UnixTimeUtility::Now(), 403, "That code is out of date");
    // Goes by the offer's id, not its code: a code overwritten under a new id can be claimed again
    // by the same player.
    Require(!std::ranges::count(player.Account.RedeemableLootClaimed, offer.Id), 409, "You have had that already");
    Require(offer.MaxRedemptions <= 0 || offer.TotalRedemptions < offer.MaxRedemptions, 403, "That code is used up");

    offer.TotalRedemptions++;
    server.Data.Run("UPDATE redeem_code SET data = ? WHERE code = ?", {ToJson(offer), code});
    player.Account.RedeemableLootClaimed.push_back(offer.Id);
    ClaimRedeemCodeResponse response;
    // Should nothing be left, the code still counts as claimed.
    std::erase_if(offer.Loot, std::not_fn(CanBeGiven));  // the records may have changed since
    response.Loot = Grant(player, offer.Loot);
    return response;
}

static CreateRedeemCodeResponse CreateRedeemCode(GameServer& server, const CreateRedeemCodeRequest& request) {
    // A request without an offer is refused just like one whose code is blank.
    const std::string code = request.RedeemableLoot ? Normalized(request.RedeemableLoot->RedeemCode) : "";
    Require(!code.empty(), 400, "The request has no code");
    RedeemableLoot offer = Cloned(*request.RedeemableLoot);
    Require(std::ranges::all_of(offer.Loot, CanBeGiven), 404, "There is no such reward");
    offer.RedeemCode = code;
    offer.State = request.AdminOnly ? RedeemState::AdminOnly : RedeemState::Active;
    offer.CreationDate = UnixTimeUtility::Now();
    if (offer.Id.empty())
        offer.Id = NewGuid();
    CreateRedeemCodeResponse response;
    // A code that is taken is no Refusal: the answer just says that it had no success. Overwriting
    // replaces the whole record, its count of redemptions included.
    response.Success =
        request.OverwriteExistingRedeemCode || server.Data.Run("SELECT code FROM redeem_code WHERE code = ?", {code}).empty();
    if (response.Success)
        server.Data.Run("INSERT OR REPLACE INTO redeem_code VALUES (?, ?)", {code, ToJson(offer)});
    return response;
}

void AddRedeemCodeCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS redeem_code (code TEXT PRIMARY KEY, data TEXT) WITHOUT ROWID");
    // The handler holds a reference, so the server must outlive it.
    server.On(CLAIM_REDEEM_CODE, std::bind_front(ClaimRedeemCode, std::ref(server)));

    // For whoever runs the game: LocalBackend asks for his key.
    server.OnAnybody(CREATE_REDEEM_CODE,
                     [&](const CreateRedeemCodeRequest& request) { return CreateRedeemCode(server, request); });
}
