/*
 * Guards and carries one change to a player's alliance. The constructor refuses a caller who isn't
 * a member or whose role is too low before it loads the alliance, so later steps can count on
 * both. Changes, payments included, stay in the loaded alliance until Keep stores them and answers
 * with a description read back from the store.
 */
#include "server/OwnAlliance.h"
#include "server/AllianceLife.h"
#include "server/GameServer.h"

static Alliances::Member Membership(GameServer& server, const Caller& player, AllianceRole least) {
    const std::optional<Alliances::Member> member = server.Groups.Find(player.Account.Id);
    Require(member && member->IsIn(), 403, "You are in no alliance.");
    // Roles with more say have lower values, so this lets through the asked role and those above
    // it.
    Require(member->Role <= least, 403,
            least == AllianceRole::Leader ? "Only a leader may do that." : "Only leaders and officers may do that.");
    return *member;
}

OwnAlliance::OwnAlliance(GameServer& server, const Caller& player, AllianceRole least)
    : Me(Membership(server, player, least))
    , _server(server)
    , _alliance(AllianceOfNow(server, Me.AllianceId)) {
    Require(_alliance != nullptr, 403, "You are in no alliance.");  // it is damaged
}

Alliances::Member OwnAlliance::Find(const std::string& accountId, bool waits) const {
    const std::optional<Alliances::Member> member = _server.Groups.Find(accountId);
    // Members must be in and applicants must not be, so the two flags have to differ.
    Require(member && member->AllianceId == Me.AllianceId && member->IsIn() != waits, 404,
            waits ? "They don't ask to join any more." : "They aren't in your alliance any more.");
    return *member;
}

void OwnAlliance::Pay(const std::string& currencyId, int amount) {
    if (amount <= 0)
        return;
    AllianceInventoryItem* owned = _alliance->Currencies.Items.Find(currencyId);
    Require(owned && owned->Amount >= amount, 402, "Your alliance can't afford that.");
    owned->Amount -= amount;
}

std::shared_ptr<AllianceInfo> OwnAlliance::Keep() {
    _server.Groups.Store(*_alliance);
    return Describe(_server, _server.Groups.Read(Me.AllianceId), true);
}
