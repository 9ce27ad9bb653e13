#pragma once
#include "ui/Breadcrumb.h"
#include <memory>
#include <vector>

/// The way back: screens that the player left with history, the newest last.
class BreadcrumbManager {
public:
    void AddBreadcrumb(std::shared_ptr<Breadcrumb> bc) { _breadCrumbs.push_back(std::move(bc)); }
    /// The newest one that still leads somewhere, or nothing.
    std::shared_ptr<Breadcrumb> PeekNextBreadCrumb();
    std::shared_ptr<Breadcrumb> TakeNextBreadCrumb();
    /// False when there is none.
    bool LoadNextBreadcrumb();
    /// For whoever has led the player on: nobody goes back to where he is.
    void ForgetStepToHere();
    void Clear() { _breadCrumbs.clear(); }

private:
    std::vector<std::shared_ptr<Breadcrumb>> _breadCrumbs;
};
