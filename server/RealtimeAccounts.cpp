/*
 * Keeps the realtime accounts in database tables and issues the signed tokens by which a session
 * is recognised. An Identity is read from a proof; HolderOf finds its account, Create makes one,
 * and Link and Unlink change which identities lead to it. TokenFor and UserOf are the two ends of
 * a session, and both rely on Signature and the secret that the constructor loads.
 */
#include "server/RealtimeAccounts.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/http/Base64.h"
#include "model/time/UnixTimeUtility.h"
#include "server/Refusal.h"
#include <map>
#include <openssl/crypto.h>
#include <openssl/hmac.h>

static constexpr int SESSION_SECONDS = 3600;
static constexpr size_t LONGEST_TOKEN = 4096, LONGEST_TEXT = 255;

static void CheckId(const std::string& id, size_t leastBytes) {
    const size_t MOST_BYTES = 128;
    // Read as unsigned, because bytes above 127, as in UTF-8, can be negative as char and would
    // then pass for control characters.
    if (std::ranges::any_of(id, [](unsigned char byte) { return byte <= ' ' || byte == 127; }))
        throw Refusal(400, "An id can't have blanks or control characters.");
    if (id.size() < leastBytes || id.size() > MOST_BYTES)
        throw Refusal(400, Format("An id must have {0} to {1} bytes.", leastBytes, MOST_BYTES));
}

RealtimeAccounts::Identity::Identity(std::string kind, const std::string& proof)
    : Kind(std::move(kind)) {
    if (Kind == "device" || Kind == "custom")
        Id = FromJson<RealtimeId>(proof).id;
    else if (Kind == "google" || Kind == "facebook" || Kind == "apple")
        Id = FromJson<RealtimeToken>(proof).token;
    else if (Kind == "gamecenter")
        Id = FromJson<RealtimeGameCenterProof>(proof).player_id;
    else
        throw Refusal(404, "There is no such way to sign in.");
    if (Id.empty())
        throw Refusal(400, "An id is required.");
    if (Id.size() > LONGEST_TOKEN)
        throw Refusal(400, "That token is too long.");
    // Device ids need at least 10 bytes and custom ones 6, with 128 at most for both. The other
    // kinds have just the limit above.
    if (Kind == "device" || Kind == "custom")
        CheckId(Id, Kind == "device" ? 10 : 6);
}

RealtimeAccounts::RealtimeAccounts(Database& data)
    : _data(data) {
    _data.Run(
        "CREATE TABLE IF NOT EXISTS realtime_user (id TEXT PRIMARY KEY, username TEXT, display_name TEXT, avatar_url TEXT)");
    _data.Run("CREATE TABLE IF NOT EXISTS realtime_identity (kind TEXT, id TEXT, user TEXT, PRIMARY KEY (kind, id))");
    // Kept, so that sessions outlive the server.
    _data.Run("CREATE TABLE IF NOT EXISTS realtime_secret (secret TEXT)");
    // A secret is made at each start but stored in an empty table only, so the first one stays. If
    // the row were lost, tokens given out before would no longer match.
    _data.Run("INSERT INTO realtime_secret SELECT ? WHERE NOT EXISTS (SELECT * FROM realtime_secret)", {NewGuid() + NewGuid()});
    _secret = _data.Run("SELECT secret FROM realtime_secret")[0][0];
}

std::string RealtimeAccounts::HolderOf(const Identity& identity) {
    auto rows = _data.Run("SELECT user FROM realtime_identity WHERE kind = ? AND id = ?", {identity.Kind, identity.Id});
    return rows.empty() ? "" : rows[0][0];
}

std::string RealtimeAccounts::Create(const Identity& identity) {
    std::string userId = NewGuid();
    // ?1 stands twice, so the username is the id until Update changes it.
    _data.Run("INSERT INTO realtime_user VALUES (?1, ?1, '', '')", {userId});
    Link(userId, identity);
    return userId;
}

RealtimeAccount RealtimeAccounts::Read(const std::string& userId) {
    // An unknown id makes at(0) throw, while Describe answers it with the id as username.
    Database::Row row = _data.Run("SELECT username, display_name, avatar_url FROM realtime_user WHERE id = ?", {userId}).at(0);
    RealtimeAccount account;
    RealtimeUser& user = account.user;
    user.id = userId;
    user.username = row[0];
    user.display_name = row[1];
    user.avatar_url = row[2];
    // Points into `account`, so the loop writes straight into its fields. One place for a kind is
    // enough, as Link keeps one; devices go to a list. A further kind in Identity needs an entry
    // here, or at() throws.
    const std::map<std::string, std::string*> places = {{"custom", &account.custom_id},
                                                        {"google", &user.google_id},
                                                        {"gamecenter", &user.gamecenter_id},
                                                        {"facebook", &user.facebook_id},
                                                        {"apple", &user.apple_id}};
    for (const Database::Row& identity : _data.Run("SELECT kind, id FROM realtime_identity WHERE user = ?", {userId}))
        (identity[0] == "device" ? account.devices.emplace_back().id : *places.at(identity[0])) = identity[1];
    return account;
}

