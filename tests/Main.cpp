#include "tests/Test.h"

std::vector<std::string>& LoggedErrors() {
    static std::vector<std::string> errors;
    return errors;
}

bool TookError(std::string_view part) {
    return std::erase_if(LoggedErrors(), [&](const std::string& line) { return line.find(part) != std::string::npos; }) > 0;
}

/// Every test starts without tasks and ends without unexpected errors.
class CleanEnd : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        Tasks::CancelAll();
        for (const std::string& line : LoggedErrors())
            ADD_FAILURE() << "unexpected error in the log: " << line;
        LoggedErrors().clear();
        Clock::UseDevice();
        Time::SetScale(1);
    }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    Log::SetSink([](Log::Level level, std::string_view text) {
        if (level == Log::Level::Error)
            LoggedErrors().emplace_back(text);
    });
    testing::UnitTest::GetInstance()->listeners().Append(new CleanEnd);
    return RUN_ALL_TESTS();
}
