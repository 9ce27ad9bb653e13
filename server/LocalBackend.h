#pragma once
#include "server/LocalServer.h"
#include <filesystem>
#include <optional>

/// The content, game and realtime server behind one port, as a program or inside a test. Start() it.
///
///     /content/<label>/   the bundles, the same under every label; in films/ those that are watched online
///     /api/               the game server
///     /pictures/post/     the pictures of its news
///     /v2/, /ws           the realtime server
class LocalBackend : public LocalServer {
public:
    struct Options {
        std::filesystem::path Built;  // holds content/records and bundles
        std::string AccountsFile = ":memory:";
        std::string RealtimeKey;
        int Port = 0;
        bool Secure = false;
        std::optional<int> Seed;       // the same calls then get the same battles and the same loot
        std::string OperatorKey;       // without one, nobody is the operator
        bool HasNeighbours = false;    // who talk in the chat, and whose profiles open
        bool IsForDevelopers = false;  // answers the calls that give things away, shift the clock or start any battle
        bool HasPost = false;          // publishes the letters and news of the content, if it has any
    };

    /// Throws when the folders or the file can't be used.
    explicit LocalBackend(const Options& options);
    ~LocalBackend();

    /// Only for requests whose header Operator-Key has that key: any page in the player's browser can reach this port.
    void HandleForOperator(std::string prefix, Handler handler);

private:
    std::string _operatorKey;
    std::unique_ptr<struct BackendParts> _parts;
};
