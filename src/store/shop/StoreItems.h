#pragma once
#include "engine/base/Task.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/costs/CostData.h"

enum class RotatingStoreType : int;
struct RotatingStoreData;

/// What lies in a rotating store, for the player who looks at it.
namespace StoreItems {

/// Without what was put there under other rules: its place has no price any more.
std::vector<Shared<RotatingStoreItem>> In(const RotatingStoreData& store, const std::string& eventId);
/// In the order in which they are shown.
std::vector<Shared<RotatingStoreItem>> Sorted(const RotatingStoreData& store, const std::string& eventId);
/// An event's own order, the same on every visit.
std::vector<Shared<RotatingStoreItem>> Shuffled(std::vector<Shared<RotatingStoreItem>> items, int seed);
/// Something that the player could have for nothing.
bool IsAnyFree(const RotatingStoreData& store, const std::string& eventId);
/// The shop has asked for new wares.
inline bool AreBeingRenewed = false;
/// Waits for wares that are on their way, or may be. If they don't come, says so and answers false.
Task<bool> AreKnown(RotatingStoreType storeType, std::string eventId);
/// Pays the price that he has seen and hands over what it brings, or says that there are other wares or prices by now.
Task<> Buy(RotatingStoreType storeType, Shared<RotatingStoreItem> item, CostData price, std::string eventId);

}  // namespace StoreItems
