#pragma once

class Caller;
struct ScheduledEventData;

/// Purchases of bundles count from 0 again when the time of their limit is over.
void RenewPurchaseLimits(Caller& player);
/// What is on offer for a while only is so from when the player could first have it, and once.
void StartOffers(Caller& player);
/// What a feast sells when it begins.
void FillStall(Caller& player, const ScheduledEventData& event);
/// Puts new wares into every store whose time is over, whichever the player looks at.
void FillDueStores(Caller& player);
