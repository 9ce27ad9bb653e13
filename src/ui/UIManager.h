#pragma once
#include "model/story/UIPanelReference.h"
#include "services/ServiceLocator.h"
#include "ui/Panel.h"

class Canvas;

/// Owns one of every panel, and is the only way to open and close them.
class UIManager : public Component, public IResolvable {
    OBJECT(UIManager, Component)
public:
    /// Templates of the panels that are there from the start, and of those that are made later.
    std::vector<std::string> _startPanels, _panelTemplates;
    /// Templates of the cards that show loot.
    std::string ItemRewardCard = "ItemRewardCard", CurrencyRewardCard = "CurrencyRewardCard", SkinRewardCard = "SkinRewardCard";
    std::string PortraitRewardCard = "PortraitRewardCard", TitleRewardCard = "TitleRewardCard", PetRewardCard = "PetRewardCard";
    std::string EquipmentRewardCard = "EquipmentRewardCard", EquipmentGenericRewardCard = "EquipmentGenericRewardCard";
    std::string CharacterRewardCard = "CharacterRewardCard", CharacterRewardCardSmall = "CharacterRewardCardSmall";
    std::string XPRewardCard = "XPRewardCard", AccountXPRewardCard = "AccountXPRewardCard", ModRewardCard = "ModRewardCard";

    Signal<Panel*> OnPanelOpened, OnPanelClosed, OnBusyChanged;
    Signal<> OnHudVisible, OnPanelsInstantiated;

    void InitialResolve() override;
    /// Makes the panels that aren't there from the start. Later ones in the list are drawn over earlier ones.
    void InstantiatePanels();
    bool PanelsInstantiated() const { return _panelsInstantiated; }
    const std::vector<std::string>& GetPanelTemplates() const { return _panelTemplates; }
    Canvas& RootCanvas() const;

    /// The panel of exactly this class. One that isn't known throws a std::out_of_range.
    template <class T> T* Get() const { return static_cast<T*>(Get(T::_classTable)); }
    Panel* Get(const Class& panel) const;
    Panel* GetPanelFromEnum(UIPanelReference value) const;
    /// One that isn't known isn't open.
    template <class T> bool IsOpen() const { return IsOpen(T::_classTable); }
    bool IsOpen(const Class& panel) const;
    /// An open panel stays as it is.
    template <class T> T* Open() {
        T* panel = Get<T>();
        Open(panel);
        return panel;
    }
    void Open(Panel* panel);
    template <class T> void Close(bool canBreadcrumb) { Get<T>()->Close(canBreadcrumb); }
    /// Without history. Exempt panels stay open, whatever is asked.
    void CloseAll(bool ignoreExempt);

    /// The open panels that fill the screen, without the loading screen.
    std::vector<Panel*> FullScreens() const;
    /// Whether neither a full screen nor a box is open.
    bool IsHudVisible() const;
    /// The full screen or box that lies over all others, as long as it is seen. Nothing over the HUD.
    const Panel* TopScreen() const;

protected:
    void OnLateFrame() override;

private:
    void AddPanel(const std::string& name);

    std::vector<Ref<Panel>> _panelRegistry;
    std::unordered_map<const Class*, Ref<Panel>> _typeToPanelMap;
    bool _panelsInstantiated = false, _hudVisible = true;
};
