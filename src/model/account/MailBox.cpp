/*
 * Lists the fields of a mail and of the mailbox, whose deleted mails stay out of JSON.
 */
#include "model/account/MailBox.h"

JSON_NAMESPACE("Common.Account")
FIELDS(MailMessage, CreationTime, Guid, SenderId, SenderName, Subject, Message, ItemsToClaim, RedeemableLootId, RedeemableValid,
       ExpirationDate, Claimed)
FIELDS(MailBox, Deleted, Inbox, GlobalMailHistory)
NOT_IN_JSON(MailBox, Deleted)