RealtimeUser RealtimeAccounts::Describe(const std::string& userId) {
    RealtimeUser user;
    user.id = user.username = userId;
    for (const Database::Row& row :
         _data.Run("SELECT username, display_name, avatar_url FROM realtime_user WHERE id = ?", {userId})) {
        user.username = row[0];
        user.display_name = row[1];
        user.avatar_url = row[2];
    }
    return user;
}

void RealtimeAccounts::Update(const std::string& userId, const RealtimeAccountUpdate& update) {
    for (const std::string* text : {&update.username, &update.display_name, &update.avatar_url})
        if (text->size() > LONGEST_TEXT)
            throw Refusal(400, "That text is too long.");
    // An empty text keeps the old value: nullif turns '' into NULL, and coalesce falls back to the
    // column. With just a username given, the display name and avatar stay as they are.
    _data.Run(
        "UPDATE realtime_user SET username = coalesce(nullif(?, ''), username), "
        "display_name = coalesce(nullif(?, ''), display_name), avatar_url = coalesce(nullif(?, ''), avatar_url) WHERE id = ?",
        {update.username, update.display_name, update.avatar_url, userId});
}

void RealtimeAccounts::Link(const std::string& userId, const Identity& identity) {
    if (std::string holder = HolderOf(identity); !holder.empty() && holder != userId)
        throw Refusal(409, "That sign-in belongs to another account.");
    // An account has one sign-in of a kind, so the new one replaces the old. Devices may be
    // several.
    if (identity.Kind != "device")
        _data.Run("DELETE FROM realtime_identity WHERE user = ? AND kind = ?", {userId, identity.Kind});
    _data.Run("INSERT OR IGNORE INTO realtime_identity VALUES (?, ?, ?)", {identity.Kind, identity.Id, userId});
}

void RealtimeAccounts::Unlink(const std::string& userId, const Identity& identity) {
    if (HolderOf(identity) != userId)
        throw Refusal(403, "That sign-in isn't linked to this account.");
    // With a device and one other sign-in, either may go, but then the one that is left has to
    // stay.
    if (_data.Run("SELECT id FROM realtime_identity WHERE user = ?", {userId}).size() == 1)
        throw Refusal(403, "The last sign-in of an account can't be unlinked.");
    _data.Run("DELETE FROM realtime_identity WHERE kind = ? AND id = ?", {identity.Kind, identity.Id});
}

std::string RealtimeAccounts::Signature(std::string_view text) const {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha256(), _secret.data(), int(_secret.size()), reinterpret_cast<const unsigned char*>(text.data()), text.size(),
         digest, &size);
    return Base64::EncodeForUrl({reinterpret_cast<char*>(digest), size});
}

std::string RealtimeAccounts::TokenFor(const std::string& userId) {
    RealtimeClaims claims;
    claims.uid = userId;
    claims.usn = Read(userId).user.username;
    claims.exp = int64_t(UnixTimeUtility::Now()) + SESSION_SECONDS;
    // Header, dot and claims are signed in their encoded form, so UserOf can check the signature
    // before it decodes anything.
    std::string text =
        Base64::EncodeForUrl(R"({"alg":"HS256","typ":"JWT"})") + "." + Base64::EncodeForUrl(ToJson(claims, ClassNames::Left));
    return text + "." + Signature(text);
}

std::string RealtimeAccounts::UserOf(std::string_view token) const {
    // The signature follows the last dot. Without a dot, npos + 1 wraps to 0 and both parts are
    // the whole token, so substr doesn't throw.
    size_t lastDot = token.rfind('.');
    std::string_view text = token.substr(0, lastDot), signature = token.substr(lastDot + 1);
    std::string expected = Signature(text);
    // The sizes come first, because the comparison reads expected.size() bytes from both sides.
    // CRYPTO_memcmp takes equally long wherever they differ.
    if (signature.size() != expected.size() || CRYPTO_memcmp(signature.data(), expected.data(), expected.size()))
        return {};
    auto claims = FromJson<RealtimeClaims>(Base64::Decode(std::string(text.substr(text.find('.') + 1))));
    // The token has expired once the clock reaches exp, and gets the same empty answer as a wrong
    // signature.
    return UnixTimeUtility::Now() < double(claims.exp) ? claims.uid : "";
}
