#include "alliance/hall/AltarObjectBlob.h"
#include "account/AccountManager.h"
#include "alliance/hall/AllianceHallAltarFunction3DObject.h"
#include "engine/physics/Collider.h"
#include "model/alliance/Alliance.h"
#include "services/ServiceLocator.h"

FIELDS(AltarObjectBlob, Altar, HitBox, Camera)

const AllianceStatue* AltarObjectBlob::Statue() const {
    const AllianceInfo* info = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    if (!info || !info->Alliance)
        return nullptr;
    const auto& statues = info->Alliance->AllianceStatueInfo.Statues;
    return AltarIndex < int(statues.size()) ? &statues[size_t(AltarIndex)] : nullptr;
}
