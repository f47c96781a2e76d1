#include "model/alliance/AllianceCityWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/Location.h"
#include "model/player/UserGameData.h"

namespace vantrel {

AllianceCityWrapperReadonly::~AllianceCityWrapperReadonly() = default;

void AllianceCityWrapperReadonly::SetUp() {
    _technology = New<AllianceCityTechnologyWrapper>(Owner());
    AddNested(_technology);
}

AllianceCityTechnologyWrapperReadonly& AllianceCityWrapperReadonly::Technology() const { return *_technology; }

Ref<AllianceCityData> AllianceCityWrapperReadonly::OwnData() const {
    return Alliance() ? Alliance()->GameData->AllianceCityData : nullptr;
}

Ref<LocationCityData> AllianceCityWrapperReadonly::CityData() const {
    const auto& user = GameData().AllianceData;
    const auto own = OwnData();
    const bool hasCity = user && user->AllianceId && own && own->AllianceCityId && _city && _city->IsAllianceCity();
    return hasCity ? _city->GameData->AllianceCityData : nullptr;
}

int32_t AllianceCityWrapperReadonly::Level() const {
    const auto city = CityData();
    return city ? city->Level : 0;
}
int32_t AllianceCityWrapperReadonly::HighestLevel() const {
    const auto city = CityData();
    return city ? city->HighestLevel : 0;
}

bool AllianceCityWrapperReadonly::IsAllianceCityUpgrading() const {
    const auto city = CityData();
    return city && OwnData()->AllianceCityUpgrading && city->UpgradeStartTime && city->UpgradeFinishTime;
}

Dictionary<int32_t, int32_t> AllianceCityWrapperReadonly::EnemyDowngrades() const {
    auto downgrades = Dictionary<int32_t, int32_t>::New();
    if (HasAllianceCity() && OwnData()->EnemyDowngrades)
        for (const auto& downgrade : OwnData()->EnemyDowngrades) downgrades.Add(downgrade.Key, downgrade.Value);
    return downgrades;
}

Ref<AllianceResources> AllianceCityWrapperReadonly::Resources() const {
    return HasAllianceCity() && OwnData()->Resources ? OwnData()->Resources->Clone() : New<AllianceResources>();
}

bool AllianceCityWrapperReadonly::HasCityPermissions() const {
    if (!HasAllianceCity()) return false;
    const auto rank = GameData().AllianceData->RankId;
    if (rank == AllianceMemberRankId::Leader) return true;
    const auto& own = Alliance()->GameData->PermissionData;
    const auto byRank = own ? own->PermissionByRank : StaticData::Current()->AllianceData->PermissionByRank;
    if (!byRank || !rank) return false;
    const int32_t permissions = byRank.GetValueOrDefault(static_cast<int32_t>(*rank));
    return (permissions & static_cast<int32_t>(AlliancePermissionType::AllianceCity)) != 0;
}

void AllianceCityWrapper::UpdateCity(const Ref<Location>& city) {
    if (_city && city)
        _city->GameData = city->GameData;
    else
        _city = city;
}

}
