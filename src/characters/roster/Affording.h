#pragma once

struct CostData;

/// Can the player pay this? If he can't, he is shown where to get more.
bool AffordsOrOffers(const CostData& cost);
/// Opens the list of places that give what this is paid with.
void ShowSources(const CostData& cost);
