/*
 * Lists the fields of a mail to everyone, with its dates.
 */
#include "model/account/GlobalMailMessage.h"

JSON_NAMESPACE("Common.GlobalMail")
FIELDS(GlobalMailMessage, Id, MailMessage, CreationDate, ExpirationDate)
