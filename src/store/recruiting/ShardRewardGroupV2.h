#pragma once
#include "engine/canvas/Controls.h"

/// The bar on which a recruit's shards arrive one by one, beside how many he needs for his next star.
class ShardRewardGroupV2 : public Component {
    OBJECT(ShardRewardGroupV2, Component)
public:
    /// The account has the shards already: the bar goes back to where it was before them.
    void Setup(int shardsEarned, const std::string& characterId, int finalShardCount, bool isNew);
    void IncrementShard();
    /// Where it ends, whatever has arrived by then.
    void SetFinalShardAmounts();
    void SetShardInfo(int currentShards, int currentTier, int shardsEarned);
    /// Where they arrive.
    const Widget& Crystal() const { return *_crystal; }

private:
    Optional<Slider> _shardBar;
    Optional<Text> _shardAmount;
    Optional<Object> _tierUpReady;
    Ref<Text> _shardsEarnedTotalText;
    Ref<Widget> _crystal;

    int _finalShardCount = 0, _finalTier = 0, _finalShardsEarned = 0;
    int _tempShardCount = 0, _tempShardsEarned = 0;  // while they are counted
};
