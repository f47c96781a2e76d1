/*
 * Looks up the city size; the fallback of 1 makes GetCityRect() cover just the centre cell.
 */
#include "model/map/CityPositionExtensions.h"

#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"

namespace vantrel {

int32_t CityPositionExtensions::CitySize() {
    const auto& cities = StaticData::Current()->AllianceCityData;
    return cities ? cities->CitySize : 1;
}

}
