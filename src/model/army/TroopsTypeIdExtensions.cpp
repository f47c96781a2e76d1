/*
 * Answers questions about a type of troops from its id. Some checks look the id up in the
 * configuration, while the missile and exclusive checks only compare it with fixed ids.
 * Conversions between forms go through FormOf(). GetGroupId() builds on them: it first turns a
 * type into its regular form and then looks up the group of that form.
 */
#include "model/army/TroopsTypeIdExtensions.h"

#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTroopsMapData.h"

namespace vantrel {

namespace {

bool IsOneOf(int32_t typeId, TroopsTypeId a, TroopsTypeId b) noexcept {
    return typeId == static_cast<int32_t>(a) || typeId == static_cast<int32_t>(b);
}

// `forms` selects the map to search. `missing` is the answer both when the map has no entry for
// the type and when there is no map at all.
int32_t FormOf(int32_t typeId, Dictionary<int32_t, int32_t> StaticTroopsMapData::* forms, int32_t missing) {
    const auto map = StaticData::Current()->TroopsMap;
    return map && (*map).*forms ? ((*map).*forms).GetValueOrDefault(typeId, missing) : missing;
}

}

bool TroopsTypeIdExtensions::IsValid(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type && type->IsTroop();
}

bool TroopsTypeIdExtensions::IsStrategyUnit(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type && type->TroopsInfo && type->TroopsInfo->IsStrategy();
}

bool TroopsTypeIdExtensions::IsMissileUnit(int32_t typeId) noexcept {
    return IsOneOf(typeId, TroopsTypeId::UniversalMissile, TroopsTypeId::UniversalMissileStrong);
}

bool TroopsTypeIdExtensions::IsHiddenMissileUnit(int32_t typeId) noexcept {
    return IsOneOf(typeId, TroopsTypeId::UniversalHiddenMissile, TroopsTypeId::UniversalHiddenMissileStrong);
}

bool TroopsTypeIdExtensions::IsExclusiveUnit(int32_t typeId) noexcept {
    return IsOneOf(typeId, TroopsTypeId::AirUnit2Exclusive, TroopsTypeId::AirUnit4Exclusive);
}

bool TroopsTypeIdExtensions::IsTrainable(const SceneObjectType& type) {
    return type.IsTroop() && type.SaleableInfo && type.SaleableInfo->Limit != 0 && !type.TroopsInfo->IsStrategy();
}

int32_t TroopsTypeIdExtensions::ToRegular(int32_t typeId) {
    return FormOf(typeId, &StaticTroopsMapData::ToRegular, typeId);
}
// The fallback is -1 and not `typeId`, so that IsGold() and IsMutant() are false for ordinary
// types without such a form. IsGold() is true only if the map leads from a type to itself.
int32_t TroopsTypeIdExtensions::ToGold(int32_t typeId) { return FormOf(typeId, &StaticTroopsMapData::ToGold, -1); }
int32_t TroopsTypeIdExtensions::ToMutant(int32_t typeId) { return FormOf(typeId, &StaticTroopsMapData::ToMutant, -1); }

std::optional<TroopsGroupId> TroopsTypeIdExtensions::GetGroupId(int32_t troopsTypeId) {
    const auto data = StaticData::Current();
    const int32_t* group = data->TroopsIdToGroupIds().Find(ToRegular(troopsTypeId));
    if (!group) return std::nullopt;
    return static_cast<TroopsGroupId>(*group);
}

List<int32_t> TroopsTypeIdExtensions::GetTroopsTypesIdsForGroup(TroopsGroupId groupId) {
    // A type without a group gives an empty optional, which never equals `groupId`, so it is left
    // out. `Infantry` and `Infantry2` count as different groups here.
    return StaticData::Current()
        ->SceneObjectTypes.Where([&](const auto& type) { return type->IsTroop() && GetGroupId(type->Id) == groupId; })
        .Select(&SceneObjectType::Id);
}

TroopsGroupId TroopsTypeIdExtensions::ToRegular(TroopsGroupId groupId) noexcept {
    switch (groupId) {
    case TroopsGroupId::Infantry2: return TroopsGroupId::Infantry;
    case TroopsGroupId::Artillery2: return TroopsGroupId::Artillery;
    case TroopsGroupId::Armoured2: return TroopsGroupId::Armoured;
    case TroopsGroupId::Aerospace2: return TroopsGroupId::Aerospace;
    default: return groupId;
    }
}

}
