#pragma once
#include "account/AccountManager.h"
#include "model/loot/LootData.h"
#include "net/HttpResponse.h"

/// What is said when the server refuses an action. In the text, {0} is the HTTP status, {1} the server's message, {2} its own
/// code.
struct Complaint {
    const char* Title = nullptr;  // of the player's box; nothing for no box
    const char* Text = "{0}: {1}";
    const char* Log = "";  // stands before the server's exception; nothing for no line
};
inline constexpr Complaint SILENT{nullptr, nullptr, nullptr};

/// What was paid for on this device has gone to the guild that played on it then. Thrown by PurchaseStoreEntry, which tells the
/// player nothing of it.
struct GrantedToAnother : std::runtime_error {
    GrantedToAnother()
        : std::runtime_error("another guild has had that") {}
};

/// If the server refused, says so and answers true.
bool Refused(const HttpResponse<>& reply, const Complaint& complaint);

/// Ends an action: the account and the alliance take what the reply brings. False if the server refused.
template <class T> bool AccountManager::Finish(const HttpResponse<T>& reply, const Complaint& complaint) {
    const bool isRefused = Refused(reply, complaint);
    if constexpr (std::is_same_v<T, ::UserAccount>)
        UpdateUserAccount(reply.Value);
    else if (reply.Value) {
        if constexpr (requires { reply.Value->UserAccount; })
            UpdateUserAccount(reply.Value->UserAccount);
        if constexpr (requires { reply.Value->AllianceInfo; })
            UpdateAllianceInfo(reply.Value->AllianceInfo);
    }
    if (_isBehind || reply.IsLost() || reply.IsOvertaken)
        CatchUp();
    return !isRefused;
}

/// The same for an action that grants something.
template <class T>
std::optional<std::vector<LootData>> AccountManager::FinishWithLoot(const HttpResponse<T>& reply, const Complaint& complaint) {
    if (!Finish(reply, complaint))
        return {};
    return reply.Value ? reply.Value->Loot : std::vector<LootData>();
}
