#include "model/net/BaseRequest.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(BaseRequest, SessionId)

std::string* AccountIdOf(BaseRequest& request) {
    for (const Field& field : AllFields(request.ClassOf()).Fields)
        if (field.Name() == "AccountID" || field.Name() == "AccountId")
            return reinterpret_cast<std::string*>(reinterpret_cast<char*>(&request) + field.offset);
    return nullptr;
}
