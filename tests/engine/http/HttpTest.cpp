#include "engine/http/Http.h"
#include "engine/http/Gzip.h"
#include "server/ContentFolder.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include <filesystem>
#include <fstream>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

static std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(stream), {});
}

struct HttpTest : testing::Test {
    HttpTest() {
        std::filesystem::create_directories(Folder / "content/sub");
        std::ofstream(Folder / "content/sub/a b.txt") << Text;
        std::ofstream(Folder / "secret.txt") << "secret";
        std::filesystem::create_symlink("../secret.txt", Folder / "content/link.txt");
        Server.Handle("/content/", ContentFolder(Folder / "content"));
        Server.Handle("/echo", [this](const ServerRequest& request) -> ServerReply {
            Seen = request;
            return {Status, "reply"};
        });
        Server.Handle("/moved", [](const ServerRequest&) -> ServerReply { return {302, "", {{"Location", "/echo"}}}; });
        Server.Handle("/escape",
                      [](const ServerRequest&) -> ServerReply { return {302, "", {{"Location", "file:///etc/hostname"}}}; });
        Server.Start();
    }
    ~HttpTest() {
        Tasks::CancelAll();
        Http::Shutdown();
        Http::SetExtraCertificates("");
        std::filesystem::remove_all(Folder);
    }

    HttpReply Get(HttpRequest request) {
        if (!request.Url.starts_with("http"))
            request.Url = Server.Url() + request.Url;
        return Await(Http::Send(std::move(request)));
    }

    std::string Text = std::string(300000, 'x') + "end";
    std::filesystem::path Folder = TemporaryFolder();
    std::atomic<int> Status = 200;
    ServerRequest Seen;
    LocalServer Server;  // last: it ends before what its handlers use
};

TEST_F(HttpTest, SendsTheGivenHeadersAndNoOthers) {
    HttpReply reply = Get({.Url = "/echo?q=" + Http::Escape("ü/..&"), .Headers = {{"Accept-Encoding", "gzip"}}});
    EXPECT_EQ(Seen.Method, "GET");
    EXPECT_EQ(Unescape(Seen.Query), "q=ü/..&");
    EXPECT_EQ(Seen.Headers, (HttpHeaders{{"Host", Server.Url().substr(7)}, {"Accept-Encoding", "gzip"}}));
    EXPECT_EQ(Gzip::Unpack(reply.Body), "reply");  // as received

    HttpHeaders headers{{"Content-Type", "application/json"}, {"Content-Encoding", "gzip"}, {"X-Empty", ""}};
    std::string body(2 << 20, 'b');  // long enough for libcurl to ask before it sends
    Get({.Method = "POST", .Url = "/echo", .Headers = headers, .Body = Gzip::Pack(body)});
    EXPECT_EQ(Seen.Method, "POST");
    EXPECT_EQ(Seen.Body, body);
    ASSERT_EQ(Seen.Headers.size(), 5u);
    EXPECT_TRUE(std::equal(headers.begin(), headers.end(), Seen.Headers.begin() + 1));
    EXPECT_EQ(Seen.Headers.back().first, "Content-Length");

    Get({.Method = "PUT", .Url = "/echo/../x", .Body = "put"});
    EXPECT_EQ(Seen.Method + Seen.Path + Seen.Body, "PUT/echo/../xput");
    EXPECT_TRUE(Get({.Url = "/echo", .Headers = {{"A", "b\r\nC: d"}}}).NetworkError);
}

TEST_F(HttpTest, PassesEveryStatusThrough) {
    for (int status : {200, 204, 404, 500, 601, 602}) {
        Status = status;
        HttpReply reply = Get({.Url = "/echo"});
        EXPECT_EQ(reply.Status, status);
        EXPECT_FALSE(reply.NetworkError) << reply.Error;
    }
    Status = 200;
    EXPECT_EQ(Get({.Url = "/moved"}).Body, "reply");
    EXPECT_TRUE(Get({.Url = "/escape"}).NetworkError);
    EXPECT_TRUE(Get({.Url = "file:///etc/hostname"}).NetworkError);
}

/// Which libcurl does by itself when a connection that was kept ends without a word.
TEST_F(HttpTest, OnlyWhatTheServerKnowsAgainIsRepeatedUnasked) {
    for (bool isKnownAgain : {false, true}) {
        Get({.Url = "/echo"});
        Server.TakeCalls();
        Server.Set({.What = Fault::NoReply, .Times = 1});
        HttpReply reply = Get({.Method = "POST", .Url = "/echo", .Body = "deed", .IsKnownAgain = isKnownAgain});
        EXPECT_EQ(reply.NetworkError, !isKnownAgain);
        EXPECT_EQ(Server.TakeCalls().size(), isKnownAgain ? 2u : 1u);
        Server.Set({});
    }
}

TEST_F(HttpTest, AProxyIsForOtherMachinesOnly) {
    LocalServer proxy;
    proxy.Start();
    setenv("http_proxy", proxy.Url().c_str(), true);
    EXPECT_EQ(Get({.Url = "/echo"}).Body, "reply");
    Get({.Url = "http://far.test/news"});
    unsetenv("http_proxy");
    EXPECT_EQ(proxy.TakeCalls(), std::vector<std::string>{"GET http://far.test/news"});
}

