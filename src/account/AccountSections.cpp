#include "account/AccountSections.h"
#include "engine/base/Visit.h"
#include "model/account/UserAccount.h"

void FillMissingSections(UserAccount& account) {
    for (const Field& field : AllFields(account.ClassOf()).Fields)
        if (void* section = reinterpret_cast<char*>(&account) + field.offset;
            field.type->kind == Kind::Pointer && !field.type->size(section))
            field.type->emplace(section, nullptr);
}
