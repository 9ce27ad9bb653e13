#include "model/net/ErrorDetails.h"

JSON_NAMESPACE("Common.Network")
FIELDS(ErrorDetails, StatusCode, Message, Exception)
