#include "ui/Breadcrumb.h"
#include "core/ServiceLocator.h"
#include "ui/UIManager.h"

BreadcrumbPanel::BreadcrumbPanel(::Panel* panel, GameState* overrideState) : Panel(panel), OverrideState(overrideState) {}

void BreadcrumbPanel::Load() {
    if (Panel)
        ServiceLocator::Get<UIManager>()->Open(Panel.Get());
}
