// Measures how long it takes to advance a player's state by a week. It contains 300 buildings and 40 marches. 200
// buildings are completed during the week.
#include <benchmark/benchmark.h>

#include "SandboxPlayer.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/economy/TechnologyCenter.h"
#include "model/map/UserWorldData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {
namespace {

// Moves a player's state forward by a week and measures this, along with the longest single step.
// Each round reads a new state from the sandbox, lets Grow() add buildings and marches, and gives
// it to the model. Normalize() is then called until the state has reached the target, each time
// with its own edit guard. Leave() clears the model for the next round.
constexpr int64_t WeekSeconds = 7 * 24 * 3600;

/// Adds buildings and 40 marches that return home. 200 of the buildings are under construction.
void Grow(const Ref<User>& user) {
    auto& data = *user->GameData;
    const DateTime start = data.NormalizationTime;
    auto buildings = data.Sector->SectorScene->SceneObjects;
    // The list grows during the loop, so the types come from a copy of the first buildings. There
    // must be at least one, as the loop divides by their count.
    const auto prototypes = buildings.Clone();
    // i counts only the added buildings. 200 of them are under construction if the state starts
    // with at most 100.
    for (int i = 0; buildings.Count() < 300; ++i) {
        const auto& prototype = prototypes[i % prototypes.Count()];
        const auto building = New<SceneObject>();
        building->Id = 1'000 + i;
        building->TypeId = prototype->TypeId;
        building->BuildingInfo = New<BuildingObjInfo>();
        building->GraphicsInfo = New<GraphicsObjInfo>();
        building->ConstructionInfo = New<ConstructionObjInfo>();
        building->ConstructionInfo->Level = 1 + i % 3;
        if (i < 200) {
            building->ConstructionInfo->ConstructionStartTime = start;
            // Spreads the ends evenly over the week. Rounded down, the first comes after 3,008
            // seconds and the last after 601,791 of 604,800, so all lie before the target.
            building->ConstructionInfo->ConstructionFinishTime =
                start.AddSeconds(static_cast<double>(WeekSeconds * (i + 1) / 201));
        }
        buildings.Add(building);
    }
    if (!data.WorldData->Units) data.WorldData->Units = List<Ref<Unit>>::New();
    for (int i = 0; i < 40; ++i) {
        const auto unit = New<Unit>();
        unit->UnitId = 1'000 + i;
        unit->OwnerUserId = user->Id;
        unit->TargetUserId = 77;
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Robbery;
        payload->Troops = New<Troops>(1, 50);
        unit->SetPayload(payload);
        // Divides by 41 for the same reason: the last of the 40 trips takes 590,048 seconds and so
        // ends within the week.
        unit->MoveBack(start, TimeSpan(TimeSpan::TicksPerSecond * (WeekSeconds * (i + 1) / 41)));
        data.WorldData->Units.Add(unit);
    }
}

void NormalizeWeek(benchmark::State& state) {
    const SandboxPlayer sandbox({"--rate", "0"});
    double longest = 0;
    for (auto _ : state) {
        state.PauseTiming();
        const auto player = sandbox.Read();
        Grow(player);
        const DateTime target = player->GameData->NormalizationTime.AddSeconds(WeekSeconds);
        AppModel::InitUser(player, List<int64_t>::New());
        state.ResumeTiming();
        while (player->GameData->NormalizationTime < target) {
            const TimeSpan start = System::Clock().Elapsed();
            auto user = AppModel::EditUser();
            Normalizer::Normalize(user, target);
            // Ends the guard before the time is read, so that its closing work counts too.
            user.Dispose();
            longest = std::max(longest, (System::Clock().Elapsed() - start).TotalMilliseconds());
        }
        state.PauseTiming();
        sandbox.Leave();
        state.ResumeTiming();
    }
    state.counters["LongestGuardMs"] = longest;
}
BENCHMARK(NormalizeWeek)->Unit(benchmark::kMillisecond);

}
}
