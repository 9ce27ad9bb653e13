#pragma once
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "tests/start/ClientTest.h"

class Unit;

/// The whole client at home, against the local servers, with the player of AdvancedAccount.h.
struct HeroesTest : ClientTest {
    void SetUp() override;

    /// On the server; the client then fetches the account.
    void Change(const std::function<void(UserAccount&)>& change);
    static void Edit(UserAccount& account, const std::string& hero, const std::function<void(Character&)>& change);
    /// By the home screen's door; answers when the hero stands in the hall.
    static void OpenAt(const std::string& hero);
    /// Leaves the screen for a battle of his. Brannoc and Kestra come along.
    static const Unit* InNextBattle(const std::string& hero);
    /// Each once the server has answered, and with time for what it opens to come.
    static void Tap(std::initializer_list<std::string_view> places);

    static ManageCharactersPanel& Screen();
    static HomeStateUICharacterRenderer& Hall();
    static bool IsCelebrating();
    static Shared<Character> Hero(const std::string& id);
    static int Held(const std::string& currency);
    /// The digits of a text.
    static int NumberAt(std::string_view place);
};
