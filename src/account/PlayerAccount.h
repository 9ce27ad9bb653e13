#pragma once
#include "account/AccountManager.h"
#include "core/services/ServiceLocator.h"
#include "model/account/UserAccount.h"

/// The account of whoever is signed in, for what is shown only then.
inline const UserAccount& PlayerAccount() { return *ServiceLocator::Get<AccountManager>()->UserAccount(); }
