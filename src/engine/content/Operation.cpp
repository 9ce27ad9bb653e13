#include "engine/content/Operation.h"

DownloadStatus Operation::GetDownloadStatus() const {
    DownloadStatus sum;
    if (_state)
        for (auto& part : _state->Downloads) {
            sum.TotalBytes += part->TotalBytes;
            sum.DownloadedBytes += part->DownloadedBytes;
        }
    return sum;
}

float Operation::PercentComplete() const {
    if (IsDone())
        return 1;
    DownloadStatus status = GetDownloadStatus();
    return status.TotalBytes > 0 ? float(double(status.DownloadedBytes) / double(status.TotalBytes)) : 0;
}

Later<bool> Operation::Nothing() {
    static const Later<bool> nothing = [] {
        Later<bool> later;
        later.Resolve(true);
        return later;
    }();
    return nothing;
}
