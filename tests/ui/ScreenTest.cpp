/*
 * Sets up the services of the user interface for a test, ends them again and makes the UI manager
 * on request. Templates outlive a test, so they are loaded only if they aren't there yet.
 */
#include "tests/ui/ScreenTest.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "tests/start/EndClient.h"
#include "ui/BreadcrumbManager.h"

ScreenTest::ScreenTest() {
    if (!Templates::Contains("MessageBoxPanel"))
        LoadLookFiles(Content::FolderBesideProgram());
    ServiceLocator::AllowUnbound(true);
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    ServiceLocator::Bind<BreadcrumbManager>(std::make_shared<SingletonProvider<BreadcrumbManager>>());
}

void ScreenTest::TearDown() {
    // Objects end first, while asking for an unbound service is still allowed.
    EndClient();
    ServiceLocator::AllowUnbound(false);
}

UIManager* ScreenTest::Make(std::vector<std::string> panels) {
    // The names must be in place before InstantiatePanels makes the panels from them.
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = std::move(panels);
    auto* manager = ServiceLocator::Get<UIManager>();
    manager->InstantiatePanels();
    return manager;
}
