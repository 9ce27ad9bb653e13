/*
 * Declares a tab that stands for exactly one of two kinds of store once it is initialised, and
 * gives its owner the data behind it.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Component.h"

class QLVToggle;
struct IStoreData;
struct RotatingStoreData;
struct ScheduledEventData;
struct StoreCatalogData;

/// One store in the shop's side column: a catalogue of bundles, or a rotating store. An event's store has the event's id.
class StoreSubTab : public Component {
    OBJECT(StoreSubTab, Component)
public:
    // Passes the tab itself, so one listener can serve a whole column of tabs.
    Signal<StoreSubTab*> OnSelected;

    void Init(const StoreCatalogData* catalogData, const std::string& eventId);
    // The leading colons are needed: inside the class, the plain name means the method
    // RotatingStoreData, which hides the struct.
    void Init(const ::RotatingStoreData* rotatingStoreData, const std::string& eventId);

    // Whichever store is set, as their common base; null before Init.
    const IStoreData* Data() const;
    const StoreCatalogData* CatalogData() const { return _catalogData; }
    const ::RotatingStoreData* RotatingStoreData() const { return _rotatingStoreData; }
    const std::string& EventId() const { return _eventId; }
    const ScheduledEventData* EventData() const { return _eventData; }
    bool IsSelected() const;
    void SetSelected();
    /// Something in it is free.
    void SetBadgeActive(bool active);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Show(const AssetReference& icon);
    bool HasTimer() const;
    void ShowTimer();
    void OnToggled(bool isOn);
    void FitHeight();

    Ref<QLVToggle> _mainButton;
    // Heights of the tab when it isn't selected and when it is.
    float _heightOff = 0, _heightOn = 0;
    Ref<Object> _timerGroup, _normalGroup;
    Ref<Text> _timerText, _timerLabel, _normalLabel;
    Optional<Image> _subTabIcon;
    Optional<Object> _badge;

    // Init leaves one of these two set and the other null.
    const StoreCatalogData* _catalogData = nullptr;
    const ::RotatingStoreData* _rotatingStoreData = nullptr;
    // Empty for a store that belongs to no event; _eventData is null then.
    std::string _eventId;
    const ScheduledEventData* _eventData = nullptr;
};
