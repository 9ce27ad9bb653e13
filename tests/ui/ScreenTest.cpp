#include "tests/ui/ScreenTest.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Scene.h"
#include "ui/BreadcrumbManager.h"

ScreenTest::ScreenTest() {
    if (!Templates::Contains("MessageBoxPanel"))
        LoadLookFiles(Content::FolderBesideProgram());
    ServiceLocator::AllowUnbound(true);
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    ServiceLocator::Bind<BreadcrumbManager>(std::make_shared<SingletonProvider<BreadcrumbManager>>());
}

ScreenTest::~ScreenTest() {
    ServiceLocator::SoftReset();
    ServiceLocator::AllowUnbound(false);
    Frame::RequestReset({});
    Frame::Run(0.1);
}

UIManager* ScreenTest::Make(std::vector<std::string> panels) {
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = std::move(panels);
    auto* manager = ServiceLocator::Get<UIManager>();
    manager->InstantiatePanels();
    return manager;
}
