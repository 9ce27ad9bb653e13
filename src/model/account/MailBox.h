/*
 * Holds a player's mails: the inbox, those deleted on the client, and a history of the global
 * ones.
 */
#pragma once
#include "model/loot/LootData.h"
#include "model/time/UnixTimeUtility.h"

struct MailMessage {
    RECORD(MailMessage)
    double CreationTime = UnixTimeUtility::Now();
    std::string Guid;
    std::string SenderId;
    std::string SenderName;
    std::string Subject;
    std::string Message;
    std::vector<LootData> ItemsToClaim;
    std::string RedeemableLootId;
    // Counts only if RedeemableLootId is set; see MailUtility::IsValid.
    bool RedeemableValid = false;
    // At 0 the mail doesn't expire.
    double ExpirationDate = 0;
    bool Claimed = false;
};

struct MailBox {
    RECORD(MailBox)
    std::vector<Shared<MailMessage>> Deleted;  // by the client; never sent nor read
    std::vector<Shared<MailMessage>> Inbox;
    std::vector<std::string> GlobalMailHistory;
};
