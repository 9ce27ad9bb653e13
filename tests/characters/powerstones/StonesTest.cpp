/*
 * Turns the short steps of the stone tests into taps and reads the stones back. Play sorts out a
 * step by its first character and ends in TapAndWait, directly or through TapThis, so that
 * whatever the tap sends is answered before the next one. Stones are looked up in the icons of the
 * topmost list, while Stone and ChangeStone go to the account.
 */
#include "tests/characters/powerstones/StonesTest.h"
#include "account/AccountManager.h"
#include "characters/cards/ModSlot.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModInventory.h"

static std::vector<ModIcon*> Icons() {
    // The food list of the fuse panel lies over the bag, so it is looked for first.
    const Widget* last = Robot::Find("_fuseConsumeSelectInventory");
    if (!last)
        last = Robot::Find("_inventoryItems");
    return last ? last->Owner().Parent()->GetAllInChildren<ModIcon>() : std::vector<ModIcon*>();
}

static void TapAndWait(std::string_view place) {
    Robot::Run(0.2f);
    Robot::Tap(place);
    Robot::Run(0.1f);
    EXPECT_TRUE(ClientTest::WaitUntil([] { return !Robot::Find("WaitingPanel"); }));
    Robot::Run(0.3f);
}

static void TapThis(Object& object) {
    if (auto* scroll = object.GetInParents<Scroll>())
        scroll->ScrollToCenter(*object.Get<Widget>());
    const std::string name = object.Name();
    // Robot taps by name, and icons in a list share theirs. A passing name makes this one object
    // findable, and the old one is put back afterwards.
    object.SetName("this");
    TapAndWait("this");
    object.SetName(name);
}

static void TapStone(int id) {
    for (ModIcon* icon : Icons())
        if (icon->Mod()->ModId == id)
            return TapThis(icon->Owner());
    throw std::runtime_error("stone " + std::to_string(id) + " isn't listed");
}

void StonesTest::Play(const std::vector<std::string>& steps) {
    for (const std::string& step : steps) {
        if (step == "bag")
            Play({"_ineventory/_button", "_openModInventoryButton"});
        else if (step[0] == '=') {
            OpenAt(step.substr(1));
            Play({"_modsButton/_button", "_modIconGroupObject/_modIcons"});
        } else if (step[0] == '#')
            TapStone(std::stoi(step.substr(1)));
        else if (step[0] == '@')
            TapThis(Robot::At("_slots").Owner().Parent()->GetAllInChildren<ModSlot>().at(size_t(step[1] - '0'))->Owner());
        else
            TapAndWait(step);
    }
}

void StonesTest::TapAndGiveUp(const char* button, const char* path) {
    // Just the first call is cut, so the refresh that follows can get through.
    Servers.Set({.What = Fault::CutLine, .Path = path, .Times = 1});
    Robot::Tap(button);
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_TRUE(WaitForBox().ends_with("The connection was lost."));
    ForgetComplaints();
    Play({"MessageBoxPanel/_okButton"});
    EXPECT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.3f);
}

std::vector<int> StonesTest::Listed() {
    std::vector<int> ids;
    for (const ModIcon* icon : Icons())
        ids.push_back(icon->Mod()->ModId);
    return ids;
}

Shared<Mod> StonesTest::Stone(int id) { return Account().Mods->GetMod(id); }

void StonesTest::ChangeStone(int id, const std::function<void(Mod&)>& change) {
    // Works on a copy and swaps the pointer in the list, so whoever still holds the old stone
    // doesn't see it change. The id has to exist.
    auto changed = std::make_shared<Mod>(Cloned(*Stone(id)));
    change(*changed);
    Change([&](UserAccount& account) { *std::ranges::find(account.Mods.Edit().AllMods, id, &Mod::ModId) = changed; });
}
