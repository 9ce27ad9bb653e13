#pragma once
#include "engine/socket/ByteStream.h"
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>
#include <deque>
#include <optional>
#include <string>

/// Whole text messages in both directions: a web socket, for the client and the local server. It belongs to one thread.
class MessageLine : public std::enable_shared_from_this<MessageLine> {
public:
    MessageLine(ByteStream stream, size_t mostBytes);
    ~MessageLine();

    ByteStream& Stream();
    /// As a client.
    boost::asio::awaitable<void> Begin(std::string host, std::string target);
    boost::asio::awaitable<void> Accept(const boost::beast::http::request<boost::beast::http::string_body>& upgrade);

    /// Nothing when the other side ended it properly; throws when it breaks.
    boost::asio::awaitable<std::optional<std::string>> Read();
    void Send(std::string text);
    /// Once everything is sent.
    void Close();

private:
    void StartWriting();
    boost::asio::awaitable<void> WriteAll();

    std::unique_ptr<struct BeastSocket> _socket;
    std::deque<std::string> _outgoing;
    bool _writing = false, _closing = false;
};
