#pragma once
#include "tests/server/TestServer.h"

/// The local servers as a program of their own, as ./play starts them.
class ServerProcess {
public:
    static constexpr const char* OPERATOR_KEY = "key-of-the-operator";

    ServerProcess();
    ~ServerProcess();

    /// Again with the same accounts, at the same address.
    void Start();
    /// As if the machine had lost its power.
    void Kill();
    const std::string& Url() const { return _url; }
    int Id() const { return _process; }

    void Set(const Fault& fault);
    void ShiftClock(double ahead);

private:
    void Control(const std::string& command);

    std::filesystem::path _folder = TemporaryFolder();
    std::string _url;
    int _process = 0;
};
