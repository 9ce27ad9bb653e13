#pragma once
#include "engine/base/Fields.h"

/// The panels that tutorials name.
ENUM(UIPanelReference, GachaShopPanel, HomePanel, ManageCharactersPanel, BattleConfigPanel, CampaignPanelCombo, NeedOrGreedPanel,
     WeaponQuestPanel)
