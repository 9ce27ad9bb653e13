/*
 * Runs the local server as a child process on a temporary folder and steers it over HTTP. The
 * constructor writes the content before the first start. The child prints its address as its first
 * line, which is read through a pipe. Address and folder outlive a kill, so a later start finds
 * the same accounts at the same port.
 */
#include "tests/server/ServerProcess.h"
#include "tests/server/ServerRecords.h"
#include <cstdio>
#include <spawn.h>
#include <sys/wait.h>

ServerProcess::ServerProcess() {
    WriteServerContent(_folder);
    Start();
}

ServerProcess::~ServerProcess() {
    // The process has to be gone before its folder is removed, or it could still write there.
    Kill();
    std::filesystem::remove_all(_folder);
}

void ServerProcess::Start() {
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "local-server";
    std::string port = _url.empty() ? "0" : _url.substr(_url.rfind(':') + 1), built = _folder, accounts = _folder / "accounts.db";
    char* arguments[] = {program.data(), port.data(), built.data(), accounts.data(), nullptr};
    // Set before the spawn, because the child gets a copy of environ.
    setenv("REALTIME_KEY", TEST_REALTIME_KEY, true);
    setenv("OPERATOR_KEY", OPERATOR_KEY, true);
    int line[2];
    if (pipe(line))
        throw std::system_error(errno, std::generic_category());
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, line[1], 1);
    posix_spawn_file_actions_addclose(&actions, line[0]);
    int error = posix_spawn(&_process, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    // While this process held the writing end too, a child that died without a word would leave
    // fgets waiting for ever instead of at the end of the file.
    close(line[1]);
    if (error)
        throw std::system_error(error, std::generic_category(), program);
    std::unique_ptr<FILE, decltype(&fclose)> output(fdopen(line[0], "r"), fclose);
    char url[64] = {};
    // Blocks until the child has printed its address, so callers can send requests as soon as
    // Start returns.
    if (!fgets(url, sizeof url, output.get()))
        throw std::runtime_error("The local server doesn't start");
    _url.assign(url, strcspn(url, "\n"));
}

void ServerProcess::Kill() {
    if (_process) {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
    }
    // Makes a second call harmless, such as the destructor's after a test has killed the server
    // itself.
    _process = 0;
}

void ServerProcess::Control(const std::string& command) {
    HttpReply reply = Await(Http::Send({.Url = _url + "/control/" + command, .Headers = {{"Operator-Key", OPERATOR_KEY}}}));
    if (reply.Status != 200)
        throw std::runtime_error(command + ": " + reply.Error + reply.Body);
}

void ServerProcess::Set(const Fault& fault) {
    // A fault for "/" is narrowed to "/api/", which leaves the calls under "/control/" out of it,
    // so that it can still be changed.
    Control(Format("fault?what={0}&path={1}&seconds={2}&status={3}&times={4}&after={5}&every={6}", int(fault.What),
                   Http::Escape(fault.Path == "/" ? "/api/" : fault.Path), fault.Seconds, fault.Status, fault.Times, fault.After,
                   fault.Every));
}

void ServerProcess::ShiftClock(double ahead) { Control(Format("clock?ahead={0}", ahead)); }
