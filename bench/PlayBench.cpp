#include <benchmark/benchmark.h>
#include <malloc.h>

#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

/// Plays for an hour with a state of 5 MB. The client's memory must not grow during this time.
void HourOfPlay(benchmark::State& state) {
    const auto megabytes = [] {
        malloc_trim(0);
        return static_cast<double>(mallinfo2().uordblks) / 1e6;
    };
    for (auto _ : state) {
        ScreenPlayer player({"--big"});
        player.Enter();
        player.PlayOn(60);
        state.counters["MB after a minute"] = megabytes();
        player.PlayOn(3540);
        state.counters["MB after an hour"] = megabytes();
    }
}
BENCHMARK(HourOfPlay)->Unit(benchmark::kMillisecond)->Iterations(1);

}
}
