#include "net/rules/BaseRequest.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(BaseRequest, SessionId)
