#pragma once
#include "ui/Breadcrumb.h"

/// The way back to the raid's map, or to what came of the raid, if it is over by then.
class BreadcrumbAllianceMapPanel : public BreadcrumbPanel {
public:
    explicit BreadcrumbAllianceMapPanel(::Panel* panel);
    void Load() override;

private:
    std::string _raidId;
};
