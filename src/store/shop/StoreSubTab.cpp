/*
 * Presents one store as a toggle with a name, an icon, an optional timer and a height that depends
 * on selection. Either Init sets one kind of store and clears the other, then both share Show,
 * which works out the event and the layout. After that, OnFrame keeps the timer current, and the
 * toggle reports a selection through OnSelected.
 */
#include "store/shop/StoreSubTab.h"
#include "account/PlayerAccount.h"
#include "model/data/Records.h"
#include "model/store/StoreUtility.h"
#include "ui/controls/QLVToggle.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(StoreSubTab, _mainButton, _heightOff, _heightOn, _timerGroup, _timerText, _timerLabel, _normalGroup, _normalLabel,
       _subTabIcon, _badge)

void StoreSubTab::OnCreated() { _mainButton->OnValueChanged.AddListener(this, &StoreSubTab::OnToggled); }

void StoreSubTab::Init(const StoreCatalogData* catalogData, const std::string& eventId) {
    _catalogData = catalogData;
    _rotatingStoreData = nullptr;
    _eventId = eventId;
    Show(catalogData->_iconAsset);
}

void StoreSubTab::Init(const ::RotatingStoreData* rotatingStoreData, const std::string& eventId) {
    _catalogData = nullptr;
    _rotatingStoreData = rotatingStoreData;
    _eventId = eventId;
    Show(rotatingStoreData->_iconAsset);
}

void StoreSubTab::Show(const AssetReference& icon) {
    // Drops the listeners of an earlier use, so whoever wants to hear of a selection must add a
    // listener after Init, not before.
    OnSelected = {};
    _eventData = _eventId.empty() ? nullptr : Records().Get<ScheduledEventData>(_eventId);
    _timerLabel->SetText(Data()->DisplayName());
    _normalLabel->SetText(Data()->DisplayName());
    // HasTimer depends on the event, which therefore has to be looked up first.
    _timerGroup->SetActive(HasTimer());
    _normalGroup->SetActive(!HasTimer());  // the timer's group has the name, too
    IfThere::SetSprite(_subTabIcon, icon);
    ShowTimer();
    FitHeight();
}

const IStoreData* StoreSubTab::Data() const {
    if (_catalogData)
        return _catalogData;
    return _rotatingStoreData;
}

bool StoreSubTab::HasTimer() const {
    return _eventData || (_rotatingStoreData && _rotatingStoreData->_rotatingStoreInventoryRefreshRate > 0);
}

void StoreSubTab::OnFrame() { ShowTimer(); }

void StoreSubTab::ShowTimer() {
    if (!HasTimer())
        return;
    std::string text;
    // An event's status takes precedence over the refresh of the wares, even for a rotating store
    // that has both.
    if (_eventData)
        ClientScheduledEventUtility::GetEventStatus(_eventData, PlayerAccount(), &text);
    else
        text = "Expires in: " +
               UIUtility::FormatTimeSpan(StoreUtility::TimeUntilNextStoreInventoryRefresh(PlayerAccount(), *_rotatingStoreData));
    _timerText->SetText(std::move(text));
}

bool StoreSubTab::IsSelected() const { return _mainButton->IsOn(); }

void StoreSubTab::SetSelected() { _mainButton->SetIsOn(true); }

void StoreSubTab::SetBadgeActive(bool active) { IfThere::Show(_badge, active); }

void StoreSubTab::OnToggled(bool isOn) {
    // The height is fitted on switching off, too, so that the tab shrinks again. Only switching on
    // is reported.
    FitHeight();
    if (isOn)
        OnSelected.Invoke(this);
}

void StoreSubTab::FitHeight() {
    LayoutRule::Length& height = Owner().Get<Widget>()->Layout().Size[1];
    height = {LayoutRule::Length::Kind::Fixed, IsSelected() ? _heightOn : _heightOff};
}
