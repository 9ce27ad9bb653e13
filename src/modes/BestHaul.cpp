#include "modes/BestHaul.h"
#include "model/account/AccountBattleProgress.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"

BestHaul::BestHaul(const AccountBattleProgress* progress, const BattleData& battle) {
    if (!progress)
        return;
    Boxes = int(progress->LootDropped.size());
    auto add = [this](const LootBoxData* box, int times) {
        for (LootData& loot : LootUtility::AllPossibleLoot(box, false, false)) {
            loot._amount = ToInt(double(loot._amount) * times);
            Loot.push_back(std::move(loot));
        }
    };
    for (const auto& [id, count] : progress->LootDropped)
        if (const auto* box = Records().Get<LootBoxData>(id))
            add(box, count);
    if (progress->Progress != BattleProgressState::NotCompleted)
        add(battle._winLootBox, 1);
    Loot = LootUtility::AggregateLoot(Loot);
}
