/*
 * Builds a tree of folders and entries from the marked members and draws one folder of it at a
 * time. Two tables drive this: the first makes a node from an attribute, the second makes a
 * control from a node. Init fills both and then builds the tree. Navigate clears the old controls
 * and makes new ones, whose clicks may lead back to Navigate.
 */
#include "debug/menu/DebugMenu.h"

FIELDS(DebugMenu, _navBarContent, _pathsContainer, _mainContainer, _contentSeparator, _scroll, _navButtonPrefab,
       _pathButtonPrefab, _buttonPrefab, _togglePrefab, _sliderPrefab)

template <class Attribute, class Node> void DebugMenu::BindAttributeToNodeFactory() {
    // The cast is sound because BuildGraph looks the factory up by the attribute's exact type. A
    // derived attribute needs its own binding.
    _nodeFactories[typeid(Attribute)] = [](const DebugAttribute& attribute, const DebugMember& member) {
        return std::make_unique<Node>(static_cast<const Attribute&>(attribute), member);
    };
}

template <class Node, class Control, class Fill>
void DebugMenu::BindNodeToUIElementFactory(const TemplateOf<Control>& pattern, Ref<Object> container, Fill fill) {
    // The pattern is held by reference, so it must be a field of this menu or something that lives
    // as long.
    _uiElementFactories[typeid(Node)] = [&pattern, container, fill](const DebugNode& node) {
        Control* control = pattern.Instantiate(container.Get()).Get();
        fill(*control, static_cast<const Node&>(node));
        return control;
    };
}

static std::string WithKeys(const DebugNode& node) {
    return node.KeyShortcutName.empty() ? node.Name : node.Name + "\n" + node.KeyShortcutName;
}

// Has to run first, since both tables are read with `at`, which throws for a type without a
// binding. A new kind of entry needs a line in each group.
void DebugMenu::BindFactories() {
    BindAttributeToNodeFactory<DebugButtonAttribute, DebugButtonNode>();
    BindAttributeToNodeFactory<DebugToggleAttribute, DebugValueNode<bool>>();
    BindAttributeToNodeFactory<DebugFloatSliderAttribute, DebugFloatSliderNode>();
    BindAttributeToNodeFactory<DebugIntSliderAttribute, DebugIntSliderNode>();

    auto folder = [this](DebugMenuButton& button, auto& node) {
        button.Initialize(node.Name, [this, &node] { Navigate(node); });
    };
    auto action = [](DebugMenuButton& button, auto& node) { button.Initialize(WithKeys(node), node.Action); };
    auto flag = [](DebugMenuToggle& toggle, auto& node) { toggle.Initialize(WithKeys(node), node.Getter, node.Setter); };
    auto number = [](DebugMenuSlider& slider, auto& node) { slider.Initialize(node.Name, node); };
    BindNodeToUIElementFactory<DebugPathNode>(_pathButtonPrefab, _pathsContainer, folder);
    BindNodeToUIElementFactory<DebugButtonNode>(_buttonPrefab, _mainContainer, action);
    BindNodeToUIElementFactory<DebugValueNode<bool>>(_togglePrefab, _mainContainer, flag);
    BindNodeToUIElementFactory<DebugFloatSliderNode>(_sliderPrefab, _mainContainer, number);
    BindNodeToUIElementFactory<DebugIntSliderNode>(_sliderPrefab, _mainContainer, number);
}

void DebugMenu::Init(const std::vector<DebugMember>& members) {
    BindFactories();
    // The controls on screen refer to nodes of this tree. Replacing it while they are shown would
    // leave them with dangling references.
    _root = BuildGraph(members);
}

// Goes down one folder per call and makes those that are missing. For "Root/Combat/Ignore Min
// Gear" under "Root/", `below` is "Combat/Ignore Min Gear" and `next` is "Combat"; the next call
// finds the parent reached and puts the leaf there.
static void AddNode(std::unique_ptr<DebugNode> leaf, DebugNode& parent) {
    const std::string path = leaf->Path(), below = path.substr(parent.Path().size());
    const std::string next = below.substr(0, below.find('/'));
    // Makes an empty slot if there is none; the branches below then fill it.
    std::unique_ptr<DebugNode>& child = parent.Children[next];
    if (leaf->ParentPath != parent.Path()) {
        if (!child)
            child = std::make_unique<DebugPathNode>(next, parent.Path());
        AddNode(std::move(leaf), *child);
    } else if (child)
        Log::Error("Attempting to add duplicate entry to DebugMenu \"{0}\".", path);
    else
        child = std::move(leaf);
}

std::unique_ptr<DebugNode> DebugMenu::BuildGraph(const std::vector<DebugMember>& members) const {
    auto root = std::make_unique<DebugPathNode>("Root", "");
    for (const DebugMember& member : members)
        for (const auto& attribute : member.Attributes) {
            const DebugAttribute& place = *attribute;
            AddNode(_nodeFactories.at(typeid(place))(place, member), *root);
        }
    return root;
}

// Each step cuts off the path reached so far and takes the next name: from "Root/", the path
// "Root/Combat/" leaves "Combat/", so the child "Combat" follows.
const DebugNode& DebugMenu::TraverseGraph(std::string_view path) const {
    const DebugNode* node = _root.get();
    while (node->Path().size() < path.size()) {
        const std::string_view below = path.substr(node->Path().size());
        node = node->Children.at(std::string(below.substr(0, below.find('/')))).get();
    }
    return *node;
}

// The node belongs to the tree, not to the buttons destroyed here, so it stays valid even when one
// of them made the call.
void DebugMenu::Navigate(const DebugNode& node) {
    PopulateNavBar(node.Path());
    PopulateScrollView(node);
}

void DebugMenu::PopulateNavBar(std::string_view path) {
    _navBarContent->DestroyChildren();
    // Each slash ends one folder: "Root/Combat/" gives a button for "Root/" and one for
    // "Root/Combat/".
    for (size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1)) {
        const DebugNode& folder = TraverseGraph(path.substr(0, end + 1));
        Ref<DebugMenuButton> button = _navButtonPrefab.Instantiate(_navBarContent.Get());
        button->Owner().SetName(folder.Name);
        button->Initialize(folder.Name, [this, &folder] { Navigate(folder); });
    }
}

void DebugMenu::PopulateScrollView(const DebugNode& node) {
    _pathsContainer->DestroyChildren();
    _mainContainer->DestroyChildren();
    // The factory chosen by the node's type also decides the container, so folders and entries
    // part here.
    for (const DebugNode* child : node.SortedChildren())
        _uiElementFactories.at(typeid(*child))(*child)->Owner().SetName(child->Name);
    _contentSeparator->SetActive(node.HasBranches());
    // Otherwise the new folder would open at the old one's scroll position.
    _scroll->SetPosition(0);
}
