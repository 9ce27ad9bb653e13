/*
 * Decides whether a mail still counts, by its expiry and its loot.
 */
#include "model/MailUtility.h"
#include "model/MailBox.h"
#include "model/UnixTimeUtility.h"

bool MailUtility::IsValid(const MailMessage& mailMessage) {
    // Zero means no expiry, and a mail expiring exactly now still passes.
    if (mailMessage.ExpirationDate > 0 && mailMessage.ExpirationDate < UnixTimeUtility::Now())
        return false;
    return mailMessage.RedeemableLootId.empty() || mailMessage.RedeemableValid;
}
