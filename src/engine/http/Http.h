#pragma once
#include "engine/base/Task.h"
#include <functional>
#include <string>
#include <utility>
#include <vector>

struct HttpRequest {
    std::string Method = "GET";
    std::string Url;
    std::vector<std::pair<std::string, std::string>> Headers;  // in this order, and no others but Host and Content-Length
    std::string Body;
    bool IsKnownAgain = false;    // the server acts on it once, however often it comes
    double TimeoutSeconds = 30;   // for the whole reply; with ToFile, for each standstill
    size_t MostBytes = 64 << 20;  // a longer reply is an error
    std::string ToFile;           // a reply of status 200 goes there, once it is whole, instead of to Body
    std::function<void(int64_t done, int64_t total)> OnProgress;  // on the main thread; total 0 when unknown
};

struct HttpReply {
    int Status = 0;             // as the server sent it
    bool NetworkError = false;  // there was no whole reply; Error says why
    std::string Error;
    std::string Body;  // as received: never unpacked
};

/// Requests that run beside the game. Nothing completes inside the call that starts it.
namespace Http {

Task<HttpReply> Send(HttpRequest request);
/// Moves all requests on. Every frame does this.
void Update();
/// Whether any request is under way.
bool IsBusy();
/// Drops what is under way, for the soft reset and the end.
void Shutdown();

/// For one segment of a path or one value of a query, whatever it holds.
std::string Escape(std::string_view text);

/// A file of certificates to trust beside those of the system, here and in web sockets; empty for none.
void SetExtraCertificates(std::string file);
const std::string& ExtraCertificates();

}  // namespace Http
