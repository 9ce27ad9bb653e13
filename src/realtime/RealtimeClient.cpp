#include "realtime/RealtimeClient.h"
#include "engine/base/Json.h"
#include "engine/http/Base64.h"
#include "engine/http/Http.h"

static constexpr size_t MOST_REPLY_BYTES = 1 << 20;
static constexpr size_t LONGEST_REASON = 500;  // players read it in a box

RealtimeIdentity RealtimeIdentity::OfId(std::string kind, std::string id) {
    RealtimeId proof;
    proof.id = std::move(id);
    return {std::move(kind), ToJson(proof, ClassNames::Left)};
}

RealtimeIdentity RealtimeIdentity::OfToken(std::string kind, std::string token) {
    RealtimeToken proof;
    proof.token = std::move(token);
    return {std::move(kind), ToJson(proof, ClassNames::Left)};
}

RealtimeIdentity RealtimeIdentity::OfGameCenter(const RealtimeGameCenterProof& proof) {
    return {"gamecenter", ToJson(proof, ClassNames::Left)};
}

RealtimeClient::RealtimeClient(std::string scheme, std::string host, int port, std::string serverKey)
    : _scheme(std::move(scheme))
    , _address(Format("{0}:{1}", host, port))
    , _serverKey(std::move(serverKey)) {}

static std::string Bearer(const RealtimeSession& session) { return "Bearer " + session.AuthToken; }
static const char* Word(bool value) { return value ? "true" : "false"; }

static std::string ReasonOf(const HttpReply& reply) {
    try {
        std::string reason = FromJson<RealtimeFailure>(reply.Body).message;
        if (!reason.empty() && reason.size() <= LONGEST_REASON)
            return reason;
    } catch (const JsonError&) {  // a proxy's page, for example
    }
    return Format("The server answered with status {0}.", reply.Status);
}

Task<std::string> RealtimeClient::Send(std::string method, std::string path, std::string authorization, std::string body) const {
    HttpRequest request{.Method = std::move(method),
                        .Url = _scheme + "://" + _address + "/v2/" + path,
                        .Headers = {{"Accept", "application/json"}, {"Authorization", std::move(authorization)}},
                        .Body = std::move(body),
                        .TimeoutSeconds = TimeoutMilliseconds / 1000.0,
                        .MostBytes = MOST_REPLY_BYTES};
    if (!request.Body.empty())
        request.Headers.emplace_back("Content-Type", "application/json");
    HttpReply reply = co_await Http::Send(std::move(request));
    if (reply.NetworkError)
        throw RealtimeError(reply.Error);
    if (reply.Status / 100 != 2)
        throw RealtimeError(ReasonOf(reply));
    co_return std::move(reply.Body);
}

Task<std::optional<RealtimeSession>> RealtimeClient::Authenticate(RealtimeIdentity identity, bool create) const {
    std::string path = Format("account/authenticate/{0}?create={1}{2}", identity.Kind, Word(create),
                              identity.ImportsFriends ? "&sync=true" : "");
    std::string reply = co_await Send("POST", path, "Basic " + Base64::Encode(_serverKey + ":"), identity.Proof);
    co_return RealtimeSession::Restore(FromJson<RealtimeToken>(reply).token);
}

Task<> RealtimeClient::Link(RealtimeSession session, RealtimeIdentity identity) const {
    std::string path = "account/link/" + identity.Kind + (identity.ImportsFriends ? "?sync=true" : "");
    co_await Send("POST", path, Bearer(session), identity.Proof);
}

Task<> RealtimeClient::Unlink(RealtimeSession session, RealtimeIdentity identity) const {
    co_await Send("POST", "account/unlink/" + identity.Kind, Bearer(session), identity.Proof);
}

Task<RealtimeAccount> RealtimeClient::GetAccount(RealtimeSession session) const {
    auto account = FromJson<RealtimeAccount>(co_await Send("GET", "account", Bearer(session)));
    if (account.user.id.empty())
        throw RealtimeError("The server sent an account without a user.");
    co_return account;
}

Task<> RealtimeClient::UpdateAccount(RealtimeSession session, RealtimeAccountUpdate update) const {
    co_await Send("PUT", "account", Bearer(session), ToJson(update, ClassNames::Left));
}

Task<ChannelMessageList> RealtimeClient::ListChannelMessages(RealtimeSession session, std::string channelId, int limit,
                                                             bool forward) const {
    std::string path = Format("channel/{0}?limit={1}&forward={2}", Http::Escape(channelId), limit, Word(forward));
    co_return FromJson<ChannelMessageList>(co_await Send("GET", path, Bearer(session)));
}

std::string RealtimeClient::SocketUrl(const RealtimeSession& session, bool appearOnline) const {
    return Format("{0}://{1}/ws?lang=en&status={2}&token={3}", _scheme == "http" ? "ws" : "wss", _address, Word(appearOnline),
                  Http::Escape(session.AuthToken));
}
