#pragma once
#include "account/AccountManager.h"
#include "model/account/UserAccount.h"
#include "services/ServiceLocator.h"

/// The account of whoever is signed in, for what is shown only then.
inline const UserAccount& PlayerAccount() { return *ServiceLocator::Get<AccountManager>()->UserAccount(); }
