// Measures a refresh of the player's whole state, which is about 5 MB.
#include <benchmark/benchmark.h>

#include "SandboxPlayer.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

namespace vantrel {
namespace {

// Each round reads a new state from the player, so that no refresh gets objects which an earlier
// round has already handed to the model. The pause keeps this reading out of the measured time.
void RefreshState(benchmark::State& state) {
    const SandboxPlayer player({"--rate", "0", "--big"});
    AppModel::InitUser(player.Read(), List<int64_t>::New());
    for (auto _ : state) {
        state.PauseTiming();
        const auto received = player.Read();
        state.ResumeTiming();
        AppModel::EditUser().UpdateOnFullUserRefresh(received->GameData);
    }
    state.counters["MB"] = static_cast<double>(player.Json.size()) / 1e6;
}
BENCHMARK(RefreshState)->Unit(benchmark::kMillisecond);

}
}
