/*
 * Builds the nodes of the debug menu's tree and puts them in order for display. A node made from
 * an attribute also gets its shortcut text from the member's key presses; one made from a bare
 * name and path has none.
 */
#include "debug/menu/DebugNode.h"
#include "assets/TagUtility.h"
#include "engine/base/MemberName.h"

DebugNode::DebugNode(std::string name, std::string parentPath)
    : Name(std::move(name))
    , ParentPath(std::move(parentPath)) {}

DebugNode::DebugNode(const DebugAttribute& attribute, const DebugMember& member)
    : Name(attribute.Name)
    , ParentPath(attribute.ParentPath)
    , SortOrder(attribute.SortOrder) {
    SetKeyShortcutName(member);
}

void DebugNode::SetKeyShortcutName(const DebugMember& member) {
    std::string all;
    for (const DebugKeyPressAttribute& keys : member.KeyPresses) {
        std::string together;
        for (Key key : keys.KeyCodes)
            together += (together.empty() ? "" : "+") + MemberName(key);
        all += (all.empty() ? "" : ", ") + together;
    }
    // Without key presses the text stays empty, with no brackets.
    KeyShortcutName = all.empty() ? "" : "(" + all + ")";
}

bool DebugNode::HasBranches() const {
    return std::ranges::any_of(Children, [](const auto& child) { return !child.second->Children.empty(); });
}

std::vector<const DebugNode*> DebugNode::SortedChildren() const {
    std::vector<const DebugNode*> sorted;
    for (const auto& [name, child] : Children)
        sorted.push_back(child.get());
    // SortOrder is negated, so a node of order 10 stands before one of 0. Equal orders go by
    // lowered name, and the name itself settles "a" against "A".
    std::ranges::sort(sorted, {}, [](const DebugNode* node) {
        return std::tuple(-node->SortOrder, TagUtility::Lowered(node->Name), node->Name);
    });
    return sorted;
}
