/*
 * Counts a hero's shards up from before a reward to after it. Setup fixes both ends and has to
 * come first; IncrementShard then moves the running count by one, and SetFinalShardAmounts jumps
 * to the end. Everything is drawn by SetShardInfo, with the tier read in Setup.
 */
#include "store/recruiting/ShardRewardGroupV2.h"
#include "account/AccountManager.h"
#include "characters/cards/CharacterProgress.h"
#include "model/characters/Character.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(ShardRewardGroupV2, _shardBar, _shardAmount, _tierUpReady, _shardsEarnedTotalText, _crystal)

void ShardRewardGroupV2::Setup(int shardsEarned, const std::string& characterId, int finalShardCount, bool isNew) {
    _finalTier = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(characterId, false)->CurrentTier;
    _finalShardCount = finalShardCount;
    _finalShardsEarned = shardsEarned;
    // With 30 shards at the end and 10 earned, the bar starts at 20 and ten increments fill it to
    // 30. A new hero starts at 0.
    _tempShardCount = isNew ? 0 : finalShardCount - shardsEarned;
    _tempShardsEarned = 0;
    SetShardInfo(_tempShardCount, _finalTier, 0);
}

void ShardRewardGroupV2::IncrementShard() { SetShardInfo(++_tempShardCount, _finalTier, ++_tempShardsEarned); }

void ShardRewardGroupV2::SetFinalShardAmounts() { SetShardInfo(_finalShardCount, _finalTier, _finalShardsEarned); }

void ShardRewardGroupV2::SetShardInfo(int currentShards, int currentTier, int shardsEarned) {
    const std::optional<int> needed = CharacterProgress::ShardsNeeded(currentTier);
    IfThere::SetText(_shardAmount, CharacterProgress::ShardText(currentShards, currentTier));
    IfThere::SetValue(_shardBar, CharacterProgress::ShardShare(currentShards, currentTier));
    // Without a number of shards needed for the tier, there is no tier to be ready for.
    IfThere::Show(_tierUpReady, needed && currentShards >= *needed);
    _shardsEarnedTotalText->SetText(shardsEarned > 0 ? Format("+{0}", shardsEarned) : "");
}
