#pragma once
#include "ui/Breadcrumb.h"

/// The way back to the raid's map.
class BreadcrumbAllianceMapPanel : public BreadcrumbPanel {
public:
    using BreadcrumbPanel::BreadcrumbPanel;
    void Load() override;
};
