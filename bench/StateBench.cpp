// The player's state: a refresh of the whole of it, of about 5 MB.
#include <benchmark/benchmark.h>

#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "support/SandboxServer.h"

namespace vantrel {
namespace {

void RefreshState(benchmark::State& state) {
    const SandboxServer server({"--rate", "0", "--big"});
    const auto json = server.Get("state.wire");
    StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(server.Get("configuration.wire")), {});
    const auto wrapper = New<UserWrapper>(JsonMain::FromJsonStr<User>(json), List<int64_t>::New());
    for (auto _ : state) {
        state.PauseTiming();
        const auto received = JsonMain::FromJsonStr<User>(json);
        state.ResumeTiming();
        UserEditGuard(wrapper).UpdateOnFullUserRefresh(received->GameData);
    }
    state.counters["MB"] = static_cast<double>(json.size()) / 1e6;
}
BENCHMARK(RefreshState)->Unit(benchmark::kMillisecond);

}
}
