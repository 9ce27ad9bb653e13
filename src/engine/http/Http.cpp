/*
 * Runs HTTP requests beside the game on one shared libcurl multi handle. Send keeps an
 * HttpTransfer in its coroutine's frame and waits for its Reply. Update, a step of every frame,
 * lets libcurl move the bytes, which come back through Keep into the body or a part file. End or
 * Fail then takes the handle out of Multi and resolves Reply, and the destructor clears up what is
 * left, also after a cancel. Multi, Transfers and Certificates have no lock, so all of this has to
 * stay on one thread.
 */
#include "engine/http/Http.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <curl/curl.h>
#include <filesystem>
#include <memory>
#include <sys/socket.h>

using SteadyClock = std::chrono::steady_clock;

/// One request under way, from its start until its task goes on or is cancelled.
class HttpTransfer {
public:
    explicit HttpTransfer(HttpRequest request);
    // libcurl and Transfers hold this object's address, so it can be neither copied nor moved.
    HttpTransfer(const HttpTransfer&) = delete;
    ~HttpTransfer();

    void ReportProgress();
    void EndIfStandingStill();
    void End(CURLcode result);
    void Fail(std::string error);

    Later<HttpReply> Reply;

private:
    void Prepare();
    void PrepareHeaders();
    void Detach();
    bool Keep(const char* bytes, size_t count);
    bool CloseFile();
    std::string PartFile() const { return _request.ToFile + ".part"; }
    int Status() const;

    HttpRequest _request;
    HttpReply _reply;
    CURL* _curl;
    // libcurl doesn't copy this list, so it's freed only after the handle is gone.
    curl_slist* _headers = nullptr;
    FILE* _file = nullptr;
    // _attached is true while the handle is in Multi. _headersEnded is true once the last header
    // line seen was the blank one.
    bool _attached = false, _headersEnded = false;
    int64_t _received = 0, _reported = 0;
    // Starts at construction, so for a download the time to connect counts as standstill, too.
    SteadyClock::time_point _moved = SteadyClock::now();
    char _curlError[CURL_ERROR_SIZE] = {};
};

// Runs during static initialisation, so Update is part of the frame without anybody calling for
// it.
static const bool registered = (Frame::AddStep(Frame::Stage::Input, Http::Update), true);
// Made by the first transfer. Shutdown sets it back to null, and a later transfer makes a new one.
static CURLM* Multi;
static std::vector<HttpTransfer*> Transfers;
static std::string Certificates;

HttpTransfer::HttpTransfer(HttpRequest request)
    : _request(std::move(request))
    , _curl(curl_easy_init()) {
    if (!Multi) {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        Multi = curl_multi_init();
    }
    Transfers.push_back(this);
    // A line break would let a value smuggle in further headers. The failed transfer never enters
    // Multi, but its Reply is resolved, so Send gets an ordinary network error.
    for (auto& [name, value] : _request.Headers)
        if ((name + value).find_first_of("\r\n") != std::string::npos) {
            Fail("A header holds a line break");
            return;
        }
    Prepare();
    curl_multi_add_handle(Multi, _curl);
    _attached = true;
}

HttpTransfer::~HttpTransfer() {
    // The order counts: the handle has to leave Multi before it's cleaned up. A part file still
    // open here belongs to a cancelled request. Its status is still 0, so CloseFile removes it.
    Detach();
    CloseFile();
    curl_easy_cleanup(_curl);
    curl_slist_free_all(_headers);
    std::erase(Transfers, this);
}

void HttpTransfer::Detach() {
    // The exchange makes a second call do nothing, as when the destructor follows End.
    if (std::exchange(_attached, false))
        curl_multi_remove_handle(Multi, _curl);
}

static bool IsOnThisMachine(const std::string& url) {
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    char* text = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) || curl_url_get(parts.get(), CURLUPART_HOST, &text, 0))
        return false;
    std::string host = text;
    curl_free(text);
    return host == "127.0.0.1" || host == "localhost" || host == "[::1]";
}

/// What a connection hasn't delivered when it ends, also with the game, is dropped. Otherwise the system would go on trying.
static int EndAtOnce(void*, curl_socket_t socket, curlsocktype) {
    // Lingering for zero seconds makes closing the socket discard unsent data and reset the
    // connection.
    const linger none{.l_onoff = 1, .l_linger = 0};
    setsockopt(socket, SOL_SOCKET, SO_LINGER, &none, sizeof none);
    return CURL_SOCKOPT_OK;
}

