/*
 * Reads the player's troops from the game data, works out how many of a type he may have, and adds
 * or removes troops across home, bunker and missile storage. Adding splits missiles from the rest,
 * fills the bunker as far as its power limit allows, and returns an undo state that tells what
 * went where. Removal works from such a state, so taking troops out directly builds one first.
 */
#include "model/map/TroopsWrapper.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/UserTroopsData.h"

namespace vantrel {

VANTREL_USER_PART(TroopsWrapper, TroopsData)

void TroopsWrapperReadOnly::SetUp() { _factory = New<TroopsFactoryWrapper>(Owner()); }

// `SetUp` must have run, since it creates the factory.
TroopsFactoryWrapperReadOnly& TroopsWrapperReadOnly::Factory() const { return *_factory; }

// These four return references to the game data's own fields, not copies, so what `AddTroops` puts
// there shows here at once.
const Ref<Troops>& TroopsWrapperReadOnly::Get() const { return GameData().TroopsData->Troops; }
const Ref<Troops>& TroopsWrapperReadOnly::GetMissiles() const { return GameData().TroopsData->MissileStorage; }
const Ref<Troops>& TroopsWrapperReadOnly::GetTraps() const { return GameData().TroopsData->TrapsStorage; }
const List<Ref<TroopsHealing>>& TroopsWrapperReadOnly::Healing() const { return GameData().TroopsData->HealingTroops; }

int64_t TroopsWrapperReadOnly::TroopsCount() const { return Get()->GetAllTroopsCount(); }

int64_t TroopsWrapperReadOnly::TroopCountInMissileStorage(int32_t troopsTypeId) const {
    return GetMissiles() ? GetMissiles()->Get(troopsTypeId) : 0;
}

int32_t TroopsWrapperReadOnly::GetTroopsLimitPure(int32_t sotId) {
    const auto type = StaticData::GetObjectType(sotId);
    if (!type || !type->IsTroop()) throw ArgumentException("sotId");
    return type->SaleableInfo->Limit;
}

int32_t TroopsWrapperReadOnly::GetTroopsLimit(int32_t sotId) const {
    const int32_t limit = GetTroopsLimitPure(sotId);
    // `NoLimit` is a marker, not a quantity, so it must return before the bonus is added and turns
    // it into an ordinary number.
    if (limit == SaleableTypeInfo::NoLimit) return limit;
    return limit + Owner().Technologies().GetTroopsBonus(&TechnologyLevelInfo::TroopsMaxCountBonus, sotId);
}

// Copies the matching counts into a new object and leaves the argument alone. Each type must be a
// troops type of the configuration, as its group decides.
static Ref<Troops> Choose(const Troops& troops, bool missiles) {
    auto chosen = New<Troops>();
    for (const auto& [typeId, count] : troops.CountByType)
        if ((StaticData::GetObjectType(typeId)->TroopsInfo->GroupId == TroopsGroupId::Missile) == missiles)
            chosen->AddTroops(typeId, count);
    return chosen;
}

/// Returns only the missiles, or null if there are none.
static Ref<Troops> OnlyMissiles(const Troops& troops) {
    // Null rather than an empty object lets `AddTroops` skip the storage instead of creating one
    // for nothing.
    auto missiles = Choose(troops, true);
    return missiles->IsEmpty() ? nullptr : missiles;
}

// With nothing but missiles this gives an empty object, not null, so `AddTroops` can dereference
// it unchecked.
Ref<Troops> TroopsWrapper::FilterMissiles(const Troops& troops) { return Choose(troops, false); }

// Takes the storage by reference because a missing one is created in place, in the game data or
// the bunker's payload.
static void AddTo(Ref<Troops>& storage, const Troops& troops) {
    if (!storage) storage = New<Troops>();
    storage->AddTroops(troops);
}

Ref<TroopsAddUndoState> TroopsWrapper::AddTroops(const Troops& troops, bool bunkerAllowed) {
    auto& data = *GameData().TroopsData;
    const auto regular = FilterMissiles(troops);
    const auto missiles = OnlyMissiles(troops);
    if (missiles) AddTo(data.MissileStorage, *missiles);

    if (!bunkerAllowed || !Owner().Sector().HasActiveBunker()) {
        AddTo(data.Troops, *regular);
        OnTroopsChanged.Enqueue();
        return New<TroopsAddUndoState>(regular, nullptr, missiles, nullptr);
    }
    // Finishes both bunker paths: records the split, then merges the hidden part into the bunker
    // unit. With nothing to hide it returns early, so no empty unit is created.
    const auto hide = [&](const Ref<Troops>& home, const Ref<Troops>& hidden) {
        auto added = New<TroopsAddUndoState>(home, hidden, missiles, nullptr);
        if (hidden->IsEmpty()) return added;
        // Must look before `FindOrCreateInBunkerUnit`, or a unit created here couldn't be told
        // from an older one, which `RemoveTroops` needs to know.
        const auto before = Owner().Units().FindInBunkerUnit();
        const auto bunker = Owner().Units().FindOrCreateInBunkerUnit();
        if (!before) added->BunkerUnit = bunker;
        AddTo(bunker->TroopsPayload->Troops, *hidden);
        return added;
    };
    const auto limit = Owner().Sector().GetBunkerMaxHidePower();
    // No limit means that everything but missiles fits, so nothing goes home.
    if (!limit) return hide(nullptr, regular);
    double left = *limit;
    // Troops already in the bunker use up part of the limit; `left` may fall to 0 or below, and
    // then nothing more is hidden.
    if (const auto bunker = Owner().Units().FindInBunkerUnit(); bunker && bunker->TroopsPayload->Troops)
        for (const auto& [typeId, count] : bunker->TroopsPayload->Troops->CountByType)
            left -= GetPureTroopPower(typeId) * static_cast<double>(count);
    const auto toBunker = New<Troops>(), home = New<Troops>();
    for (const auto& [typeId, count] : regular->CountByType) {
        const double power = GetPureTroopPower(typeId);
        int64_t hidden = count;
        // Only whole units are hidden. With 100 left, 50 troops of power 3 need 150, so 33 hide,
        // 17 go home and 1 is left for weaker types. Power 0 never reaches the division: it gets
        // here only when `left` isn't above 0.
        if (power * static_cast<double>(count) >= left)
            hidden = left > 0 ? std::min(ToInt64(std::trunc(left / power)), count) : 0;
        toBunker->AddTroops(typeId, hidden);
        home->AddTroops(typeId, count - hidden);
        left -= power * static_cast<double>(hidden);
    }
    AddTo(data.Troops, *home);
    OnTroopsChanged.Enqueue();
    return hide(home, toBunker);
}

Ref<TroopsAddUndoState> TroopsWrapper::AddTroops(int32_t typeId, int64_t count, bool bunkerAllowed) {
    return AddTroops(*Troops::From(typeId, count), bunkerAllowed);
}

void TroopsWrapper::RemoveTroops(const TroopsAddUndoState& added) {
    auto& data = *GameData().TroopsData;
    if (added.ToSector && !added.ToSector->IsEmpty()) data.Troops->RemoveTroops(*added.ToSector);
    if (added.ToBunker && !added.ToBunker->IsEmpty()) {
        const auto bunker = Owner().Units().FindOrCreateInBunkerUnit();
        bunker->TroopsPayload->Troops->RemoveTroops(*added.ToBunker);
        const bool isEmpty = bunker->TroopsPayload->Troops->IsEmpty();
        // A bunker unit that the same addition created is undone; one that was there before, or
        // whose creation wasn't recorded, is removed as usual.
        if (isEmpty && bunker == added.BunkerUnit)
            Owner().Units().UndoAdd(bunker);
        else if (isEmpty)
            Owner().Units().Remove(bunker);
    }
    if (added.ToMissile && data.MissileStorage) data.MissileStorage->RemoveTroops(*added.ToMissile);
    if (added.ToTraps && data.TrapsStorage) data.TrapsStorage->RemoveTroops(*added.ToTraps);
}

void TroopsWrapper::RemoveSectorTroops(const Troops& troops) {
    // Null for the bunker part keeps `RemoveTroops` away from the bunker unit.
    RemoveTroops(*New<TroopsAddUndoState>(FilterMissiles(troops), nullptr, OnlyMissiles(troops), nullptr));
}

void TroopsWrapper::RemoveBunkerTroops(const Troops& troops) {
    RemoveTroops(*New<TroopsAddUndoState>(nullptr, FilterMissiles(troops), OnlyMissiles(troops), nullptr));
}

}
