#include "net/NetworkSettings.h"

void NetworkSettings::SetEnvironment(URLEnvironment environment) {
    _environment = environment;
    SetAddressablesPath(environment);
}

void NetworkSettings::SetAddressablesPath(URLEnvironment environment) {
    _addressablesLoadPath = *NamesOf(environment).NameOf(int(environment == URLEnvironment::Local ? URLEnvironment::Development : environment));
}
