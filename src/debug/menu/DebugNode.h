/*
 * Describes the debug menu as a tree in which each node owns its children. The derived kinds add
 * what the entry works on: an action, a property, or a property with its limits. They copy that
 * out of the DebugMember they are built from.
 */
#pragma once
#include "services/DebugMember.h"
#include <map>

/// An entry or a folder of the debug menu.
struct DebugNode {
    DebugNode(std::string name, std::string parentPath);
    DebugNode(const DebugAttribute& attribute, const DebugMember& member);
    // Children are held as pointers to DebugNode, so the derived kinds are destroyed in full only
    // because this is virtual.
    virtual ~DebugNode() = default;

    /// "Root/Combat/"
    std::string Path() const { return ParentPath + Name + "/"; }
    bool HasBranches() const;
    /// As the menu shows them.
    std::vector<const DebugNode*> SortedChildren() const;

    std::string Name, ParentPath;
    int SortOrder = 0;
    std::map<std::string, std::unique_ptr<DebugNode>> Children;
    std::string KeyShortcutName;  // "(LeftControl+W, Q)"

private:
    void SetKeyShortcutName(const DebugMember& member);
};

struct DebugPathNode : DebugNode {
    using DebugNode::DebugNode;
};

struct DebugButtonNode : DebugNode {
    // std::get throws if Reached holds another type, so the kind of node must fit the member. The
    // value nodes below have the same condition.
    DebugButtonNode(const DebugAttribute& attribute, const DebugMember& member)
        : DebugNode(attribute, member)
        , Action(std::get<::Action>(member.Reached)) {}

    ::Action Action;
};

template <class T> struct DebugValueNode : DebugNode, DebugProperty<T> {
    DebugValueNode(const DebugAttribute& attribute, const DebugMember& member)
        : DebugNode(attribute, member)
        , DebugProperty<T>(std::get<DebugProperty<T>>(member.Reached)) {}
};

template <class T> struct DebugSliderNode : DebugValueNode<T> {
    DebugSliderNode(const DebugSliderAttribute<T>& attribute, const DebugMember& member)
        : DebugValueNode<T>(attribute, member)
        , Min(attribute.Min)
        , Max(attribute.Max) {}

    T Min, Max;
};
using DebugIntSliderNode = DebugSliderNode<int>;
using DebugFloatSliderNode = DebugSliderNode<float>;
