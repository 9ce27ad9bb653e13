#pragma once
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include "model/StaticDataManager.h"

/// The client's records, loaded from the content once a start.
class ClientStaticDataManager : public StaticDataManager {
public:
    /// Calls back when all is there, and not at all when loading fails.
    void LoadAssets(Action userCallback = {});
    /// From 0 to 1; 1 also after a failure.
    float GetProgress() const { return _progress; }
    bool IsDone() const { return _isDone; }

private:
    Task<> Load(Action userCallback);

    float _progress = 0;
    bool _isDone = false;
};
