/*
 * Makes the panels from their templates, finds them by class, opens them, and keeps track of
 * whether the HUD can be seen. InitialResolve makes and registers the start panels;
 * InstantiatePanels adds the rest and runs it again for them. The registry lists the panels for
 * the queries that walk them, and the map holds one for each class for the lookups. Opening a full
 * screen or a box marks the HUD as hidden at once, but its return waits for OnLateFrame.
 */
#include "ui/UIManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "meta/home/HomeState.h"
#include "net/HttpManager.h"
#include "services/AnalyticsManager.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/BreadcrumbManager.h"
#include "ui/CanvasScalerHelper.h"

FIELDS(UIManager, _startPanels, _panelTemplates, ItemRewardCard, CurrencyRewardCard, SkinRewardCard, PortraitRewardCard,
       TitleRewardCard, PetRewardCard, EquipmentRewardCard, EquipmentGenericRewardCard, CharacterRewardCard,
       CharacterRewardCardSmall, XPRewardCard, AccountXPRewardCard, ModRewardCard)

Canvas& UIManager::RootCanvas() const { return Canvas::Screen(); }

void UIManager::AddPanel(const std::string& name) {
    Object& canvas = RootCanvas().Owner();
    Object* object = Templates::InstantiateOnce(name, &canvas, [](Object& made) { made.SetActive(false); });
    // Each new panel goes below its siblings, which is why the callers walk their lists backwards:
    // of A, B, C the last is made first, and they end up as A, B, C with C on top.
    object->MoveToFirst();
    auto* panel = object->Get<Panel>();
    if (!panel)
        throw std::logic_error("the template " + name + " is no panel");
    _panelRegistry.emplace_back(panel);
}

void UIManager::InitialResolve() {
    RootCanvas().Owner().GetOrAdd<CanvasScalerHelper>();
    // InstantiatePanels comes through here again, when the registry is filled and the start panels
    // must not be made twice.
    if (_panelRegistry.empty())
        for (size_t i = _startPanels.size(); i-- > 0;)
            AddPanel(_startPanels[i]);
    for (const Ref<Panel>& known : _panelRegistry) {
        Panel* panel = known.Get();
        // emplace fails for a class that the map already has. So a second run passes over the
        // known panels and doesn't hide them again, and of two panels of one class the first one
        // counts.
        if (!panel || !_typeToPanelMap.emplace(&panel->ClassOf(), known).second)
            continue;
        panel->EnableCanvas(false);
        // Passes the panel's own signals on with the panel as argument, so a listener can follow
        // all registered panels in one place.
        panel->OnPanelClose.AddListener(this, [this, panel] { OnPanelClosed.Invoke(panel); });
        panel->OnBusyChanged.AddListener(this, [this, panel] { OnBusyChanged.Invoke(panel); });
    }
}

void UIManager::InstantiatePanels() {
    for (size_t i = _panelTemplates.size(); i-- > 0;)
        AddPanel(_panelTemplates[i]);
    InitialResolve();
    _panelsInstantiated = true;
    OnPanelsInstantiated.Invoke();
}

Panel* UIManager::Get(const Class& panel) const {
    auto found = _typeToPanelMap.find(&panel);
    if (found == _typeToPanelMap.end())
        throw std::out_of_range(Format("there is no {0}: scenes/StartScene lists all panels", panel.name));
    return &*found->second;
}

bool UIManager::IsOpen(const Class& panel) const {
    auto found = _typeToPanelMap.find(&panel);
    return found != _typeToPanelMap.end() && found->second->State() == PanelState::Open;
}

Panel* UIManager::GetPanelFromEnum(UIPanelReference value) const {
    static const std::string_view CLASSES[] = {"GachaShopPanel",    "HomePanel",          "ManageCharactersPanel",
                                               "RaidConfigPanel",   "CampaignPanelCombo", "NeedOrGreedPanel",
                                               "WeaponDungeonPanel"};
    // The value is the index into the names: 0 gives GachaShopPanel, 2 gives
    // ManageCharactersPanel. A negative one turns into a huge size_t and throws here as well.
    if (size_t(value) >= std::size(CLASSES))
        throw std::logic_error("no panel for " + std::to_string(int(value)));
    return Get(*Class::Find(CLASSES[size_t(value)]));
}

static bool HidesHud(const Panel& panel) {
    return panel.PanelType() == PanelType::FullScreen || panel.PanelType() == PanelType::Modal;
}

static void TrackOpening(const Panel& panel) {
    auto* analyticsManager = ServiceLocator::Get<AnalyticsManager>();
    if (!analyticsManager)
        return;
    auto* networkManager = ServiceLocator::Get<HttpManager>();
    // Without an HttpManager the event carries the panel's name alone.
    auto properties = networkManager ? networkManager->CreateAnalyticsBaseProperties() : AnalyticsManager::Properties();
    properties["PanelName"] = panel.ClassOf().name;
    analyticsManager->TrackEvent("PanelOpened", properties);
}

void UIManager::Open(Panel* panel) {
    if (panel->State() == PanelState::Open)
        return;
    // Has to come before Open, since OnOpen plays its sound through the AudioManager that Init
    // fetches.
    if (!panel->HasInit())
        panel->Init();
    panel->Open();
    if (HidesHud(*panel))
        _hudVisible = false;
    TrackOpening(*panel);
    OnPanelOpened.Invoke(panel);
}

void UIManager::CloseAll(bool) {
    // Walks a copy, because closing calls listeners, and one that adds a panel would invalidate a
    // loop over the registry itself.
    for (const Ref<Panel>& panel : std::vector<Ref<Panel>>(_panelRegistry))
        if (panel && panel->State() == PanelState::Open && !panel->CloseAllExempt())
            panel->Close(false);
}

std::vector<Panel*> UIManager::FullScreens() const {
    std::vector<Panel*> open;
    for (const Ref<Panel>& panel : _panelRegistry)
        if (panel && panel->State() == PanelState::Open && panel->PanelType() == PanelType::FullScreen &&
            !panel->CloseAllExempt())
            open.push_back(panel.Get());
    return open;
}

bool UIManager::IsHudVisible() const {
    return std::none_of(_panelRegistry.begin(), _panelRegistry.end(),
                        [](const Ref<Panel>& panel) { return panel && panel->State() == PanelState::Open && HidesHud(*panel); });
}

const Panel* UIManager::TopScreen() const {
    const Panel* top = nullptr;
    // Goes by what is still switched on, not by the state: a panel that is fading out counts until
    // its canvas is disabled, while IsHudVisible leaves it out as soon as it starts closing.
    for (const Ref<Panel>& panel : _panelRegistry)
        if (panel && panel->ActiveAndEnabled() && HidesHud(*panel) &&
            (!top || panel->Owner().SiblingIndex() > top->Owner().SiblingIndex()))
            top = panel.Get();
    return top;
}

/// Once all that the frame has begun is done, and no answer is awaited: whoever closes one screen to open the next doesn't come
/// home in between. There all ways end, so none leads back.
void UIManager::OnLateFrame() {
    // The flag holds what was last settled, the call asks the panels as they are now. So a return
    // of the HUD is told once, however many screens were opened and closed in between.
    if (_hudVisible || !IsHudVisible() || IsOpen<WaitingPanel>())
        return;
    _hudVisible = true;
    // Cleared before the signal, so that in the home state its listeners find the history empty.
    // In other states the entries stay.
    if (HomeState::Current())
        ServiceLocator::Get<BreadcrumbManager>()->Clear();
    OnHudVisible.Invoke();
}
