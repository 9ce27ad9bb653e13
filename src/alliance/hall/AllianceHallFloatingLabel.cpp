/*
 * Shows one of three states at an altar's foot. Without a statue it is locked, a statue without a
 * known function is unbuilt, and one with a function gets its name and level. Init switches every
 * part on or off, so a label can be used again for another altar.
 */
#include "alliance/hall/AllianceHallFloatingLabel.h"
#include "assets/CanvasUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/data/Records.h"

FIELDS(AllianceHallFloatingLabel, _name, _level, _lockGroup, _lockText, _unbuiltGroup, _badgeGroup)

void AllianceHallFloatingLabel::OnCreated() { CanvasUtility::LetTouchesThrough(Owner()); }

void AllianceHallFloatingLabel::Init(AltarObjectBlob* worldObj) {
    _worldObj = worldObj;
    const AllianceStatue* altar = worldObj->Statue();
    const auto* function = altar ? Records().Get<AllianceStatueData>(altar->StatueId, true) : nullptr;
    const bool isEmpty = altar && !function;
    _name->SetActive(function != nullptr);
    _level->SetActive(function != nullptr);
    _unbuiltGroup->SetActive(isEmpty);
    _badgeGroup->SetActive(isEmpty);
    _lockGroup->SetActive(!altar);
    if (function) {
        _name->SetText(function->_statueName);
        _level->SetText("Lv. " + std::to_string(altar->Level));
    }
    int level = 0;
    // The call fills in the level. For an altar with a statue it is skipped and the level stays 0,
    // but then the text is hidden.
    _lockText->SetActive(!altar && AllianceUtility::IsAllianceStatueSlotBuildable(
                                       worldObj->AltarIndex, Records().Get<AllianceStatueGlobalsData>(), &level));
    _lockText->SetText("Unlock at level " + std::to_string(level));
}
