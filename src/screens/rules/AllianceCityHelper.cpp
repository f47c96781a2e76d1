/*
 * Picks the picture index of an alliance's city: 0 without configured city data, else that of the
 * skin while it lasts, else one by level.
 */
#include "screens/rules/AllianceCityHelper.h"

#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

int32_t AllianceCityHelper::GetCityStateIndex(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    if (!StaticData::Current()->AllianceCityData) return 0;
    const auto skin = city->CityInfo->ActiveSkin;
    // A skin without a duration doesn't end. One active from 1000 for 500 still counts at 1499,
    // but no longer at 1500.
    if (skin && (!skin->Duration || skin->ActiveFrom + *skin->Duration > user.Normalization().Time())) return skin->ClientSkinTypeId();
    return StaticAllianceCityData::GetCityStateByLevel(city->CityInfo->Level);
}

}
