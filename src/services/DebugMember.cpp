/*
 * Holds the list that DEBUG_MEMBER fills during static initialisation.
 */
#include "services/DebugMember.h"

// Created at first use, so registrations from any source file find it ready, whatever order their
// statics run in.
static std::vector<DebugMember>& Registered() {
    static std::vector<DebugMember> members;
    return members;
}

const std::vector<DebugMember>& DebugMember::All() { return Registered(); }

bool DebugMember::Register(DebugMember member) {
    Registered().push_back(std::move(member));
    // The value only gives the macro's constant something to be initialised with.
    return true;
}
