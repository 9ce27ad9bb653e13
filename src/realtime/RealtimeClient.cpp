/*
 * Turns calls into HTTP requests under /v2/ and their JSON replies into structs. Authenticate
 * comes first and shows the server key; the later calls take a session and go through Ask, which
 * sends its token and, after a 401, may repeat the call with a renewed one. BodyOf sorts failures
 * into two kinds: RealtimeError for a refusal, whose text ForPlayer passes on, and a plain
 * runtime_error for a connection that failed, which ForPlayer replaces with CONNECTION_LOST.
 */
#include "realtime/RealtimeClient.h"
#include "engine/base/Json.h"
#include "engine/http/Base64.h"
#include "engine/http/Http.h"
#include "net/HttpResponse.h"

static constexpr size_t MOST_REPLY_BYTES = 1 << 20;
static constexpr size_t LONGEST_REASON = 500;  // players read it in a box
static constexpr double SHORTEST_SESSION_SECONDS = 60;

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
    // Reached with an empty reason, one of more than 500 bytes, or a body that isn't the expected
    // JSON. Status 404 then reads "The server answered with status 404."
    return Format("The server answered with status {0}.", reply.Status);
}

std::string ForPlayer(const std::exception& error) {
    // The cast looks at the real type behind the reference, so a RealtimeError caught as
    // std::exception still keeps its text.
    return dynamic_cast<const RealtimeError*>(&error) ? error.what() : CONNECTION_LOST;
}

static std::string BodyOf(HttpReply reply) {
    // Comes before the check for a refusal: a gateway's status doesn't tell what the server itself
    // thinks, so it counts as a lost connection.
    if (reply.NetworkError || IsFromGateway(reply.Status))
        throw std::runtime_error(reply.NetworkError ? reply.Error : ReasonOf(reply));
    // Whole-number division: 200 to 299 give 2 and pass, while 304 gives 3 and is thrown as a
    // refusal.
    if (reply.Status / 100 != 2)
        throw RealtimeError(ReasonOf(reply));
    return std::move(reply.Body);
}

Task<HttpReply> RealtimeClient::Send(std::string method, std::string path, std::string authorization, std::string body) const {
    HttpRequest request{.Method = std::move(method),
                        .Url = _scheme + "://" + _address + "/v2/" + path,
                        .Headers = {{"Accept", "application/json"}, {"Authorization", std::move(authorization)}},
                        .Body = std::move(body),
                        .TimeoutSeconds = TimeoutMilliseconds / 1000.0,
                        .MostBytes = MOST_REPLY_BYTES};
    if (!request.Body.empty())
        request.Headers.emplace_back("Content-Type", "application/json");
    co_return co_await Http::Send(std::move(request));
}

// The arguments are taken by value because the coroutine outlives the call that started it;
// references could point to objects that are gone after a co_await.
Task<std::string> RealtimeClient::Ask(RealtimeSession session, std::string method, std::string path, std::string body) const {
    // Path, body and session are copied, not moved, since the renewal and the repeat below need
    // them again.
    HttpReply reply = co_await Send(method, path, Bearer(session), body);
    // Without a renewed session the first 401 stays in `reply`, and a repeat that is refused is
    // not renewed again; either way BodyOf throws.
    if (reply.Status == 401 && Renew)
        if (std::optional<RealtimeSession> renewed = co_await Renew(session))
            reply = co_await Send(method, path, Bearer(*renewed), body);
    co_return BodyOf(std::move(reply));
}

Task<std::optional<RealtimeSession>> RealtimeClient::Authenticate(RealtimeIdentity identity, bool create) const {
    // For "device", with `create` and friends to import, this gives
    // account/authenticate/device?create=true&sync=true.
    std::string path = Format("account/authenticate/{0}?create={1}{2}", identity.Kind, Word(create),
                              identity.ImportsFriends ? "&sync=true" : "");
    // Basic authorization with the server key as the user's name and an empty password, hence the
    // colon at the end. It bypasses Ask, as there is no session yet that could be sent or renewed.
    std::string reply = BodyOf(co_await Send("POST", path, "Basic " + Base64::Encode(_serverKey + ":"), identity.Proof));
    std::optional<RealtimeSession> session = RealtimeSession::Restore(FromJson<RealtimeToken>(reply).token);
    // If the token ends at 1000 and the device's clock says 5000, the session ends at 5060; if the
    // clock says 500, it stays at 1000.
    if (session)  // the token says its end by the server's clock, and the device's may be far ahead
        session->ExpireTime = std::max(session->ExpireTime, Clock::Now() + SHORTEST_SESSION_SECONDS);
    co_return session;
}

