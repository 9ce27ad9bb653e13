#include "tests/content/AdvancedScreenTest.h"
#include "model/characters/Character.h"
#include "tests/content/AdvancedAccount.h"

AdvancedScreenTest::AdvancedScreenTest()
    : Account(SignInAdvancedPlayer()) {}

void AdvancedScreenTest::Change(const std::function<void(UserAccount&)>& change) {
    auto account = std::make_shared<UserAccount>(Cloned(*Account->UserAccount()));
    change(*account);
    Account->UpdateUserAccount(account);
}

void AdvancedScreenTest::ChangeHero(const std::string& id, const std::function<void(Character&)>& change) {
    auto changed = std::make_shared<Character>(Cloned(*Hero(id)));
    change(*changed);
    Change([&](UserAccount& account) {
        for (Shared<Character>& hero : account.Characters.Edit())
            if (hero->UnitDataID == id)
                hero = changed;
    });
}

Object& AdvancedScreenTest::ShowElement(const std::string& xml) {
    Templates::Add("Shown.xml", "<Box>" + xml + "</Box>");
    Element shown = Templates::Expand("Shown");
    Templates::Add("Shown.xml", "<Box/>");
    return *Templates::Build(std::move(shown)).Instantiate(&Canvas::Screen().Owner())->Children().front();
}

int AdvancedScreenTest::CountShown(std::string_view id) {
    return int(std::ranges::count(Canvas::Screen().Owner().GetAllInChildren<Widget>(), id,
                                  [](const Widget* widget) { return std::string_view(widget->Owner().Name()); }));
}
