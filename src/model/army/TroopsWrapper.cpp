#include "model/army/TroopsWrapper.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_USER_PART(TroopsWrapper, TroopsData)

void TroopsWrapper::SetUp() { _factory = New<TroopsFactoryWrapper>(Owner()); }

const TroopsFactoryWrapper& TroopsWrapper::Factory() const { return *_factory; }

const Ref<Troops>& TroopsWrapper::Get() const { return GameData().TroopsData->Troops; }
const Ref<Troops>& TroopsWrapper::GetMissiles() const { return GameData().TroopsData->MissileStorage; }
const Ref<Troops>& TroopsWrapper::GetTraps() const { return GameData().TroopsData->TrapsStorage; }
const List<Ref<TroopsHealing>>& TroopsWrapper::Healing() const { return GameData().TroopsData->HealingTroops; }

int64_t TroopsWrapper::TroopsCount() const { return Get()->GetAllTroopsCount(); }

int64_t TroopsWrapper::TroopCountInMissileStorage(int32_t troopsTypeId) const {
    return GetMissiles() ? GetMissiles()->Get(troopsTypeId) : 0;
}

int32_t TroopsWrapper::GetTroopsLimitPure(int32_t sotId) {
    const auto type = StaticData::GetObjectType(sotId);
    if (!type || !type->IsTroop()) throw ArgumentException("sotId");
    return type->SaleableInfo->Limit;
}

int32_t TroopsWrapper::GetTroopsLimit(int32_t sotId) const {
    const int32_t limit = GetTroopsLimitPure(sotId);
    if (limit == SaleableTypeInfo::NoLimit) return limit;
    return limit + Owner().Technologies().GetTroopsBonus(&TechnologyLevelInfo::TroopsMaxCountBonus, sotId);
}

static bool IsMissile(int32_t typeId) {
    return StaticData::GetObjectType(typeId)->TroopsInfo->GroupId == TroopsGroupId::Missile;
}

/// Returns only the missiles, or null if there are none.
static Ref<Troops> GetOnlyMissiles(const Troops& troops) {
    auto missiles = New<Troops>();
    for (const auto& [typeId, count] : troops.CountByType)
        if (IsMissile(typeId)) missiles->AddTroops(typeId, count);
    return missiles->IsEmpty() ? nullptr : missiles;
}

Ref<Troops> TroopsWrapper::FilterMissiles(const Troops& troops) {
    auto withoutMissiles = New<Troops>();
    for (const auto& [typeId, count] : troops.CountByType)
        if (!IsMissile(typeId)) withoutMissiles->AddTroops(typeId, count);
    return withoutMissiles;
}

static void AddTo(Ref<Troops>& storage, const Troops& troops) {
    if (!storage) storage = New<Troops>();
    storage->AddTroops(troops);
}

/// Adds `toBunker` to the player's bunker. AddTroops() calls this last, when it has already added `toBase` to the base
/// and `missiles` to their storage. Returns a record of all three, which RemoveTroops() needs to undo AddTroops().
static Ref<TroopsAddUndoState> AddToBunker(UnitWrapper& units, const Ref<Troops>& toBase, const Ref<Troops>& toBunker,
                                           const Ref<Troops>& missiles) {
    auto added = New<TroopsAddUndoState>(toBase, toBunker, missiles, /*toTraps=*/nullptr);
    if (toBunker->IsEmpty()) return added;
    // The troops in the bunker form a unit. If the bunker is empty, FindOrCreateInBunkerUnit() creates this unit.
    const bool isNewUnit = !units.FindInBunkerUnit();
    const auto bunkerUnit = units.FindOrCreateInBunkerUnit();
    if (isNewUnit) added->BunkerUnit = bunkerUnit;
    AddTo(bunkerUnit->TroopsPayload->Troops, *toBunker);
    return added;
}

/// Returns how much room the bunker still has, as the total power of the troops that fit in.
static double GetFreeBunkerPower(const UnitWrapper& units, double maxPower) {
    double freePower = maxPower;
    if (const auto unit = units.FindInBunkerUnit(); unit && unit->TroopsPayload->Troops)
        for (const auto& [typeId, count] : unit->TroopsPayload->Troops->CountByType)
            freePower -= TroopsWrapper::GetPureTroopPower(typeId) * static_cast<double>(count);
    return freePower;
}

