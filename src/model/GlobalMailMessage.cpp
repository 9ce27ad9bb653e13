/*
 * Registers the wrapped message with its id and two dates.
 */
#include "model/GlobalMailMessage.h"

JSON_NAMESPACE("Common.GlobalMail")
FIELDS(GlobalMailMessage, Id, MailMessage, CreationDate, ExpirationDate)
