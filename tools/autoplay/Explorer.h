#pragma once
#include "engine/base/Log.h"
#include "server/LocalBackend.h"
#include "tools/autoplay/Traveller.h"
#include <mutex>

/// From an empty machine, by touches alone, he plays the story, opens every door of home and every button behind it, and in each
/// mode wins a battle, loses one and leaves one. His servers are his own, neighbours live there, and he has their clock put
/// forward where a player would wait for days.
class Explorer : public Traveller {
public:
    /// Starts servers and game, which fill the device's data folder.
    Explorer();
    ~Explorer();

    /// What went wrong, each with where he was and what he saw: a door that doesn't open, a screen that the back key doesn't
    /// leave, an error in the log, something that stays over home, a panel that he never saw. A name leaves out all screens but
    /// that one.
    std::vector<std::string> Play(std::string_view only = {});

private:
    enum Outcome { Lose, Leave, Win };
    struct Visit;
    static const Visit VISITS[];

    void StartGame();
    void HandOutCode() const;
    void Make(const Visit& visit, std::vector<std::string>& complaints);
    void GoTo(const Visit& visit, Outcome outcome);
    void Do(std::string_view deed, Outcome outcome);
    void TapEach(std::string_view place);
    void TapAsSoonAs(std::string_view what, const std::function<const Widget*()>& find);
    void TapInWorld(std::string_view component);
    void LetPass(double seconds);
    void WaitForFeast(std::string_view id);
    void WaitForBattle();
    void Fight(Outcome outcome);
    void GoBackTo(std::string_view what, const std::function<bool()>& isThere);
    void GoHome();
    void NotePanels();
    std::vector<std::string> Unseen() const;

    LocalBackend _servers;
    std::set<std::string> _panels;  // that were opened
    Log::Sink _sinkBefore;
    std::mutex _logging;  // the servers log on their own thread
    std::vector<std::string> _errors;
};
