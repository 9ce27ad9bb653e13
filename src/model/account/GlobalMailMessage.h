#pragma once
#include "model/account/MailBox.h"

/// A mail for every player.
struct GlobalMailMessage {
    RECORD(GlobalMailMessage)
    std::string Id;
    Shared<::MailMessage> MailMessage;
    double CreationDate = 0;
    double ExpirationDate = 0;
};