void HttpTransfer::Prepare() {
    // Update gets from a finished handle back to its transfer with this pointer.
    curl_easy_setopt(_curl, CURLOPT_PRIVATE, this);
    curl_easy_setopt(_curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(_curl, CURLOPT_ERRORBUFFER, _curlError);
    curl_easy_setopt(_curl, CURLOPT_URL, _request.Url.c_str());
    if (IsOnThisMachine(_request.Url))
        curl_easy_setopt(_curl, CURLOPT_PROXY, "");   // the system's proxy would look for it on its own machine
    curl_easy_setopt(_curl, CURLOPT_PATH_AS_IS, 1L);  // ".." may be what a player searched for
    curl_easy_setopt(_curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(_curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(_curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(_curl, CURLOPT_MAXREDIRS, 10L);
    // A request that began with https can't be redirected to plain http.
    curl_easy_setopt(_curl, CURLOPT_REDIR_PROTOCOLS_STR, _request.Url.starts_with("http:") ? "http,https" : "https");
    if (Certificates.empty())
        curl_easy_setopt(_curl, CURLOPT_CAPATH, nullptr);  // only then libcurl keeps what it read: 20 ms for each connection
    else
        curl_easy_setopt(_curl, CURLOPT_CAINFO, Certificates.c_str());  // those of the system still come from their folder
    // A limit on the whole time would cut off a long download, so one that goes to a file is
    // watched by EndIfStandingStill instead. The default of 30 seconds becomes 30000 here.
    if (_request.ToFile.empty())
        curl_easy_setopt(_curl, CURLOPT_TIMEOUT_MS, long(_request.TimeoutSeconds * 1000));
    curl_easy_setopt(_curl, CURLOPT_SOCKOPTFUNCTION, EndAtOnce);
    curl_easy_setopt(_curl, CURLOPT_BUFFERSIZE, 256L << 10);
    curl_easy_setopt(_curl, CURLOPT_WRITEDATA, this);
    // Taking fewer bytes than offered makes libcurl end the transfer with a write error. End then
    // prefers the reason that Keep left in _reply.Error.
    curl_easy_setopt(
        _curl, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, void* self) -> size_t {
            return static_cast<HttpTransfer*>(self)->Keep(bytes, count) ? count : 0;
        });
    curl_easy_setopt(_curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(
        _curl, CURLOPT_HEADERFUNCTION, +[](char* line, size_t, size_t count, void* self) -> size_t {
            // Every header line comes through here. The status line of a further head, as after a
            // redirect, sets it to false again until that head's own blank line.
            static_cast<HttpTransfer*>(self)->_headersEnded = *line == '\r' || *line == '\n';
            return count;
        });
    if (_request.Method == "POST" || !_request.Body.empty()) {
        // With the size given, a body may hold zero bytes. libcurl doesn't copy the body, so
        // _request.Body has to stay unchanged until the transfer is over.
        curl_easy_setopt(_curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(_request.Body.size()));
        curl_easy_setopt(_curl, CURLOPT_POSTFIELDS, _request.Body.c_str());
        if (!_request.IsKnownAgain)  // libcurl repeats what a kept connection swallowed
            curl_easy_setopt(_curl, CURLOPT_FRESH_CONNECT, 1L);
    }
    // This changes only the verb: a PUT with a body is still sent by way of the POST options
    // above.
    if (_request.Method != "GET" && _request.Method != "POST")
        curl_easy_setopt(_curl, CURLOPT_CUSTOMREQUEST, _request.Method.c_str());
    PrepareHeaders();
}

void HttpTransfer::PrepareHeaders() {
    // libcurl takes "Name:" as an order to leave the header out, and "Name;" as a header with an
    // empty value. So {"X-Tag", ""} goes in as "X-Tag;" and is sent as "X-Tag:".
    for (auto& [name, value] : _request.Headers)
        _headers = curl_slist_append(_headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
    for (const char* itsOwn : {"Accept:", "Content-Type:", "Expect:"})  // without a value: not to be added by libcurl
        _headers = curl_slist_append(_headers, itsOwn);
    curl_easy_setopt(_curl, CURLOPT_HTTPHEADER, _headers);
}

int HttpTransfer::Status() const {
    long status = 0;
    curl_easy_getinfo(_curl, CURLINFO_RESPONSE_CODE, &status);
    return int(status);
}

/// False ends the transfer.
bool HttpTransfer::Keep(const char* bytes, size_t count) {
    _moved = SteadyClock::now();
    _received += int64_t(count);
    // A reply of exactly MostBytes still passes; one byte more ends it.
    if (size_t(_received) > _request.MostBytes) {
        _reply.Error = "The reply is longer than " + std::to_string(_request.MostBytes) + " bytes";
        return false;
    }
    // Only a 200 goes to the file. The page that comes with a 404 lands in Body, also for a
    // download.
    if (_request.ToFile.empty() || Status() != 200) {
        _reply.Body.append(bytes, count);
        return true;
    }
    if (!_file)
        _file = std::fopen(PartFile().c_str(), "wb");
    if (_file && std::fwrite(bytes, 1, count, _file) == count)
        return true;
    _reply.Error = "Can't write " + PartFile();
    return false;
}

/// Leaves no unfinished file behind.
bool HttpTransfer::CloseFile() {
    if (!_file)
        return false;
    // Closing writes out what is still buffered, so a full disk may show only here.
    bool written = std::fclose(std::exchange(_file, nullptr)) == 0;
    std::error_code error;
    // End sets the status and Fail sets NetworkError before they come here. A 200 that broke off
    // halfway is therefore removed, not renamed.
    if (written && _reply.Status == 200 && !_reply.NetworkError)
        std::filesystem::rename(PartFile(), _request.ToFile, error);
    else
        std::filesystem::remove(PartFile(), error);
    return written && !error;
}

void HttpTransfer::ReportProgress() {
    if (!_request.OnProgress || _received == _reported)
        return;
    _reported = _received;
    curl_off_t total = 0;
    curl_easy_getinfo(_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
    // Cancelling destroys this transfer along with _request, so the function runs from a copy, and
    // no member is touched after it.
    auto report = _request.OnProgress;  // it may cancel this request
    try {
        // libcurl gives -1 for an unknown length, which is reported as 0.
        report(_received, std::max<int64_t>(total, 0));
    } catch (const std::exception&) {
        Log::Error("Exception in download progress: " + Log::CurrentException());
    }
}

void HttpTransfer::EndIfStandingStill() {
    // A transfer that has ended may stay in Transfers until its task goes on. Checking _attached
    // keeps it from ending twice.
    if (_attached && !_request.ToFile.empty() &&
        SteadyClock::now() - _moved > std::chrono::duration<double>(_request.TimeoutSeconds))
        End(CURLE_OPERATION_TIMEDOUT);
}

void HttpTransfer::End(CURLcode result) {
    _reply.Status = Status();
    if (result != CURLE_OK) {
        // The most exact reason wins: Keep's own, then libcurl's text for this transfer, then the
        // general one for the code.
        std::string text = !_reply.Error.empty() ? _reply.Error : _curlError[0] ? _curlError : curl_easy_strerror(result);
        return Fail(std::move(text));
    }
    if (!_headersEnded)  // for libcurl a reply without a body
        return Fail("The connection broke in the middle of the reply");
    if (!_request.ToFile.empty() && _reply.Status == 200) {
        // Keep opens the file even for zero bytes. If that fails, _file stays null, and CloseFile
        // returns false.
        if (!_file)  // an empty reply is a file, too
            Keep("", 0);
        if (!CloseFile())
            return Fail("Can't write " + _request.ToFile);
    }
    Detach();
    Reply.Resolve(std::move(_reply));
}

void HttpTransfer::Fail(std::string error) {
    Detach();
    _reply.NetworkError = true;
    _reply.Error = std::move(error);
    // Half a body isn't handed on, but a status that End has already stored stays in the reply.
    _reply.Body.clear();
    CloseFile();
    Reply.Resolve(std::move(_reply));
}

namespace Http {

Task<HttpReply> Send(HttpRequest request) {
    // The transfer lives in the coroutine's frame, so destroying an unfinished task also ends its
    // request.
    HttpTransfer transfer(std::move(request));
    co_return co_await transfer.Reply;
}

void Update() {
    if (Transfers.empty())
        return;
    int count = 0;
    curl_multi_perform(Multi, &count);
    // Backwards and with a second check: if the listener at index 4 cancels three of five, indices
    // 3 and 2 are skipped and 1 comes next.
    for (size_t i = Transfers.size(); i-- > 0;)
        if (i < Transfers.size())  // a listener may cancel several
            Transfers[i]->ReportProgress();
    while (const CURLMsg* message = curl_multi_info_read(Multi, &count)) {
        HttpTransfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        // The result is passed by value, because message is no longer valid once End has removed
        // the handle.
        transfer->End(message->data.result);
    }
    // Comes after the finished ones, so a download that completes in this frame isn't timed out.
    for (HttpTransfer* transfer : Transfers)
        transfer->EndIfStandingStill();
}

bool IsBusy() { return !Transfers.empty(); }

void Shutdown() {
    // Each transfer has left Multi before it's cleaned up, and their destructors then find nothing
    // to detach.
    for (HttpTransfer* transfer : Transfers)
        if (!transfer->Reply.IsDone())
            transfer->Fail("The game has dropped its requests");
    curl_multi_cleanup(std::exchange(Multi, nullptr));
}

std::string Escape(std::string_view text) {
    if (text.empty())
        return {};  // libcurl would measure it
    // "a b/c" becomes "a%20b%2Fc". The text is libcurl's, so curl_free has to release it.
    std::unique_ptr<char, decltype(&curl_free)> escaped(curl_easy_escape(nullptr, text.data(), int(text.size())), curl_free);
    return escaped.get();
}

// Prepare reads this, so it counts for requests started afterwards.
void SetExtraCertificates(std::string file) { Certificates = std::move(file); }
const std::string& ExtraCertificates() { return Certificates; }

}  // namespace Http
