#include "net/ServerCall.h"
#include "engine/base/Sign.h"
#include "engine/http/Gzip.h"
#include "engine/http/Http.h"
#include "net/NetworkSettings.h"
#include "ui/boxes/MessageBoxPanel.h"

static std::string Unpacked(std::string body) {
    try {
        return Gzip::Unpack(body);
    } catch (const std::runtime_error&) {  // it may as well come as it is
        return body;
    }
}

/// Players read the message, and a whole web page would only stop the game.
static void Shorten(std::string& text) {
    const size_t LONGEST = 1000;
    if (text.size() <= LONGEST)
        return;
    size_t end = LONGEST;
    while (end > 0 && Sign::Continues(text[end]))
        end--;
    text.resize(end);
}

static ErrorDetails ReadErrorDetails(std::string text) {
    std::shared_ptr<ErrorDetails> details;
    try {
        details = FromJson<std::shared_ptr<ErrorDetails>>(text);
    } catch (const JsonError&) {}
    if (!details) {
        details = std::make_shared<ErrorDetails>();
        details->Message = std::move(text);
    }
    Shorten(details->Message);
    return std::move(*details);
}

/// Whoever has a session id can play as its owner.
static std::string ForLog(std::string url) {
    const std::string_view SESSION = "sessionId=";
    if (size_t at = url.find(SESSION); at != std::string::npos) {
        at += SESSION.size();
        url.replace(at, url.find('&', at) - at, "***");
    }
    return url;
}

Task<AnyResponse> ServerCall::MakeRequestAsync(ServerCall call) {
    HttpRequest request;
    request.Url = NetworkSettings::GameServerUrl(NetworkSettings::Environment()) + call.Path;
    request.TimeoutSeconds = call.Endpoint.TimeoutSeconds;
    if (!call.Body.empty()) {
        request.Method = "POST";
        request.Body = Gzip::Pack(call.Body, Format("{0} {1}", call.Id, call.Era));
        request.IsKnownAgain = true;
        request.Headers = {{"Content-Type", "application/json"}, {"Content-Encoding", "gzip"}};
    }
    request.Headers.emplace_back("Accept-Encoding", "gzip");
    std::string url = ForLog(request.Url);
    HttpReply reply = co_await Http::Send(std::move(request));

    AnyResponse response;
    response.ResponseCode = reply.Status;
    response.IsNetworkError = reply.NetworkError;
    if (reply.NetworkError) {
        response.ErrorDetails.Message = reply.Error;
        Log::Error("Network Error ({0}): {1}", reply.Status, reply.Error);
        co_return response;
    }
    std::string text = Unpacked(std::move(reply.Body));
    if (!response.IsSuccessful()) {
        response.ErrorDetails = ReadErrorDetails(std::move(text));
        if (reply.Status >= 400)
            Log::Error("HTTP Error ({0}): {1} : {2}", reply.Status, response.ErrorDetails.Message, url);
        co_return response;
    }
    try {
        response.Value = call.Read(text);
    } catch (const std::exception& error) {
        Log::Error("failed to create response object {0} ::: {1}", call.Endpoint.Path, error.what());
        MessageBoxPanel::ShowMessageBox("Critical Error", CONNECTION_LOST);
        response.ResponseCode = 0;
        response.IsNetworkError = true;
        response.ErrorDetails.Message = CONNECTION_LOST;
    }
    co_return response;
}

std::string FillPath(std::string_view path, std::initializer_list<FormatValue> arguments) {
    std::vector<std::string> texts;
    for (const FormatValue& argument : arguments)
        texts.push_back(Http::Escape(argument.ToText({})));
    std::string filled;
    for (size_t i = 0; i < path.size(); i++)
        if (path[i] == '{') {
            filled += texts.at(size_t(path[i + 1] - '0'));
            i += 2;
        } else
            filled += path[i];
    return filled;
}
