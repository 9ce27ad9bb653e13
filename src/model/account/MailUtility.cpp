/*
 * Decides whether a mail still counts, by its expiry and its redeemable loot.
 */
#include "model/account/MailUtility.h"
#include "model/account/MailBox.h"
#include "model/time/UnixTimeUtility.h"

bool MailUtility::IsValid(const MailMessage& mailMessage) {
    // An expiry of 0 or less never runs out.
    if (mailMessage.ExpirationDate > 0 && mailMessage.ExpirationDate < UnixTimeUtility::Now())
        return false;
    // Without a loot id, RedeemableValid is ignored.
    return mailMessage.RedeemableLootId.empty() || mailMessage.RedeemableValid;
}
