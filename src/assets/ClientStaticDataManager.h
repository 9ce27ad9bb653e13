#pragma once
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include "model/data/StaticDataManager.h"

/// The client's records, loaded from the content once a start.
class ClientStaticDataManager : public StaticDataManager {
public:
    /// Calls one of the two. A catalogue with any fault fails as a whole.
    void LoadAssets(Action userCallback = {}, Action onFailure = {});
    /// From 0 to 1; 1 also after a failure.
    float GetProgress() const { return _progress; }
    bool IsDone() const { return _isDone; }

private:
    Task<> Load(Action userCallback, Action onFailure);

    float _progress = 0;
    bool _isDone = false;
};
