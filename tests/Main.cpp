#include "engine/device/Analytics.h"
#include "engine/device/CrashService.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Notifications.h"
#include "engine/device/Preferences.h"
#include "engine/device/Publisher.h"
#include "engine/device/SignIn.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include <filesystem>
#include <fstream>
#include <mutex>
#include <unistd.h>

static std::vector<std::string> Arrived;  // from any thread, until the test's own asks for them
static std::mutex Arriving;

std::vector<std::string>& LoggedErrors() {
    static std::vector<std::string> errors;
    std::lock_guard lock(Arriving);
    std::ranges::move(std::exchange(Arrived, {}), std::back_inserter(errors));
    return errors;
}

bool TookError(std::string_view part) {
    return std::erase_if(LoggedErrors(), [&](const std::string& line) { return line.find(part) != std::string::npos; }) > 0;
}

void ForgetComplaints() {
    std::erase_if(LoggedErrors(), [](const std::string& line) { return !line.starts_with("Exception in "); });
}

static constexpr int PATIENCE = 10'000;
static bool HasGivenUp;  // once in a test is enough

/// Many tests cause an error and take it when they have seen what came of it.
static bool IsInVainSinceAnError(int steps) {
    static int before;
    const std::vector<std::string>& errors = LoggedErrors();
    before = errors.empty() ? steps : std::min(before, steps);
    if (steps - before <= (HasGivenUp ? 0 : PATIENCE))
        return false;
    if (!HasGivenUp)
        ADD_FAILURE() << "waited in vain after this error in the log: " << errors.front();
    HasGivenUp = true;
    return true;
}

/// The next test finds a phone that nobody has used.
static void ResetDevice() {
    Device::Reset();
    Input::Reset();
    Preferences::Close();
    CrashService::Reset();
    Notifications::Local = {};
    Purchases::Local = {};
    Publisher::Local = {};
    SignIn::LocalGooglePlay = SignIn::LocalFacebook = SignIn::LocalApple = {};
    Analytics::First = Analytics::Second = {};
    std::string folder = Device::DataFolder();
    std::filesystem::remove_all(folder);
    Device::SetDataFolder(folder);
}

/// Every test starts without tasks and ends without unexpected errors.
class CleanEnd : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        Tasks::CancelAll();
        for (const std::string& line : LoggedErrors())
            ADD_FAILURE() << "unexpected error in the log: " << line;
        LoggedErrors().clear();
        HasGivenUp = false;
        Clock::UseDevice();
        UnixTimeUtility::SetServerTimeOffset(0);
        Time::SetScale(1);
        ResetDevice();
    }
};

std::string TestFile(std::string_view path) {
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    std::ifstream file(program.parent_path() / "../../tests" / path, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(file)), {});
    EXPECT_FALSE(bytes.empty()) << "there is no " << path;
    return bytes;
}

/// Now and then the software renderer loses a texture that was deleted. Those that we forget stay reachable and never show here.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }

/// New pages cost more than all checks together: what was freed comes back sooner than by default, and is kept.
extern "C" const char* __asan_default_options() { return "quarantine_size_mb=16:allocator_release_to_os_interval_ms=-1"; }

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    Log::SetSink([](Log::Level level, std::string_view text) {
        if (level != Log::Level::Error)
            return;
        std::lock_guard lock(Arriving);
        Arrived.emplace_back(text);
    });
    IsInVain = IsInVainSinceAnError;
    setenv("SDL_VIDEODRIVER", "offscreen", true);  // no windows on the developer's screen
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", true);   // Ctrl-C ends it
    Device::SetDataFolder(std::filesystem::temp_directory_path() / ("tests-" + std::to_string(getpid())));
    testing::UnitTest::GetInstance()->listeners().Append(new CleanEnd);
    return RUN_ALL_TESTS();
}
