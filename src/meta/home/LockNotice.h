#pragma once

struct FeatureUnlockData;

/// Tells the player what stands between him and a feature.
namespace LockNotice {

void Show(const FeatureUnlockData* feature);

}
