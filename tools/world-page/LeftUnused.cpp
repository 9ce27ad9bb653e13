/*
 * Pairs each mechanism, named by type and value, with its reason.
 */
#include "LeftUnused.h"

const std::map<std::string, std::string> LEFT_UNUSED = {
    {"TargetingType Unset", "Chooses nobody: it only says that a payload goes where the ability was aimed."},
};
