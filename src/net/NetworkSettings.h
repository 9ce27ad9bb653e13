#pragma once
#include "engine/base/Fields.h"

ENUM(URLEnvironment, Local, Development, Production, Staging)

/// Which servers the client talks to, and which content it takes.
class NetworkSettings {
public:
    static URLEnvironment Environment() { return _environment; }
    /// The label by which the content delivery finds its server.
    static const std::string& AddressablesLoadPath() { return _addressablesLoadPath; }

    static void SetDefaultEnvironment() { SetEnvironment(URLEnvironment::Production); }
    static void SetEnvironment(URLEnvironment environment);
    /// The content alone; the servers stay.
    static void SetAddressablesPath(URLEnvironment environment);

    // Where they are stands in the settings.

    /// With a closing "/".
    static std::string GameServerUrl(URLEnvironment urlEnvironment);
    /// Where the catalogue and the bundles of the present label lie.
    static std::string ContentUrl();
    /// The realtime server's host and the key that the client shows it.
    static std::string NakamaUrl();
    static std::string NakamaKey();
    static std::string NakamaScheme();
    static int NakamaPort();

private:
    static inline URLEnvironment _environment = URLEnvironment::Local;
    static inline std::string _addressablesLoadPath;
};