Task<> RealtimeClient::Link(RealtimeSession session, RealtimeIdentity identity) const {
    // Here `sync` is the only parameter and takes the "?", where Authenticate puts it after
    // `create` with "&".
    std::string path = "account/link/" + identity.Kind + (identity.ImportsFriends ? "?sync=true" : "");
    co_await Ask(session, "POST", path, identity.Proof);
}

Task<> RealtimeClient::Unlink(RealtimeSession session, RealtimeIdentity identity) const {
    co_await Ask(session, "POST", "account/unlink/" + identity.Kind, identity.Proof);
}

Task<RealtimeAccount> RealtimeClient::GetAccount(RealtimeSession session) const {
    auto account = FromJson<RealtimeAccount>(co_await Ask(session, "GET", "account"));
    // Whoever gets an account from here can count on its user having an id.
    if (account.user.id.empty())
        throw RealtimeError("The server sent an account without a user.");
    co_return account;
}

Task<> RealtimeClient::UpdateAccount(RealtimeSession session, RealtimeAccountUpdate update) const {
    co_await Ask(session, "PUT", "account", ToJson(update, ClassNames::Left));
}

Task<ChannelMessageList> RealtimeClient::ListChannelMessages(RealtimeSession session, std::string channelId, int limit,
                                                             bool forward) const {
    std::string path = Format("channel/{0}?limit={1}&forward={2}", Http::Escape(channelId), limit, Word(forward));
    co_return FromJson<ChannelMessageList>(co_await Ask(session, "GET", path));
}

// Begins with "&", so it must follow another parameter; both callers put the limit first.
static std::string AndCursor(const std::string& cursor) { return cursor.empty() ? "" : "&cursor=" + Http::Escape(cursor); }

Task<RealtimeUserGroupList> RealtimeClient::ListUserGroups(RealtimeSession session, std::optional<int> state, int limit,
                                                           std::string cursor) const {
    // A state of 0 is sent like any other, and only an absent one is left out. A limit of 20 and
    // state 2 without a cursor end in group?limit=20&state=2.
    std::string path = Format("user/{0}/group?limit={1}{2}{3}", Http::Escape(session.UserId), limit,
                              state ? Format("&state={0}", *state) : "", AndCursor(cursor));
    co_return FromJson<RealtimeUserGroupList>(co_await Ask(session, "GET", path));
}

Task<RealtimeGroupUserList> RealtimeClient::ListGroupUsers(RealtimeSession session, std::string groupId, int limit) const {
    std::string path = Format("group/{0}/user?limit={1}", Http::Escape(groupId), limit);
    co_return FromJson<RealtimeGroupUserList>(co_await Ask(session, "GET", path));
}

Task<RealtimeGroupList> RealtimeClient::ListGroups(RealtimeSession session, std::string name, int limit,
                                                   std::string cursor) const {
    std::string path =
        Format("group?limit={0}{1}{2}", limit, name.empty() ? "" : "&name=" + Http::Escape(name), AndCursor(cursor));
    co_return FromJson<RealtimeGroupList>(co_await Ask(session, "GET", path));
}

Task<> RealtimeClient::UpdateGroup(RealtimeSession session, std::string groupId, RealtimeGroupUpdate update) const {
    co_await Ask(session, "PUT", "group/" + Http::Escape(groupId), ToJson(update, ClassNames::Left));
}

std::string RealtimeClient::SocketUrl(const RealtimeSession& session, bool appearOnline) const {
    // Only the exact scheme "http" leads to "ws"; any other gets "wss".
    return Format("{0}://{1}/ws?lang=en&status={2}&token={3}", _scheme == "http" ? "ws" : "wss", _address, Word(appearOnline),
                  Http::Escape(session.AuthToken));
}
