#pragma once

#include <string>

#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

/// Waits until `isSo` returns true for the player's units. Advances the server's clock from one arrival to the next.
/// Waits until the client knows of an arrival before it continues, because a report opens by itself only while it is
/// the newest one.
template <class IsSo>
void AwaitUnits(ScreenPlayer& player, IsSo isSo, std::source_location where = std::source_location::current()) {
    DateTime reached;
    player.Await(
        [&] {
            {
                const auto user = AppModel::ReadUser();  // another thread changes the units otherwise
                const auto units = user.Units().Get();
                if (isSo(units)) return true;
                const auto next = units.Where(UnitIs::MovingForward || UnitIs::MovingBack)
                                      .FindMin([](const auto& unit) { return *unit->ArrivalTime(); });
                if (!next || *next->ArrivalTime() <= reached) return false;
                reached = *next->ArrivalTime();
            }
            player.TellTime();
            const auto left = reached - AppModel::ServerTime().UtcNow() + TimeSpan::FromSeconds(1);
            const auto seconds = std::to_string(left.Ticks() / TimeSpan::TicksPerSecond);
            if (left > TimeSpan()) player.server.Post("clock", R"({"Advance": ")" + seconds + R"(s"})");
            return false;
        },
        where);
}

/// Adds a march of robbers to the map. It needs half an hour and has already been on its way for this number of
/// minutes.
inline void SendRobbers(int64_t ownerId, int64_t targetId, int32_t minutes = 4) {
    auto user = AppModel::EditUser();
    const auto march = user.Units().CreateUnit(ownerId, targetId, MapObjectTypeId::UserOrLocation);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Robbery;
    payload->Troops = New<Troops>();
    march->SetPayload(payload);
    march->MoveForward(user.Normalization().Time() - TimeSpan::FromMinutes(minutes), TimeSpan::FromMinutes(30));
    user.Units().Add(march);
}

}
