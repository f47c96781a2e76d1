// Chooses the troops that must leave the bunker when its capacity has shrunk.

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Number.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

namespace {

/// Troops of one type in the bunker.
struct BunkerTroops {
    static constexpr bool IsPlainMemory = true;
    int32_t TypeId = 0;
    int64_t Count = 0;
    double Power = 0;  // of a single unit
    int32_t Weight = 0;
    int64_t Evicted = 0;  // how many of them must leave
};

/// Returns a number that decides which troops leave first if the bunker is too full. Troops with the lowest number
/// leave first: regular fighters, then spies, then the strategic units, which strengthen other troops. Troops of
/// unknown types leave last. Only the order of the numbers matters.
int32_t GetEvictionWeight(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    if (!type || !type->TroopsInfo) return std::numeric_limits<int32_t>::max();
    const auto& troopsInfo = *type->TroopsInfo;
    const bool isStrategy = troopsInfo.IsStrategy();
    if (troopsInfo.KindId == TroopsKindId::Recon) return isStrategy ? 18 : 17;
    switch (TroopsTypeIdExtensions::ToRegular(troopsInfo.GroupId)) {
    case TroopsGroupId::Infantry: return isStrategy ? 20 : 1;
    case TroopsGroupId::Armoured: return isStrategy ? 25 : 5;
    case TroopsGroupId::Artillery: return isStrategy ? 30 : 10;
    case TroopsGroupId::Aerospace: return isStrategy ? 35 : 15;
    default: return std::numeric_limits<int32_t>::max();
    }
}

/// Converts `count` to an integer between 0 and `max`.
int64_t Limited(double count, int64_t max) { return std::clamp<int64_t>(ToInt64(count), 0, max); }

/// Chooses the troops that must leave the bunker. `excess` is the power of all troops in the bunker minus the bunker's
/// limit.
Ref<Troops> ChooseTroopsToEvict(List<BunkerTroops> troops, double excess) {
    // Let the troops of the lowest weights leave, until there is enough room.
    double remainingExcess = excess;
    troops = troops.OrderBy([](const BunkerTroops& each) { return std::tuple(each.Weight, each.TypeId); });
    for (auto& each : troops) {
        if (remainingExcess <= 0) break;
        each.Evicted = each.Power > 0 ? Limited(std::ceil(remainingExcess / each.Power), each.Count) : each.Count;
        remainingExcess -= each.Power * static_cast<double>(each.Evicted);
    }
    // A strong unit can free more room than needed, and then `remainingExcess` is negative. For example, infantry was
    // chosen first, but wasn't enough. Then a tank was chosen, and now some of the infantry fits into the bunker again.
    // Let as many of the chosen troops as possible stay after all, starting with those of the highest weight.
    troops = troops.OrderBy([](const BunkerTroops& each) { return std::tuple(-each.Weight, each.Power, each.TypeId); });
    const auto evicted = New<Troops>();
    for (auto& each : troops) {
        if (remainingExcess < 0 && each.Power > 0 && each.Evicted > 0) {
            const int64_t stayingCount = Limited(std::floor(-remainingExcess / each.Power), each.Evicted);
            each.Evicted -= stayingCount;
            remainingExcess += each.Power * static_cast<double>(stayingCount);
        }
        evicted->AddTroops(each.TypeId, each.Evicted);
    }
    return evicted;
}

}

/// The troops in the bunker are stored as a `Unit`, like troops that march on the map.
void SectorWrapper::TryEvictTroopsFromBunker(DateTime time) {
    auto& units = Owner().Units();
    const auto bunker = units.FindInBunkerUnit();
    const auto maxPower = GetBunkerMaxHidePower();
    if (!bunker || !maxPower || !bunker->TroopsPayload->Troops) return;

    auto troops = List<BunkerTroops>::New();
    double excess = -*maxPower;
    for (const auto& [typeId, count] : bunker->TroopsPayload->Troops->CountByType) {
        const double power = TroopsWrapper::GetPureTroopPower(typeId);
        troops.Add({typeId, count, power, GetEvictionWeight(typeId)});
        excess += power * static_cast<double>(count);
    }
    if (excess <= 0) return;

    const auto evicted = ChooseTroopsToEvict(troops, excess);
    // The troops return to the player's army after `BunkerUnitTime`. Until then, they are a new `Unit` on its way home.
    const int64_t player = User().Id;
    const auto unit = units.CreateUnit(player, player, MapObjectTypeId::UserOrLocation);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Bunker;
    payload->Troops = evicted;
    unit->SetPayload(payload);
    unit->MoveBack(GameData().NormalizationTime, StaticData::Current()->BunkerUnitTime);
    units.Add(unit);
    bunker->TroopsPayload->Troops->RemoveTroops(*evicted);
    if (bunker->TroopsPayload->Troops->IsEmpty()) units.Remove(bunker);
    Owner().Notifications().Enqueue(New<UnitReturnedFromBunkerNotification>(), time);
}

}
