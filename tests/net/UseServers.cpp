/*
 * Writes a settings file that sends game, content and realtime traffic to one local address, then
 * has NetworkSettings read it through GAME_SETTINGS.
 */
#include "tests/net/UseServers.h"
#include "engine/device/Device.h"
#include "net/NetworkSettings.h"
#include "tests/server/TestServer.h"
#include <fstream>

void UseServers(const std::string& url) {
    std::string settings = Device::DataFolder() + "/servers.xml";
    // The port is what follows the last colon, so url must end with it, without a slash.
    std::ofstream(settings) << Format(R"(<settings productionGameServer="{0}/" contentServer="{0}/content/" realtimeKey="{2}"
                                             productionRealtimeHost="127.0.0.1" realtimeScheme="{3}" realtimePort="{1}"/>)",
                                      url, url.substr(url.rfind(':') + 1), TEST_REALTIME_KEY, url.substr(0, url.find(':')));
    setenv("GAME_SETTINGS", settings.c_str(), true);
    NetworkSettings::SetDefaultEnvironment();
}
