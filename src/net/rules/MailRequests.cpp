#include "net/rules/MailRequests.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(ClaimMailRequest, AccountId, MailGuid, DeleteAfterClaim, ClaimAll)
NEVER_NULL_IN_JSON(ClaimMailRequest, MailGuid)
FIELDS(ClaimMailResponse, Loot, UserAccount)
FIELDS(DeleteMailRequest, AccountId, MailGuid)
FIELDS(DeleteMailResponse, UserAccount)
FIELDS(CreateMailRequest, Message, AccountId)
FIELDS(CreateMailResponse, Success)
FIELDS(CreateGlobalMailResponse, Success)
FIELDS(CreateNewsResponse, Success)
