#pragma once
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "model/account/UserAccount.h"
#include "tests/ui/ScreenTest.h"

/// Screens that show an account, in a small world of their own. The clock stands at NOW.
struct HomeTest : ScreenTest {
    static constexpr double NOW = 1'000'000'000;

    HomeTest();
    ~HomeTest() override;

    /// A whole account of level 3 with one hero, and these sections besides.
    void SignIn(std::string_view sections = "{}", const std::string& id = "me");
    /// As a reply of the server brings them.
    void Send(std::string_view sections);
    /// The section with the features of these names unlocked, to be written into an account.
    static std::string Unlocked(std::string_view features);

    /// Lets the way lead somewhere until the test ends. Taking it is noted in `Taken`.
    template <class Way> void Build(Way& way, std::string name) {
        _restore.push_back([&way, before = way] { way = before; });
        way.Open = [this, name](auto... arguments) { Taken.push_back((name + ... + Described(arguments))); };
    }
    template <class Way> void Unbuild(Way& way) {
        Build(way, "");
        way.Open = nullptr;
    }

    static std::string TextAt(std::string_view place) { return Robot::At<Text>(place).Value(); }

    ClientStaticDataManager* Records;
    AccountManager* Account;
    std::vector<std::string> Taken;

private:
    static std::string Described(const StaticData* record) { return " " + record->_guid; }
    static std::string Described(const std::string& id) { return " " + id; }
    static std::string Described(std::same_as<bool> auto flag) { return flag ? " yes" : " no"; }
    static std::string Described(auto value)
        requires std::is_enum_v<decltype(value)>
    {
        return " " + std::to_string(int(value));
    }

    std::vector<Action> _restore;
};
