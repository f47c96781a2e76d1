/*
 * Builds the display names of troops and checks whether a selection of troops fits the limits for
 * hiding and for missile strikes. A name takes its level from the technology that upgrades the
 * troop type. The hiding check compares the selection with the room that the troops already in the
 * bunker leave. Both checks return true where no limit applies, so true doesn't mean that troops
 * were selected.
 */
#include "screens/troops/TroopsHelper.h"

#include <cmath>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

/// Red troops are a special form of regular troops. Returns the regular type that belongs to a red type, or null if
/// `typeId` isn't red.
std::optional<int32_t> TroopsHelper::GetRegularTroopIfCurrentRed(int32_t typeId) {
    using enum TroopsTypeId;
    // The numbers of a pair don't match, for example `RedUnit1` belongs to `ArmouredUnit3`, so the
    // regular type can't be calculated from the red one.
    static constexpr std::pair<TroopsTypeId, TroopsTypeId> Reds[] = {
        {RedUnit1, ArmouredUnit3}, {RedUnit2, ArmouredUnit2}, {RedUnit3, ArtilleryUnit1}, {RedUnit4, ArtilleryUnit4},
        {RedUnit5, AirUnit1},      {RedUnit6, AirUnit4},      {RedUnit7, InfantryUnit4},  {RedUnit8, InfantryUnit3}};
    for (const auto& [red, regular] : Reds)
        if (static_cast<int32_t>(red) == typeId) return static_cast<int32_t>(regular);
    return {};
}

// Future troops, and troops whose technology is missing or at level 0, get the plain name without
// a level.
String TroopsHelper::GetTroopNameString(const UserReadGuard& user, const SceneObjectType& type) {
    const auto name = LocalizedText::TextOf(type.Name);
    if (type.TroopsInfo && type.TroopsInfo->IsFutureTroop()) return name;
    const auto technology = GetTroopTech(user, type.Id);
    if (!technology || technology->Level() == 0) return name;
    return Format("{0} {1}", name, Localized("forms-unitShop-level", technology->Level()));
}

// Returns null if no technology upgrades this type or the player doesn't have it, so callers must
// check the result.
Ref<SceneObject> TroopsHelper::GetTroopTech(const UserReadGuard& user, int32_t typeId) {
    const auto& technologies = StaticData::Current()->TroopsUpgradeTechnologiesIds();
    const auto* id = technologies ? technologies.Find(TroopsTypeIdExtensions::ToRegular(typeId)) : nullptr;
    if (!id) return nullptr;
    return user.Technologies().Get().FirstOrDefault(
        [id](const Ref<SceneObject>& technology) { return technology->TypeId == *id; });
}

Limit TroopsHelper::GetMaxAvailableHideTroopsPower(const UserReadGuard& user) {
    // This category needs no ids, so empty settings don't throw here.
    const auto hidden = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInBunker, {});
    return user.Sector().GetBunkerMaxHidePower().Left(std::floor(TroopsWrapper::GetPureTroopsPower(hidden)));
}

bool TroopsHelper::ValidateTroopsPowerLimit(const UserReadGuard& user, const Ref<Troops>& troops) {
    const auto room = GetMaxAvailableHideTroopsPower(user);
    if (!troops || !room) return true;
    // The new power is rounded up, but the hidden power down: 4.2 counts as 5, and 10.6 as 10.
    // With no room left, even a power of 0 is refused.
    return *room > 0 && !room.IsExceededBy(std::ceil(TroopsWrapper::GetPureTroopsPower(troops->CountByType)));
}

// Only missile strikes are limited. A capacity equal to the maximum is still allowed.
bool TroopsHelper::ValidateTroopsCapacityLimit(const Ref<Troops>& troops, TroopsOrderId order) {
    return order != TroopsOrderId::MissileStrike || !troops ||
           troops->Capacity() <= Features()->Unit->MaximumMissileStrikeCapacity;
}

}
