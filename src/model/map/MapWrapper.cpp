/*
 * Reads and writes the state of the player's base in `GameData()`, and computes from the last move
 * and the configured delay how long the next move must wait. The state for the first version of
 * the map is stored directly in the game data. The state for the second version and the times of
 * the last moves are in `MapData`, which can be null. The getters then return a default, and
 * `SetV2State` creates the object.
 */
#include "model/map/MapWrapper.h"

#include "core/AppModel.h"
#include "model/map/MapPos.h"
#include "model/map/MapStateId.h"
#include "model/map/UserMapData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(MapWrapper)

const Ref<MapPos>& MapWrapper::ChangingToMapPos() const { return GameData().ChangingToMapPos; }
MapStateId MapWrapper::StateId() const { return GameData().MapStateId; }
MapV2StateId MapWrapper::V2State() const {
    return GameData().MapData ? GameData().MapData->V2State : MapV2StateId::Active;
}

static bool IsMapV2() { return Features()->MapV2Enabled; }

bool MapWrapper::IsActiveOnMap() const {
    return IsMapV2() ? V2State() == MapV2StateId::Active : StateId() == MapStateId::Active;
}
bool MapWrapper::IsActiveMovingOnMap() const {
    return IsMapV2() ? V2State() == MapV2StateId::ActiveMoving : StateId() == MapStateId::ActiveMoving;
}

std::optional<DateTime> MapWrapper::LastTeleportationTime() const {
    return GameData().MapData ? GameData().MapData->LastTeleportationTime : std::nullopt;
}
std::optional<DateTime> MapWrapper::LastRandomTeleportationTime() const {
    return GameData().MapData ? GameData().MapData->LastRandomTeleportationTime : std::nullopt;
}

/// Returns how long a player must wait between two moves of the base. Moves to a random place (`isRandom`) and moves to
/// a chosen place have different delays. The delays in `SectorTeleportationV2` aren't used, not even on the second
/// version of the map.
static TimeSpan GetTeleportationDelay(bool isRandom) {
    const auto settings = Features()->SectorTeleportation;
    return TimeSpan::FromDays(isRandom ? settings->RandomTeleportationDelayDays
                                       : settings->RegularTeleportationDelayDays);
}

static std::optional<TimeSpan> TimeToNext(const std::optional<DateTime>& lastTime, bool isRandom) {
    if (!lastTime) return std::nullopt;
    // With a delay of 3 days, a move 2 days ago gives 1 day, and a move 4 days ago gives -1 day.
    return *lastTime + GetTeleportationDelay(isRandom) - AppModel::ServerTime().UtcNow();
}
std::optional<TimeSpan> MapWrapper::TimeToNextDirectTeleportation() const {
    return TimeToNext(LastTeleportationTime(), /*isRandom=*/false);
}
std::optional<TimeSpan> MapWrapper::TimeToNextRandomTeleportation() const {
    return TimeToNext(LastRandomTeleportationTime(), /*isRandom=*/true);
}

bool MapWrapper::IsTeleportationDelayed(bool isRandom) const {
    const auto lastTime = isRandom ? LastRandomTeleportationTime() : LastTeleportationTime();
    // This measures up to `NormalizationTime` of the game data, while `TimeToNext` uses the
    // current server time, so the two can give different answers. A difference of exactly the
    // delay still counts as delayed. A base that has never been moved in this way isn't delayed.
    return lastTime && GameData().NormalizationTime - *lastTime <= GetTeleportationDelay(isRandom);
}

void MapWrapper::SetChangingToMapPos(const Ref<MapPos>& pos) {
    GameData().ChangingToMapPos = pos;
    // The event is queued after the position is stored, so that its handlers read the new
    // destination.
    OnChangingToMapPos.Enqueue();
}
void MapWrapper::SetStateId(MapStateId state) { GameData().MapStateId = state; }
void MapWrapper::SetV2State(MapV2StateId state) {
    if (!GameData().MapData) GameData().MapData = New<UserMapData>();
    GameData().MapData->V2State = state;
}

}
