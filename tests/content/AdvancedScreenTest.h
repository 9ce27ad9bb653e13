#pragma once
#include "account/AccountManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "tests/content/GameRecords.h"
#include "tests/ui/ScreenTest.h"

/// Screens of the real catalogue, with the player of AdvancedAccount.h signed in.
struct AdvancedScreenTest : ScreenTest {
    AdvancedScreenTest();

    /// As a reply of the server changes the account: `change` edits sections of a copy.
    void Change(const std::function<void(UserAccount&)>& change);
    void ChangeHero(const std::string& id, const std::function<void(Character&)>& change);
    /// Also one who hasn't joined.
    Shared<Character> Hero(const std::string& id) const { return Account->GetCharacterByUnitID(id, false); }

    /// One element, in the middle of the screen.
    template <class T> T& Show(const std::string& xml) { return *ShowElement(xml).template Get<T>(); }
    template <class T> T& Show() { return Show<T>("<" + std::string(ClassName<T>()) + "/>"); }
    Object& ShowElement(const std::string& xml);

    static std::string TextAt(std::string_view place) { return Robot::At<Text>(place).Value(); }
    /// How many elements of this id can be seen.
    static int CountShown(std::string_view id);

    GameRecords Catalogue;
    AccountManager* Account;
};
