/*
 * Asks the C library's allocator for its byte counts.
 */
#include "services/MemoryMonitor.h"
#include <malloc.h>

FIELDS(MemoryMonitor)

float MemoryMonitor::Allocated() const {
    auto info = mallinfo2();
    // Blocks mapped on their own are in neither uordblks nor arena, hence hblkhd.
    return float(info.uordblks + info.hblkhd) / 1e6f;
}

float MemoryMonitor::Reserved() const {
    auto info = mallinfo2();
    return float(info.arena + info.hblkhd) / 1e6f;
}
