#pragma once
#include "model/realtime/RealtimeProtocol.h"
#include "server/Database.h"

/// The realtime server's users, the identities that reach them, and their session tokens. What can't be done is a Refusal.
class RealtimeAccounts {
public:
    /// A device, a custom id, or a player at one of the providers.
    struct Identity {
        /// There is no provider here to ask: its token counts as the player's id there.
        Identity(std::string kind, const std::string& proof);
        std::string Kind, Id;
    };

    explicit RealtimeAccounts(Database& data);

    /// Empty when nobody has it.
    std::string HolderOf(const Identity& identity);
    /// Answers the new user's id.
    std::string Create(const Identity& identity);
    RealtimeAccount Read(const std::string& userId);
    /// What others see of him. Who never signed in here has his id alone.
    RealtimeUser Describe(const std::string& userId);
    void Update(const std::string& userId, const RealtimeAccountUpdate& update);
    /// A user has any number of devices, and one identity of each other kind.
    void Link(const std::string& userId, const Identity& identity);
    void Unlink(const std::string& userId, const Identity& identity);

    std::string TokenFor(const std::string& userId);
    /// Empty for a token that is forged or over.
    std::string UserOf(std::string_view token) const;

private:
    std::string Signature(std::string_view text) const;

    Database& _data;
    std::string _secret;
};
