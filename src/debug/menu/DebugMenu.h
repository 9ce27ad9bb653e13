/*
 * Holds the menu's tree, the tables that make nodes and controls, and the patterns and containers
 * they use. Init must come before any navigation, because it creates the tree. After that,
 * Navigate redraws the view from a node of that tree.
 */
#pragma once
#include "debug/menu/DebugMenuComponent.h"
#include "engine/scene/Pattern.h"
#include <typeindex>

/// Sorts the marked members into folders, and shows one folder at a time: the way to it, its folders, its entries.
class DebugMenu : public Component {
    OBJECT(DebugMenu, Component)
public:
    void Init(const std::vector<DebugMember>& members);
    void Navigate(const DebugNode& node);
    void NavigateToRoot() { Navigate(*_root); }
    /// By its path, "Root/Combat/". Throws when there is none.
    const DebugNode& TraverseGraph(std::string_view path) const;

private:
    using NodeFactory = std::function<std::unique_ptr<DebugNode>(const DebugAttribute&, const DebugMember&)>;
    using UIElementFactory = std::function<DebugMenuComponent*(const DebugNode&)>;

    // This and the next template are defined in the source file, so they can be used there alone.
    template <class Attribute, class Node> void BindAttributeToNodeFactory();
    template <class Node, class Control, class Fill>
    void BindNodeToUIElementFactory(const TemplateOf<Control>& pattern, Ref<Object> container, Fill fill);
    void BindFactories();
    std::unique_ptr<DebugNode> BuildGraph(const std::vector<DebugMember>& members) const;
    void PopulateNavBar(std::string_view path);
    void PopulateScrollView(const DebugNode& node);

    Ref<Object> _navBarContent, _pathsContainer, _mainContainer, _contentSeparator;
    Ref<Scroll> _scroll;
    // The control factories keep references to these patterns, so the menu must not be copied or
    // moved once they are bound.
    TemplateOf<DebugMenuButton> _navButtonPrefab, _pathButtonPrefab, _buttonPrefab;
    TemplateOf<DebugMenuToggle> _togglePrefab;
    TemplateOf<DebugMenuSlider> _sliderPrefab;

    // Owns every node. Controls and their click actions refer to nodes without owning them.
    std::unique_ptr<DebugNode> _root;
    std::unordered_map<std::type_index, NodeFactory> _nodeFactories;
    std::unordered_map<std::type_index, UIElementFactory> _uiElementFactories;
};
