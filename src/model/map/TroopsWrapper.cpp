#include "model/map/TroopsWrapper.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/UserTroopsData.h"

namespace vantrel {

void TroopsWrapperReadOnly::SetUp() { _factory = New<TroopsFactoryWrapper>(Owner()); }

TroopsFactoryWrapperReadOnly& TroopsWrapperReadOnly::Factory() const { return *_factory; }

Ref<Resources> TroopsWrapperReadOnly::CalculateTroopsConsumption(const Troops& troops,
                                                                 const Dictionary<int32_t, double>& bonuses) const {
    auto total = New<Resources>();
    if (!troops.CountByType) return total;
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) throw Exception(Format("Could not find troops type {0}", typeId));
        const auto level = type->TroopsInfo ? type->TroopsInfo->GetLevelInfo(1) : nullptr;
        if (!level || !level->Resources) continue;
        const auto consumption = Resources::Scale(*level->Resources, static_cast<double>(count));
        if (bonuses && bonuses.ContainsKey(typeId)) consumption->Scale(1 - bonuses[typeId] / 100);
        total->Add(*consumption);
    }
    return total;
}

double TroopsWrapperReadOnly::GetPureTroopPower(const SceneObjectType& type) {
    const auto level = type.TroopsInfo ? type.TroopsInfo->GetLevelInfo(1) : nullptr;
    const auto parameters = level ? level->BattleParameters : nullptr;
    if (!parameters) return 0;
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: return parameters->Attack;
    case TroopsKindId::Defensive: return parameters->GetAverageDefence();
    case TroopsKindId::Recon:
        return parameters->Defense && parameters->Defense.Count() > 3 ? parameters->Defense[3]->Defense : 0;
    default: return 0;
    }
}

double TroopsWrapperReadOnly::GetPureTroopPower(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type ? GetPureTroopPower(*type) : 0;
}

static void AddTo(Ref<Troops>& storage, const Troops& troops) {
    if (!storage) storage = New<Troops>();
    storage->AddTroops(troops);
}

Ref<TroopsAddUndoState> TroopsWrapper::AddTroops(const Troops& troops, bool bunkerAllowed) {
    auto& data = *GameData().TroopsData;
    const auto regular = New<Troops>();
    Ref<Troops> missiles;
    for (const auto& [typeId, count] : troops.CountByType) {
        if (StaticData::GetObjectType(typeId)->TroopsInfo->GroupId != TroopsGroupId::Missile) {
            regular->AddTroops(typeId, count);
            continue;
        }
        if (!missiles) missiles = New<Troops>();
        missiles->AddTroops(typeId, count);
    }
    if (missiles) AddTo(data.MissileStorage, *missiles);

    if (!bunkerAllowed || !Owner().Sector->HasActiveBunker()) {
        AddTo(data.Troops, *regular);
        OnTroopsChanged.Enqueue();
        return New<TroopsAddUndoState>(regular, nullptr, missiles, nullptr);
    }
    const auto limit = Owner().Sector->GetBunkerMaxHidePower();
    if (!limit) {
        AddTo(Owner().Units->FindOrCreateInBunkerUnit()->TroopsPayload->Troops, *regular);
        return New<TroopsAddUndoState>(nullptr, regular, missiles, nullptr);
    }
    auto left = static_cast<double>(*limit);
    if (const auto bunker = Owner().Units->FindInBunkerUnit(); bunker && bunker->TroopsPayload->Troops)
        for (const auto& [typeId, count] : bunker->TroopsPayload->Troops->CountByType)
            left -= GetPureTroopPower(typeId) * static_cast<double>(count);
    const auto toBunker = New<Troops>(), home = New<Troops>();
    for (const auto& [typeId, count] : regular->CountByType) {
        const double power = GetPureTroopPower(typeId);
        int64_t hidden = count;
        if (power * static_cast<double>(count) >= left)
            hidden = left > 0 ? std::min(ToInt64(std::trunc(left / power)), count) : 0;
        toBunker->AddTroops(typeId, hidden);
        home->AddTroops(typeId, count - hidden);
        left -= power * static_cast<double>(hidden);
    }
    AddTo(Owner().Units->FindOrCreateInBunkerUnit()->TroopsPayload->Troops, *toBunker);
    AddTo(data.Troops, *home);
    OnTroopsChanged.Enqueue();
    return New<TroopsAddUndoState>(home, toBunker, missiles, nullptr);
}

void TroopsWrapper::RemoveTroops(const TroopsAddUndoState& added) {
    auto& data = *GameData().TroopsData;
    if (added.ToSector && !added.ToSector->IsEmpty()) data.Troops->RemoveTroops(*added.ToSector);
    if (added.ToBunker && !added.ToBunker->IsEmpty()) {
        const auto bunker = Owner().Units->FindOrCreateInBunkerUnit();
        bunker->TroopsPayload->Troops->RemoveTroops(*added.ToBunker);
        if (bunker->TroopsPayload->Troops->IsEmpty()) Owner().Units->Remove(bunker);
    }
    if (added.ToMissile && data.MissileStorage) data.MissileStorage->RemoveTroops(*added.ToMissile);
    if (added.ToTraps && data.TrapsStorage) data.TrapsStorage->RemoveTroops(*added.ToTraps);
}

}
