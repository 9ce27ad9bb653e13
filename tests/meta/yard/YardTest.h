#pragma once
#include "account/AccountManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "meta/home/HomeState.h"
#include "meta/yard/HomeStateSceneScript.h"
#include "server/LocalBackend.h"
#include "tests/content/GameRecords.h"
#include "tests/ui/ScreenTest.h"

/// The client with its own records and a new guild that is signed in, about to enter its home. Chance is fixed, and the
/// characters do nothing of their own accord unless a test gives them emotes.
struct YardTest : ScreenTest {
    YardTest();
    ~YardTest() override;

    /// Steps frames until it is so; fails the test when it takes too long.
    static void StepUntil(const std::function<bool()>& condition);
    /// Until the first characters stand there.
    void EnterHome();
    void Leave();
    /// These and nobody else.
    void EnterWith(const std::vector<std::string>& ids);

    HomeStateSceneScript& Yard() const { return *Home->HomeStateSceneScript; }
    MacroUnitAI& Who(const std::string& id) const;
    /// The ids of those in the yard, sorted.
    std::vector<std::string> Present() const;
    /// The motion that he plays, or nothing.
    std::string MotionOf(const std::string& id) const;
    /// Of his chest, on the screen.
    Vec2 PixelOf(const std::string& id) const;
    static void Press(Vec2 from, Vec2 to);
    /// The texts that a panel shows, sorted.
    template <class P> std::vector<std::string> TextsOf() const { return TextsBelow(Ui->Get<P>()->Owner()); }

    LocalBackend Servers;
    std::optional<GameRecords> Records;
    AccountManager* Account;
    UIManager* Ui;
    HomeState* Home;
    SpeechBubbleManager* Speech;

private:
    static std::vector<std::string> TextsBelow(const Object& object);
};

using Texts = std::vector<std::string>;
