/*
 * Battles are queued by Plan, one entry for each seed, and Play fights the whole queue in forked
 * processes that report back through one shared memory mapping. A counter at its front hands out
 * battle indices, and the slots behind it take the outcomes. When the children have ended, the
 * parent adds the wins to the tallies that Plan returned, so the means are over wins and not over
 * all fights.
 */
#include "tools/fight/ManyFights.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/battle/BattleData.h"
#include "model/net/BattleResult.h"
#include <filesystem>
#include <numeric>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

float ManyFights::Tally::MeanSeconds() const {
    return Wins == 0 ? 0 : std::accumulate(Seconds.begin(), Seconds.end(), 0.f) / float(Wins);
}

const ManyFights::Tally& ManyFights::Plan(const BattleStartParameters& battle, Fight::Hand playedBy, int seeds) {
    // A deque keeps references to its elements valid when it grows at the end. Both the returned
    // tally and the pointers in _planned rely on that.
    Tally& tally = _tallies.emplace_back();
    for (int seed = 1; seed <= seeds; seed++)
        _planned.emplace_back(battle, playedBy, &tally).Battle.RandomSeed = seed;
    return tally;
}

void ManyFights::PlayNext(std::atomic<size_t>& next, Outcome* outcomes) const {
    // The atomic increment gives an index to one process alone, so no two write the same slot, and
    // quick processes take more battles.
    for (size_t i = next++; i < _planned.size(); i = next++) {
        _fight.PlayedBy = _planned[i].PlayedBy;
        const BattleResult& result = _fight.Play(std::make_shared<BattleStartParameters>(_planned[i].Battle));
        outcomes[i] = {true, int(result.Result), float(result.TimeToCompletion)};
    }
}

void ManyFights::Play() {
    Preferences::Close();  // each process opens its own
    const size_t size = sizeof(std::atomic<size_t>) + _planned.size() * sizeof(Outcome);
    // MAP_SHARED lets the parent see what the children write. Anonymous memory starts as zeros, so
    // IsPlayed is false until a battle has ended.
    void* shared = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED)
        throw std::runtime_error("there is no memory for so many fights");
    auto* next = new (shared) std::atomic<size_t>(0);
    auto* outcomes = reinterpret_cast<Outcome*>(next + 1);

    std::vector<pid_t> processes;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++) {
        const pid_t process = fork();
        if (process > 0)
            processes.push_back(process);
        // Only the child, which gets 0, goes on from here. A failed fork gives -1 and just means
        // one process fewer.
        if (process != 0)
            continue;
        try {
            Device::SetDataFolder(std::filesystem::path(Device::DataFolder()) / std::to_string(getpid()));
            PlayNext(*next, outcomes);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
        }
        // Ends the child here, before it can go round the loop and fork in its turn, and without
        // running the exit handlers it inherited from the parent.
        _exit(0);
    }
    for (pid_t process : processes)
        waitpid(process, nullptr, 0);

    const std::vector<Outcome> played(outcomes, outcomes + _planned.size());
    munmap(shared, size);
    for (size_t i = 0; i < played.size(); i++) {
        const auto& [isPlayed, stars, seconds] = played[i];
        if (!isPlayed)
            throw std::runtime_error(_planned[i].Battle.BattleData->_guid + " wasn't fought to its end");
        if (stars == 0)
            continue;
        Tally& tally = *_planned[i].Tally;
        tally.Wins++;
        tally.Stars += stars;
        // Inserting at the upper bound keeps the times sorted: 30 goes between 20 and 40.
        tally.Seconds.insert(std::ranges::upper_bound(tally.Seconds, seconds), seconds);
    }
    _planned.clear();
}
