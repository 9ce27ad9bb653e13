/*
 * Opens and closes the emblem workshop as a scene beside those already loaded. SetIsOpen registers
 * the scene and its screen as templates, read from files beside the program, and then loads the
 * scene. When the component is created it puts the screen on the canvas, and when it is destroyed
 * it takes the screen away.
 */
#include "alliance/emblems/workshop/EmblemWorkshop.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/UIManager.h"

FIELDS(EmblemWorkshop)
DEBUG_MEMBER(DebugProperty(EmblemWorkshop::IsOpen, EmblemWorkshop::SetIsOpen), DebugToggleAttribute("Alliance/Emblem Workshop"))

static constexpr const char* SCENE = "EmblemWorkshop";
static constexpr const char* SCREEN = "EmblemEditor";

bool EmblemWorkshop::IsOpen() {
    const Scene* scene = Scenes::Find(SCENE);
    // A scene that is found but not loaded yet counts as closed.
    return scene && scene->IsLoaded();
}

void EmblemWorkshop::SetIsOpen(bool open) {
    if (open == IsOpen())
        return;
    if (!open)
        return Scenes::Unload(Scenes::Find(SCENE));
    // Both have to be registered before the scene loads, as OnCreated makes the screen by its
    // name.
    for (const std::string path : {"scenes/EmblemWorkshop.xml", "screens/alliance/emblems/workshop/EmblemEditor.xml"})
        Templates::Add(path, ReadFile(Content::FolderBesideProgram() / path));
    Start(Scenes::Load(SCENE, Scenes::Mode::Additive));
}

void EmblemWorkshop::OnCreated() {
    _screen = Templates::Instantiate(SCREEN, &Canvas::Screen().Owner());
    // Over all screens, but under the boxes and the developer's menu.
    if (const auto* screens = ServiceLocator::Get<UIManager>())
        _screen->SetSiblingIndex(screens->Get<GameStateLoadingPanel>()->Owner().SiblingIndex());
}

void EmblemWorkshop::OnDestroyed() {
    // The screen hangs under the screen canvas and not under this component's object, so it has to
    // be destroyed separately.
    if (_screen)
        _screen->Destroy();
}
