#include "model/net/MailRequests.h"
#include "model/account/GlobalMailMessage.h"
#include "model/account/News.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(CheckNewsResponse, CurrentNews)
FIELDS(ClaimMailRequest, AccountId, MailGuid, DeleteAfterClaim, ClaimAll)
NEVER_NULL_IN_JSON(ClaimMailRequest, MailGuid)
FIELDS(ClaimMailResponse, Loot, UserAccount)
FIELDS(DeleteMailRequest, AccountId, MailGuid)
FIELDS(DeleteMailResponse, UserAccount)
FIELDS(CreateMailRequest, Message, AccountId)
FIELDS(CreateMailResponse, Success)
FIELDS(CreateGlobalMailRequest, GlobalMessage)
FIELDS(CreateGlobalMailResponse, Success)
FIELDS(CreateNewsRequest, NewsMessage)
FIELDS(CreateNewsResponse, Success)