/// Returns how many of these soldiers fit into the bunker. `power` is the power of one soldier, and `freePower` is the
/// total power for which the bunker still has room.
static int64_t CountThatFits(int64_t count, double power, double freePower) {
    if (power * static_cast<double>(count) < freePower) return count;
    return freePower > 0 ? std::min(ToInt64(std::trunc(freePower / power)), count) : 0;
}

/// The bunker has room only for troops of a certain total power.
Ref<TroopsAddUndoState> TroopsWrapper::AddTroops(const Troops& troops, bool bunkerAllowed) {
    auto& data = *GameData().TroopsData;
    const auto regular = FilterMissiles(troops);
    const auto missiles = GetOnlyMissiles(troops);
    if (missiles) AddTo(data.MissileStorage, *missiles);

    if (!bunkerAllowed || !Owner().Sector().HasActiveBunker()) {
        AddTo(data.Troops, *regular);
        OnTroopsChanged.Enqueue();
        return New<TroopsAddUndoState>(regular, /*toBunker=*/nullptr, missiles, /*toTraps=*/nullptr);
    }
    const auto maxPower = Owner().Sector().GetBunkerMaxHidePower();
    // A bunker without a limit takes all troops. The troops in the base don't change, so `OnTroopsChanged` isn't
    // raised.
    if (!maxPower) return AddToBunker(Owner().Units(), /*toBase=*/nullptr, regular, missiles);
    double freePower = GetFreeBunkerPower(Owner().Units(), *maxPower);
    const auto toBunker = New<Troops>(), toBase = New<Troops>();
    for (const auto& [typeId, count] : regular->CountByType) {
        const double power = GetPureTroopPower(typeId);
        const int64_t hiddenCount = CountThatFits(count, power, freePower);
        toBunker->AddTroops(typeId, hiddenCount);
        toBase->AddTroops(typeId, count - hiddenCount);
        freePower -= power * static_cast<double>(hiddenCount);
    }
    AddTo(data.Troops, *toBase);
    OnTroopsChanged.Enqueue();
    return AddToBunker(Owner().Units(), toBase, toBunker, missiles);
}

Ref<TroopsAddUndoState> TroopsWrapper::AddTroops(int32_t typeId, int64_t count, bool bunkerAllowed) {
    return AddTroops(*Troops::From(typeId, count), bunkerAllowed);
}

/// The troops in the bunker form a unit. If the bunker is empty afterwards, removes this unit too.
void TroopsWrapper::RemoveTroops(const TroopsAddUndoState& added) {
    auto& data = *GameData().TroopsData;
    if (added.ToSector && !added.ToSector->IsEmpty()) data.Troops->RemoveTroops(*added.ToSector);
    if (added.ToBunker && !added.ToBunker->IsEmpty()) {
        const auto bunkerUnit = Owner().Units().FindOrCreateInBunkerUnit();
        bunkerUnit->TroopsPayload->Troops->RemoveTroops(*added.ToBunker);
        const bool isEmpty = bunkerUnit->TroopsPayload->Troops->IsEmpty();
        // If AddTroops() has created the unit, use UndoAdd(). Unlike Remove(), it also undoes the creation, so the next
        // new unit can get the same id.
        if (isEmpty && bunkerUnit == added.BunkerUnit)
            Owner().Units().UndoAdd(bunkerUnit);
        else if (isEmpty)
            Owner().Units().Remove(bunkerUnit);
    }
    if (added.ToMissile && data.MissileStorage) data.MissileStorage->RemoveTroops(*added.ToMissile);
    if (added.ToTraps && data.TrapsStorage) data.TrapsStorage->RemoveTroops(*added.ToTraps);
}

void TroopsWrapper::RemoveSectorTroops(const Troops& troops) {
    RemoveTroops(*New<TroopsAddUndoState>(FilterMissiles(troops), nullptr, GetOnlyMissiles(troops), nullptr));
}

void TroopsWrapper::RemoveBunkerTroops(const Troops& troops) {
    RemoveTroops(*New<TroopsAddUndoState>(nullptr, FilterMissiles(troops), GetOnlyMissiles(troops), nullptr));
}

}
