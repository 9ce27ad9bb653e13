#pragma once
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"
#include "server/GameServer.h"
#include <map>
#include <set>

class Fight;
struct Alliance;
struct AllianceInfo;
struct BattleStartParameters;
struct RotatingStoreData;
struct StoreEntryData;

/// Somebody who plays for weeks. He makes the calls that the client makes, fights his battles for real, on auto-play, and spends
/// as a sensible player does.
class MonthPlayer {
public:
    struct Habits {
        std::string Name;
        std::vector<int> Hours;  // when he comes
        int Minutes = 10;        // for how long
        std::set<int> BuysGems;  // on which days he pays for a pouch of them
    };
    struct Flow {
        int Earned = 0, Spent = 0;
    };

    MonthPlayer(Fight& fight, const Habits& habits);
    /// Counted from 0.
    void LiveThrough(int day);

    const UserAccount& Account() const { return *_account; }
    int Has(const std::string& item) const;
    /// Of his best five, as the heroes' screen rates them.
    int Power() const;
    int ArenaPlace() const;
    /// His own, as it is by now; nothing for who is in none.
    const Alliance* SeeAlliance();
    int BattlesWon() const { return int(_firstWins.size()); }

    std::map<std::string, Flow> Purse;  // by currency or material
    int DeepestFloor = 0, HighestFloor = 0, Fights = 0, Losses = 0;

private:
    using Squad = std::vector<Shared<Character>>;

    // What he asks the server for. Whatever it refuses is left for another day.
    std::optional<std::string> Send(const std::string& path, const std::string& query, const std::string& body);
    template <class Request, class Response> bool Ask(const Endpoint<Request, Response>& endpoint, Request& request) {
        return Answer(endpoint, request).has_value();
    }
    template <class Request, class Response> bool Ask(const Endpoint<Request, Response>& endpoint) {
        Request request;
        return Ask(endpoint, request);
    }
    template <class Request, class Response>
    std::optional<Response> Answer(const Endpoint<Request, Response>& endpoint, Request& request) {
        request.SessionId = _account->SessionId;
        *AccountIdOf(request) = _account->Id;
        const auto reply = Send("/" + std::string(endpoint.Path), "", ToJson(request));
        if (!reply)
            return {};
        return reply->starts_with('{') ? FromJson<Response>(*reply) : Response();
    }
    void CountPurse();
    void Wait(double seconds) { _now += seconds, _left -= seconds; }

    void Visit();
    bool FightSomething();
    bool FightNewBattle();
    bool FightForStars();
    bool FightChallenge();
    bool FightInArena();
    bool FightInTower();
    bool FightInUndercroft();
    bool FightInRaid();
    void Farm();
    std::vector<BattleData*> OpenBattles() const;
    int StarsIn(const BattleData& battle) const;

    Squad Heroes() const;  // the strongest first
    int PowerOf(const Character& hero) const;
    int PowerOf(const std::vector<Squad>& squads) const;
    std::vector<Squad> Lineup(const BattleData& battle, const Character* first = nullptr) const;
    bool Dares(const BattleData& battle, const std::vector<Squad>& squads) const;
    /// Answers whether it was won.
    bool Play(BattleStartParameters params, const std::string& rival = {});

    // In MonthErrands.cpp.
    void RunErrands();
    void ClaimGifts();
    void ClaimQuests();
    void ClaimEvents();
    void SendExpeditions();
    void Strengthen();
    bool Strengthen(const Character& hero);
    bool Dress(const Character& hero);
    std::set<std::string> MissingMaterials() const;
    bool SetStones(const Character& hero);
    void FuseStones();
    void Shop();
    void SpendGems();
    void BuyFrom(const RotatingStoreData& store, const std::string& eventId = {});
    bool Buy(const std::string& entry);
    bool Affords(const CostData& cost, int times = 1) const;

    // In MonthAlliance.cpp.
    void JoinAlliance();
    void VisitAltars();
    void LeaveOutUsedUp(Squad& heroes, const BattleData& battle) const;

    Fight& _fight;
    Habits _habits;
    GameServer _server;
    std::shared_ptr<UserAccount> _account;
    std::shared_ptr<AllianceInfo> _alliance;  // as he last saw it
    std::map<std::string, int> _owned;
    std::map<std::string, int> _triedWith;    // the power with which he last fought a battle
    std::map<std::string, double> _lastTime;  // when he last played a mode
    std::set<std::string> _firstWins;
    double _now = 0, _left = 0;
    int _day = 0, _purchases = 0;
};
