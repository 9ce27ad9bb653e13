#pragma once
#include "model/account/UserAccount.h"
#include "model/data/Records.h"
#include "model/loot/LootData.h"
#include "server/Deeds.h"
#include "server/Refusal.h"

struct CostData;
struct FeatureUnlockGlobalsData;
struct UserEnergy;
struct UserEvent;

/// For an id that came from outside: nothing when there is no such record, or when it is of another kind.
template <class T> T* RecordNamedBy(const std::string& id) { return dynamic_cast<T*>(Records().Get<StaticData>(id, true)); }

/// The same, but the call is refused: "There is no such `what`".
template <class T> T& RequireRecord(const std::string& id, const char* what) {
    if (T* record = RecordNamedBy<T>(id))
        return *record;
    throw Refusal(404, std::string("There is no such ") + what);
}

/// A player while one of his calls is answered: what he owns, pays and does. Whatever he lacks refuses the call, so a handler
/// needn't check before it changes things. What is handed out to be changed holds until its section is edited again.
class Caller {
public:
    explicit Caller(UserAccount& account)
        : Account(account) {}

    /// One that he has recruited, or nothing.
    const Character* FindHero(const std::string& unitId) const;
    Character& EditHero(const std::string& unitId);
    /// Also one that he only collects shards for, or has never heard of.
    Character& EditCharacter(const std::string& unitId);
    Mod& EditStone(int modId);
    /// One that is neither worn nor locked leaves the bag.
    Shared<Mod> TakeStone(int modId);
    /// One that runs for him.
    UserEvent& EditEvent(const std::string& eventId);
    /// As it is by now.
    UserEnergy& EditEnergy(const std::string& energyId);

    void RequireFeature(FeatureUnlockDataReference FeatureUnlockGlobalsData::* feature) const;
    void RequireMeans(const CostData& cost) const;
    void Pay(const CostData& cost, int times = 1);
    void Pay(const std::vector<CostData>& costs);
    /// For what he has earned already: if he has spent the price since, all that is left of it.
    void PayAfterwards(CostData cost);
    static void Take(Section<UserInventory>& inventory, const std::string& id, int amount);

    void Did(Deed deed) { Done.Others.push_back(std::move(deed)); }

    UserAccount& Account;
    Deeds Done;
    std::vector<LootData> ForAlliance;  // what his loot holds for it: currencies, experience and gifts
};
