/*
 * A source row that points to a whole part of the game instead of a single battle or offer; the
 * popup asks LeadsSomewhere before it makes the row and then hands the feature to Init.
 */
#pragma once
#include "item_sources/DeepLinkItem.h"

struct ScheduledEventData;

/// A whole feature that gives the item.
class GenericFeatureDeeplinkItem : public DeepLinkItem {
    OBJECT(GenericFeatureDeeplinkItem, DeepLinkItem)
public:
    enum class Feature { DailyAchievements, MainQuest, Pvp, DailyDungeon, CloneTower, Alliance, Event };

    Feature FeatureLink = Feature::DailyAchievements;

    /// Whether the feature's screen is built.
    static bool LeadsSomewhere(Feature feature);
    void Init(Feature feature, const ScheduledEventData* eventData);
    int SortOrder() const override { return LAST; }

protected:
    void OnGoButton() override;

private:
    bool IsEventActive() const;
    void Open() const;

    Ref<Text> _title;

    // The popup passes an event only together with Feature::Event, so expect null for the others.
    const ScheduledEventData* _eventData = nullptr;
};
