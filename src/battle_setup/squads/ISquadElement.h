#pragma once

struct FormationData;

/// One squad, as the formation picker sees it.
struct ISquadElement {
    virtual ~ISquadElement() = default;
    virtual FormationData* SelectedFormation() const = 0;
};
