/*
 * Prepares the look, the catalogue and a signed-in account, then puts panels up and takes them
 * down again. JoinUpTo150 enlarges the roster and has to come before the panels that are to show
 * it. Make binds a UIManager, and End fetches that same one through ServiceLocator to destroy it,
 * so the two belong in pairs.
 */
#include "bench/RealScreen.h"
#include "account/AccountManager.h"
#include "engine/base/Clone.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "model/characters/Character.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedAccount.h"
#include "ui/UIManager.h"

RealScreen::RealScreen() {
    ServiceLocator::AllowUnbound(true);
    Templates::SetPreview(false);
    LoadLookFiles(Content::FolderBesideProgram());
    Accounts = SignInAdvancedPlayer();
    Canvas::Screen().SetPixels(1280, 720);
}

void RealScreen::JoinUpTo150() {
    auto account = std::make_shared<UserAccount>(Cloned(*Accounts->UserAccount()));
    const std::vector<Shared<Character>> joined = account->UnlockedCharacters();
    std::vector<std::shared_ptr<StaticData>> units;
    for (size_t i = joined.size(); i < 150; i++) {
        // The remainder goes round the heroes already there, so at least one must be unlocked:
        // with 30 of them, i = 31 copies hero 1 and gives it level 12.
        auto hero = std::make_shared<Character>(Cloned(*joined[i % joined.size()]));
        auto unit = std::make_shared<UnitData>(Cloned(*Catalogue.Get<UnitData>(hero->UnitDataID)));
        // The += yields the lengthened id, so hero and unit share it; the lookup above still
        // needed the old one.
        unit->_guid = hero->UnitDataID += std::to_string(i);
        hero->CurrentLevel = 1 + int(i % 20);
        units.push_back(unit);
        account->Characters.Edit().push_back(hero);
    }
    Catalogue->Populate(units);
    Accounts->UpdateUserAccount(account, true);
}

void RealScreen::Make(std::vector<std::string> panels, const Action& makeAhead) {
    ServiceLocator::Bind<UIManager>(std::make_shared<HierarchyProvider<UIManager>>());
    Object::Create("UIManager")->Add<UIManager>()->_panelTemplates = std::move(panels);
    ServiceLocator::Get<UIManager>()->InstantiatePanels();
    makeAhead();
    for (int frame = 0; frame < 180; frame++)
        Frame::Run(1. / 60);
}

void RealScreen::End(Panel& panel) {
    panel.Close(false);
    ServiceLocator::Get<UIManager>()->Owner().Destroy();
    Frame::Run(0.01);
}
