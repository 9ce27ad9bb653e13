#pragma once
#include "model/time/DateTime.h"
#include "ui/Breadcrumb.h"

/// The way back to the squads before a battle. It is over as soon as another battle is prepared or a new day begins.
class BreadcrumbSquads : public BreadcrumbPanel {
public:
    BreadcrumbSquads(::Panel* squads, std::function<void()> restore);
    bool IsOver() const override;

private:
    int _battle;
    DateTime _day;
};
