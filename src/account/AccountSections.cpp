/*
 * Repairs an account so that other code can rely on its shape. One function walks the fields and
 * fills empty pointers; the other brings expedition levels into the range that the records know.
 */
#include "account/AccountSections.h"
#include "engine/base/Visit.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserAccount.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataManager.h"
#include "model/modes/ExpeditionGlobalsData.h"

void FillMissingSections(UserAccount& account) {
    // The fields come from the class's own description, so a section added there is covered
    // without a change here. Only pointers that hold nothing are touched.
    for (const Field& field : AllFields(account.ClassOf()).Fields)
        if (void* section = reinterpret_cast<char*>(&account) + field.offset;
            field.type->kind == Kind::Pointer && !field.type->size(section))
            field.type->emplace(section, nullptr);
}

void BoundExpeditionLevels(UserAccount& account) {
    if (!account.ExpeditionInfo || account.ExpeditionInfo->Expeditions.empty())
        return;
    const auto* records = CommonServiceProvider::Get<StaticDataManager>();
    const auto* globals = records ? records->Get<ExpeditionGlobalsData>() : nullptr;
    const int levels = globals ? int(globals->_durationPerUpgrade.size()) : 0;
    auto isUnknown = [=](const Shared<Expedition>& expedition) {
        return expedition && (expedition->Level < 0 || expedition->Level >= levels);
    };
    // Without records there is no range to go by, and clamp with an upper bound of -1 would be
    // undefined. Edit() is reached only if something must change.
    if (levels == 0 || std::ranges::none_of(account.ExpeditionInfo->Expeditions, isUnknown))
        return;
    for (Shared<Expedition>& held : account.ExpeditionInfo.Edit().Expeditions)
        if (isUnknown(held)) {
            Log::Error("{0} has the unknown level {1}", held->GUID, held->Level);
            // A copy is changed and put in place, so others who share the old expedition don't see
            // it change.
            auto bounded = std::make_shared<Expedition>(Cloned(*held));
            // With 5 levels, 7 becomes 4 and -1 becomes 0.
            bounded->Level = std::clamp(held->Level, 0, levels - 1);
            held = bounded;
        }
}
