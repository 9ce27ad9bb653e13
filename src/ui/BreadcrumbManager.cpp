/*
 * Keeps the history as a stack with its newest entry at the back. Taking, forgetting and loading
 * go through the peek, which first drops entries that are over, so even a look can shorten the
 * history.
 */
#include "ui/BreadcrumbManager.h"

std::shared_ptr<Breadcrumb> BreadcrumbManager::PeekNextBreadCrumb() {
    while (!_breadCrumbs.empty() && _breadCrumbs.back()->IsOver()) {
        _breadCrumbs.pop_back();
        if (!_breadCrumbs.empty() && _breadCrumbs.back()->IsHere())  // he has come by another way, and goes back once
            _breadCrumbs.pop_back();
    }
    return _breadCrumbs.empty() ? nullptr : _breadCrumbs.back();
}

std::shared_ptr<Breadcrumb> BreadcrumbManager::TakeNextBreadCrumb() {
    std::shared_ptr<Breadcrumb> next = PeekNextBreadCrumb();
    if (next)
        _breadCrumbs.pop_back();
    return next;
}

void BreadcrumbManager::ForgetStepToHere() {
    if (const auto next = PeekNextBreadCrumb(); next && next->IsHere())
        _breadCrumbs.pop_back();
}

bool BreadcrumbManager::LoadNextBreadcrumb() {
    // The entry leaves the history before it loads, so anything that Load adds comes to lie on the
    // older ones.
    std::shared_ptr<Breadcrumb> next = TakeNextBreadCrumb();
    if (next)
        next->Load();
    return next != nullptr;
}
