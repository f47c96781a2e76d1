// Chooses the troops that must leave the bunker when its capacity has shrunk.

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Number.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTypeIdExtensions.h"

namespace vantrel {

namespace {

struct Hidden {
    static constexpr bool IsPlainMemory = true;
    int32_t TypeId = 0;
    int64_t Count = 0;
    double Power = 0;  // of a single unit
    int32_t Weight = 0;
    int64_t Evicted = 0;
};

/// Returns the priority for leaving the bunker. Troops with the lowest weight leave first.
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

/// Converts `count` to an integer between 0 and `most`.
int64_t Limited(double count, int64_t most) { return std::clamp<int64_t>(ToInt64(count), 0, most); }

}

void SectorWrapper::TryEvictTroopsFromBunker() {
    auto& units = Owner().Units();
    const auto bunker = units.FindInBunkerUnit();
    const auto room = GetBunkerMaxHidePower();
    if (!bunker || !room || !bunker->TroopsPayload->Troops) return;

    auto troops = List<Hidden>::New();
    double excess = -*room;
    for (const auto& [typeId, count] : bunker->TroopsPayload->Troops->CountByType) {
        const double power = TroopsWrapper::GetPureTroopPower(typeId);
        troops.Add({typeId, count, power, GetEvictionWeight(typeId)});
        excess += power * static_cast<double>(count);
    }
    if (excess <= 0) return;

    double left = excess;
    troops = troops.OrderBy([](const Hidden& each) { return std::tuple(each.Weight, each.TypeId); });
    for (auto& each : troops) {
        if (left <= 0) break;
        each.Evicted = each.Power > 0 ? Limited(std::ceil(left / each.Power), each.Count) : each.Count;
        left -= each.Power * static_cast<double>(each.Evicted);
    }
    // The last troops to leave may have freed more room than needed. Let as many troops as possible stay, starting with
    // those of the highest weight.
    troops = troops.OrderBy([](const Hidden& each) { return std::tuple(-each.Weight, each.Power, each.TypeId); });
    const auto evicted = New<Troops>();
    for (auto& each : troops) {
        if (left < 0 && each.Power > 0 && each.Evicted > 0) {
            const int64_t stay = Limited(std::floor(-left / each.Power), each.Evicted);
            each.Evicted -= stay;
            left += each.Power * static_cast<double>(stay);
        }
        evicted->AddTroops(each.TypeId, each.Evicted);
    }

    const int64_t player = User().Id;
    const auto unit = units.CreateUnit(player, player, MapObjectTypeId::UserOrLocation);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Bunker;
    payload->Troops = evicted;
    unit->SetPayload(payload);
    unit->MoveBack(GameData().NormalizationTime, StaticData::Current()->BunkerUnitTime, false);
    units.Add(unit);
    bunker->TroopsPayload->Troops->RemoveTroops(*evicted);
    if (bunker->TroopsPayload->Troops->IsEmpty()) units.Remove(bunker);
}

}
