#pragma once
#include <string>

/// The client talks to the servers at this address from now on.
void UseServers(const std::string& url);
