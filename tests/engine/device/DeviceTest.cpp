/*
 * Checks links, the guest's id, pausing and quitting, and the preferences kept in a file. Several
 * tests go to the data folder itself to read permissions or break files, then ask again through
 * the same functions. Errors that the code reports on the way are fetched with TookError.
 */
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "tests/Test.h"
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

TEST(Device, OpensOnlyLinksToTheWebMailAndStores) {
    std::vector<std::string> opened;
    // Takes the place of the real opener, so nothing is opened and each address let through is
    // written down.
    Device::SetLinkOpener([&](const std::string& address) {
        opened.push_back(address);
        return true;
    });
    for (const char* address : {"https://example.org/a?b=c&d", "HTTP://example.org", "mailto:help@example.org?subject=It%20broke",
                                "market://details?id=org.example.game", "itms-apps://itunes.apple.com/app/id1"})
        EXPECT_TRUE(Device::OpenLink(address)) << address;
    // Refused are other schemes, plain paths and options, a scheme with nothing behind it, and
    // addresses with a space or line break. None may reach the opener, so the count stays at the
    // five above.
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "/usr/bin/xterm", "--version", "",
                                "https:", "https://a b", "http://a\n-x"})
        EXPECT_FALSE(Device::OpenLink(address)) << address;
    EXPECT_EQ(opened.size(), 5u);
}

TEST(Device, StaysTheSameGuest) {
    std::string id = Device::UniqueId();
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(Device::UniqueId(), id);
    struct stat file;
    ASSERT_EQ(stat((Device::DataFolder() + "/device-id").c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);
    EXPECT_NE(Device::NewGuid(), Device::NewGuid());
    std::ofstream(Device::DataFolder() + "/device-id") << std::string(36, '\0');  // as a lost battery may leave it
    EXPECT_EQ(Device::UniqueId().find('\0'), std::string::npos);
}

TEST(Device, PausesAndQuitsOnce) {
    int paused = 0, resumed = 0, quit = 0;
    Device::OnPause.AddListener([&] { paused++; });
    Device::OnResume.AddListener([&] { resumed++; });
    Device::OnQuit.AddListener([&] { quit++; });
    // The app starts unpaused, so the first false changes nothing, nor does the second true: one
    // pause and one resume are left.
    for (bool pause : {false, true, true, false})
        Device::SetPaused(pause);
    Device::Quit();
    Device::Quit();
    EXPECT_EQ(std::tuple(paused, resumed, quit), std::tuple(1, 1, 1));
}

TEST(Preferences, RemembersAcrossStarts) {
    EXPECT_EQ(Preferences::GetInt("gone"), 0);
    EXPECT_EQ(Preferences::GetString("gone"), "");
    EXPECT_FALSE(Preferences::Has("gone"));
    // The length is given because the text holds a zero byte, where a plain C string would end: 4
    // bytes, the zero, a space and 2 bytes for é make 8.
    std::string text("nul \0 é", 8);
    Preferences::SetInt("number", -5);
    Preferences::SetString("text", text);
    Preferences::SetString("empty", "");
    Preferences::SetInt("deleted", 1);
    Preferences::Delete("deleted");
    // Makes the questions below read from the file and not from memory.
    Preferences::Close();

    EXPECT_EQ(Preferences::GetInt("number"), -5);
    EXPECT_EQ(Preferences::GetString("text"), text);
    EXPECT_TRUE(Preferences::Has("empty"));
    EXPECT_FALSE(Preferences::Has("deleted"));
    // A value of the other kind isn't converted: the caller gets the default, here 7, or an empty
    // text.
    EXPECT_EQ(Preferences::GetInt("text", 7), 7);
    EXPECT_EQ(Preferences::GetString("number"), "");
    for (auto& entry : std::filesystem::directory_iterator(Device::DataFolder()))
        EXPECT_EQ(entry.status().permissions(), std::filesystem::perms(0600)) << entry.path();
}

TEST(Preferences, BeginsAnewWhenTheFileIsBroken) {
    std::string path = Device::DataFolder() + "/preferences.db";
    for (bool cut : {false, true}) {
        // 300 values of 100 letters are at least 30,000 bytes, so cutting the file to 10,000
        // surely loses some.
        for (int i = 0; i < 300; i++)
            Preferences::SetString("key" + std::to_string(i), std::string(100, 'x'));
        Preferences::Close();
        if (cut)
            std::filesystem::resize_file(path, 10000);
        else
            std::ofstream(path) << "this is no database, and long enough to be taken for none at all";
        EXPECT_FALSE(Preferences::Has("key299"));
        EXPECT_TRUE(TookError("broken"));
        // The broken file is put aside under another name and a new one begun. In the second round
        // a file of that name already exists.
        EXPECT_TRUE(std::filesystem::exists(path + ".broken"));
        Preferences::SetInt("new", 1);
        EXPECT_EQ(Preferences::GetInt("new"), 1);
    }
}

TEST(Preferences, GoOnWithoutAFile) {
    std::string before = Device::DataFolder();
    // Nobody can make a folder in /proc, so the values live in memory only and are gone once the
    // folder changes.
    Device::SetDataFolder("/proc/nowhere");
    Preferences::SetInt("number", 3);
    EXPECT_EQ(Preferences::GetInt("number"), 3);
    EXPECT_TRUE(TookError("/proc/nowhere"));
    Device::SetDataFolder(before);
    EXPECT_FALSE(Preferences::Has("number"));  // another folder, another client
}
