#pragma once

/// Told when the pooled instance that it is on goes out and comes back.
class IPoolable {
public:
    virtual ~IPoolable() = default;
    virtual void OnRetrievedFromPool() = 0;
    virtual void OnReleasedToPool() = 0;
};
