/*
 * Answers the three calls that players make about the altars of their alliance: choosing what
 * stands in a slot, giving items and currencies to raise it, and taking the daily reward. The
 * first two change the alliance and answer with what Keep returns. Claiming reads the altars but
 * writes only to the player's own account. Each check ends the call by throwing, so what follows
 * it can rely on it.
 */
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/loot/LootUtility.h"
#include "model/net/AllianceRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Altars.h"
#include "server/GameServer.h"
#include "server/OwnAlliance.h"
#include "server/Rewards.h"

// The answer points into the alliance's own list, so changes to it are changes to the alliance. It
// holds only as long as no altar is added or removed.
static AllianceStatue& FindAltar(OwnAlliance& alliance, const std::string& id) {
    auto& altars = alliance->AllianceStatueInfo.Statues;
    const auto found = std::ranges::find(altars, id, &AllianceStatue::GUID);
    Require(found != altars.end(), 404, "There is no such altar");
    return *found;
}

/// Its level and what it was given stay.
static ChangeAllianceStatueResponse Build(GameServer& server, const Caller& player, const ChangeAllianceStatueRequest& request) {
    // An officer's role is asked for here, while the other two calls name none.
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    AllianceStatue& altar = FindAltar(alliance, request.StatueSlotId);
    const AllianceStatueData& function = RequireRecord<AllianceStatueData>(request.StatueDataId, "altar");
    // A record of the right type isn't enough: it must also be in the list that OpenAltars and
    // BuildForNeighbours work with.
    Require(Holds(Records().Get<AllianceStatueGlobalsData>()->_altarFunctionDataList, &function), 404, "There is no such altar");
    // The slot itself is counted too, so choosing what already stands there is refused as well.
    // Choosing something else for a built slot is allowed.
    Require(std::ranges::count(alliance->AllianceStatueInfo.Statues, function._guid, &AllianceStatue::StatueId) == 0, 409,
            "Your alliance has that altar already.");
    altar.StatueId = function._guid;
    ChangeAllianceStatueResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

/// Answers what it is worth.
static int64_t Give(Section<UserInventory>& inventory, const std::optional<StringIntDictionary>& gifts) {
    // 64 bits, and the count is widened before it is multiplied, so that a huge count can't
    // overflow into a small worth that passes the daily limit.
    int64_t worth = 0;
    for (const auto& [id, count] : gifts.value_or(StringIntDictionary())) {
        const int each = AllianceUtility::AltarXPOf(&RequireRecord<StaticData>(id, "item"));
        // Taking a negative count would hand items out instead. Things without a worth for altars
        // are refused, not swallowed.
        Require(count > 0 && each > 0, 400, "An altar doesn't take that");
        Caller::Take(inventory, id, count);
        worth += int64_t(count) * each;
    }
    return worth;
}

static AddAllianceStatueXPResponse AddXP(GameServer& server, Caller& player, const AddAllianceStatueXPRequest& request) {
    OwnAlliance alliance(server, player);
    AllianceStatue& altar = FindAltar(alliance, request.StatueSlotId);
    AllianceStatueInfo& altars = alliance->AllianceStatueInfo;
    Require(!altar.StatueId.empty(), 409, "Nothing has been built there yet.");
    // MaxUpgradeLevel follows the alliance's level, see OpenAltars.
    Require(altar.Level < altars.MaxUpgradeLevel, 409, "That altar can't grow any further. Raise your alliance's level first.");
    if (request.DebugLevelUp) {
        server.RequireDeveloper();
        altar.Level++;
        altar.XPProgress = 0;
    } else {
        const int64_t worth = Give(player.Account.CraftItems, request.CraftingMatsToConvert) +
                              Give(player.Account.Currencies, request.CurrenciesToConvert);
        // What he has given since GoOnWithAltars last cleared the list for a new day. The
        // reference writes straight into the alliance.
        int& given = altars.DailyMemberStatueContributions[player.Account.Id];
        Require(worth > 0, 400, "There is nothing to give");
        // Added up in 64 bits before anything is narrowed to int. If the limit were 500 and 300
        // were given already, 200 more would pass, and 250 would be refused as a whole, not cut
        // down to fit.
        Require(given + worth <= Records().Get<AllianceStatueGlobalsData>()->_maxStatueXPContributionPerDay, 409,
                "That is more than you may give in one day.");
        given += int(worth);
        FeedAltar(altar, int(worth), altars.MaxUpgradeLevel);
    }
    AddAllianceStatueXPResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

/// Every built altar gives its box. While there is none, the day's reward waits.
static ClaimAllianceStatueRewardsResponse Claim(GameServer& server, Caller& player, const ClaimAllianceStatueRewardsRequest&) {
    OwnAlliance alliance(server, player);
    Require(AllianceUtility::CanClaimAllianceStatueRewards(*player.Account.AllianceInfo), 409,
            "The altars have nothing for you today. Come back tomorrow.");
    std::vector<LootData> loot;
    // Slots where nothing stands have no record and are passed over. The level is held to
    // MaxUpgradeLevel, so an altar above it pays only for what the alliance may have now.
    for (const AllianceStatue& altar : alliance->AllianceStatueInfo.Statues)
        if (const auto* function = RecordNamedBy<AllianceStatueData>(altar.StatueId))
            if (const LootBoxData* box = AllianceUtility::DailyRewardOf(
                    *function, std::min(altar.Level, alliance->AllianceStatueInfo.MaxUpgradeLevel)))
                std::ranges::move(LootUtility::OpenLootBox(box, player.Account), std::back_inserter(loot));
    ClaimAllianceStatueRewardsResponse response;
    // Returns before the time of the claim is written, so he can try again on the same day.
    if (loot.empty())
        return response;
    // The boxes are put together first, so that he is granted one list and not one for each altar.
    response.Loot = Grant(player, LootUtility::AggregateLoot(loot));
    player.Account.AllianceInfo.Edit().LastStatueClaimTime = UnixTimeUtility::Now();
    return response;
}

// bind_front copies its arguments, hence std::ref: the handlers must work on this server, which
// has to live as long as they do.
void AddAltarCalls(GameServer& server) {
    server.On(CHANGE_ALLIANCE_STATUE, std::bind_front(Build, std::ref(server)));
    server.On(ADD_ALLIANCE_STATUE_XP, std::bind_front(AddXP, std::ref(server)));
    server.On(CLAIM_ALLIANCE_STATUE_REWARDS, std::bind_front(Claim, std::ref(server)));
}
