/*
 * Splits a debug menu path at its last slash.
 */
#include "services/DebugAttribute.h"

// Without a slash, npos + 1 wraps to 0: the whole path becomes Name, and ParentPath is "Root/".
// Both initialisers rely on the members' declaration order.
DebugAttribute::DebugAttribute(std::string path, int sortOrder)
    : Path(std::move(path))
    , SortOrder(sortOrder)
    , Name(Path.substr(Path.rfind('/') + 1))
    , ParentPath("Root/" + Path.substr(0, Path.size() - Name.size())) {}
