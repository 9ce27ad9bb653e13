#pragma once
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/base/Task.h"
#include "model/net/Endpoint.h"
#include "net/HttpResponse.h"

/// An answer whose type only the caller knows: `Value` points at an HttpResponse<T>::Value.
struct AnyResponse : HttpResponse<> {
    std::shared_ptr<void> Value;
};

/// A question on its way to the game server. Sent again, it is the same, whoever plays by then.
struct ServerCall {
    EndpointTraits Endpoint;
    std::string Path;
    std::string Body;                                      // none: a GET
    std::shared_ptr<void> (*Read)(std::string_view text);  // throws when the text is no such answer
    std::string Id = {};                                   // of a POST: the server acts on it once, however often it is sent
    int Era = 0;                                           // of a POST: the server does nothing of a past one; 0 is of none

    ServerCall&& With(bool allowRetry) && {
        Endpoint.OnFailure = allowRetry ? Retry::Offered : Retry::OnlyIfAsked;
        return std::move(*this);
    }
    /// Goes to the servers of the present environment. An answer that can't be read counts as lost: what was asked for may be
    /// done, and if it is sent again, the server says so once more.
    static Task<AnyResponse> MakeRequestAsync(ServerCall call);
};

/// Each argument stays one segment of the path, or one value of its query.
std::string FillPath(std::string_view path, std::initializer_list<FormatValue> arguments);

template <class Response> std::shared_ptr<void> ReadResponse(std::string_view text) {
    using Value = decltype(HttpResponse<Response>::Value);
    return std::make_shared<Value>(FromJson<Value>(text));
}

template <class Response>
ServerCall CallOf(const Endpoint<void, Response>& endpoint, std::initializer_list<FormatValue> arguments) {
    return {endpoint, FillPath(endpoint.Path, arguments), {}, ReadResponse<Response>};
}
template <class Request, class Response> ServerCall CallOf(const Endpoint<Request, Response>& endpoint, const Request& request) {
    return {endpoint, endpoint.Path, ToJson(request), ReadResponse<Response>, NewGuid()};
}