TEST_F(HttpTest, ReportsWhatWentWrong) {
    struct Case {
        Fault fault;
        HttpRequest request;
        std::string error;
    };
    std::string file = "/content/sub/a%20b.txt";
    for (auto& [fault, request, error] : std::vector<Case>{
             {{}, {.Url = file}, ""},
             {{.What = Fault::Slow, .Seconds = 10}, {.Url = file, .TimeoutSeconds = 0.03}, "timed out"},
             {{.What = Fault::Slow, .Seconds = 10}, {.Url = file, .TimeoutSeconds = 0.03, .ToFile = Folder / "new"}, "imeout"},
             {{.What = Fault::CutLine}, {.Url = file}, "transfer closed"},
             {{.What = Fault::CutLine}, {.Url = file, .ToFile = Folder / "new"}, "transfer closed"},
             {{}, {.Url = file, .MostBytes = Text.size() - 1}, "longer than"},
             {{}, {.Url = file, .ToFile = Folder / "missing/new"}, "Can't write"},
             {{}, {.Url = "http://127.0.0.1:1/"}, "connect"},
         }) {
        Server.Set(fault);
        HttpReply reply = Get(request);
        EXPECT_EQ(reply.NetworkError, !error.empty());
        EXPECT_NE(reply.Error.find(error), std::string::npos) << reply.Error;
        EXPECT_EQ(reply.Body, error.empty() ? Text : "");
        EXPECT_FALSE(std::filesystem::exists(Folder / "new") || std::filesystem::exists(Folder / "new.part"));
    }
    Server.Stop();
    EXPECT_TRUE(Get({.Url = file}).NetworkError);
    Server.Start();
    EXPECT_EQ(Get({.Url = file}).Body, Text);
}

TEST_F(HttpTest, DownloadsToAFile) {
    std::vector<std::pair<int64_t, int64_t>> progress;
    HttpRequest request{.Url = "/content/sub/a%20b.txt",
                        .ToFile = Folder / "new",
                        .OnProgress = [&](int64_t done, int64_t total) { progress.emplace_back(done, total); }};
    Server.Set({.What = Fault::Slow, .Seconds = 0.03});
    EXPECT_EQ(Get(request).Body, "");
    EXPECT_EQ(ReadFile(Folder / "new"), Text);
    EXPECT_GE(progress.size(), 2u);
    EXPECT_EQ(progress.back(), std::pair(int64_t(Text.size()), int64_t(Text.size())));

    Server.Set({.What = Fault::WrongSize});
    Get(request);
    EXPECT_EQ(ReadFile(Folder / "new"), Text.substr(0, Text.size() / 2));
    Server.Set({.What = Fault::WrongBytes});
    Get(request);
    EXPECT_EQ(ReadFile(Folder / "new").size(), Text.size());
    EXPECT_NE(ReadFile(Folder / "new"), Text);

    std::filesystem::remove(Folder / "new");
    Server.Set({.What = Fault::ErrorStatus, .Status = 503});
    HttpReply reply = Get(request);
    EXPECT_EQ(reply.Status, 503);
    EXPECT_EQ(reply.Body, "Something went wrong");
    EXPECT_FALSE(std::filesystem::exists(Folder / "new"));
}

TEST_F(HttpTest, CancelledTaskTakesItsRequestAlong) {
    Server.Set({.What = Fault::Slow, .Seconds = 10});
    bool moved = false;
    Routine routine;
    HttpRequest request{.Url = Server.Url() + "/content/sub/a%20b.txt", .ToFile = Folder / "new"};
    request.OnProgress = [&](int64_t, int64_t) {
        moved = true;
        routine.Stop();
    };
    routine = Routine(Http::Send(request));
    ASSERT_TRUE(RunUntil([&] { return moved; }));
    EXPECT_FALSE(routine.IsRunning());
    EXPECT_FALSE(std::filesystem::exists(Folder / "new.part"));
    Http::Update();
}

TEST_F(HttpTest, WhatTookTooLongDoesNotArriveLater) {
    const int door = socket(AF_INET, SOCK_STREAM, 0), narrow = 4096;
    setsockopt(door, SOL_SOCKET, SO_RCVBUF, &narrow, sizeof narrow);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(door, reinterpret_cast<sockaddr*>(&address), size), 0);
    listen(door, 1);
    getsockname(door, reinterpret_cast<sockaddr*>(&address), &size);
    const std::string url = Format("http://127.0.0.1:{0}/", int(ntohs(address.sin_port)));
    EXPECT_TRUE(Get({.Method = "POST", .Url = url, .Body = Text, .TimeoutSeconds = 0.1}).NetworkError);

    const int line = accept(door, nullptr, nullptr);
    size_t arrived = 0;
    std::array<char, 65536> bytes;
    for (ssize_t count = 0; (count = recv(line, bytes.data(), bytes.size(), 0)) > 0;)
        arrived += size_t(count);
    EXPECT_LT(arrived, Text.size());
    close(line);
    close(door);
}

TEST_F(HttpTest, TrustsOnlyKnownCertificatesForTheirHost) {
    LocalServer secure(0, true);
    secure.Handle("/", [](const ServerRequest&) -> ServerReply { return {200, "safe"}; });
    secure.Start();
    EXPECT_NE(Get({.Url = secure.Url()}).Error.find("certificate"), std::string::npos);
    std::ofstream(Folder / "trusted.pem") << secure.Certificate();
    Http::SetExtraCertificates(Folder / "trusted.pem");
    EXPECT_EQ(Get({.Url = secure.Url()}).Body, "safe");
    HttpReply otherName = Get({.Url = "https://localhost:" + std::to_string(secure.Port())});
    EXPECT_NE(otherName.Error.find("name"), std::string::npos) << otherName.Error;
}

TEST_F(HttpTest, ContentFolderKeepsToItself) {
    for (const char* path : {"../secret.txt", "%2e%2e/secret.txt", "sub/%2e%2e%2f..%2fsecret.txt", "link.txt", "/etc/hostname",
                             "sub", "", "sub/a%20b.txt%00"}) {
        HttpReply reply = Get({.Url = std::string("/content/") + path});
        EXPECT_EQ(reply.Status, 404) << path;
        EXPECT_EQ(reply.Body, "No such file") << path;
    }
}
