/*
 * Leads to a whole feature of the game instead of a single battle. DestinationOf holds one table
 * with title, unlock condition and whether the screen is built; Init and LeadsSomewhere both draw
 * on it. Open maps the same Feature to its screen in a switch, so a new feature needs an entry in
 * both places. An event may come along, and then decides title and target.
 */
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "account/PlayerAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "ui/Screens.h"

FIELDS(GenericFeatureDeeplinkItem, _title)

namespace {
struct Destination {
    const char* Title;
    const FeatureUnlockData* Gate;
    bool IsBuilt;
};
}  // namespace

static Destination DestinationOf(GenericFeatureDeeplinkItem::Feature feature) {
    const FeatureUnlockGlobalsData& gates = *Records().Get<FeatureUnlockGlobalsData>();
    // The feature's value is the index, so the rows must keep the order of the enum: value 2 gives
    // "PVP". The table is built anew on each call, with the screens' state of that moment.
    const Destination destinations[] = {{"Daily Feats", gates._achievements, Screens::Achievements.IsBuilt()},
                                        {"Main Quest", gates._achievements, Screens::Achievements.IsBuilt()},
                                        {"PVP", gates._pvpArena, Screens::PvP.IsBuilt()},
                                        {"Daily Dungeon", gates._dailyDungeon, Screens::DailyDungeon.IsBuilt()},
                                        {"Evil Clone Tower", gates._cloneTower, Screens::CloneTower.IsBuilt()},
                                        {"Alliance", gates._alliances, Screens::AllianceSearch.IsBuilt()},
                                        {"Event", gates._events, Screens::Events.IsBuilt()}};
    return destinations[size_t(feature)];
}

bool GenericFeatureDeeplinkItem::LeadsSomewhere(Feature feature) { return DestinationOf(feature).IsBuilt; }

bool GenericFeatureDeeplinkItem::IsEventActive() const {
    // False without an event, so an event row without data can't be clicked.
    return _eventData && ScheduledEventUtility::GetActiveEvent(_eventData, PlayerAccount());
}

void GenericFeatureDeeplinkItem::Init(Feature feature, const ScheduledEventData* eventData) {
    FeatureLink = feature;
    _eventData = eventData;
    const Destination destination = DestinationOf(feature);
    // An event's own name replaces the general title, but only for the Event feature.
    _title->SetText(feature == Feature::Event && eventData ? eventData->_name : destination.Title);
    // The unlock applies to each feature; an event must also be active.
    _goButton->SetInteractable(ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(destination.Gate) &&
                               (feature != Feature::Event || IsEventActive()));
}

void GenericFeatureDeeplinkItem::OnGoButton() {
    // Open runs after Follow has closed the panels, so IsAtHome is asked with them out of the way.
    Follow([this] { Open(); });
}

void GenericFeatureDeeplinkItem::Open() const {
    switch (FeatureLink) {
    case Feature::DailyAchievements: return Screens::Achievements(AchievementCategory::Daily);
    case Feature::MainQuest: return Screens::Achievements(AchievementCategory::MainQuest);
    case Feature::Pvp: return Screens::PvP();
    case Feature::DailyDungeon: return Screens::DailyDungeon();
    // Asked again at the click, since the event may have ended after Init. Then the list of events
    // opens instead.
    case Feature::Event: return IsEventActive() ? Screens::OneEvent(_eventData) : Screens::Events();
    case Feature::CloneTower:
        // Away from home nothing opens, though Follow has closed the panels by then.
        if (IsAtHome())
            Screens::CloneTower();
        return;
    case Feature::Alliance:
        // Without an alliance the search opens from anywhere; the hall opens only at home.
        if (!ServiceLocator::Get<AccountManager>()->IsInAlliance())
            Screens::AllianceSearch();
        else if (IsAtHome())
            Screens::AllianceHall();
    }
}
