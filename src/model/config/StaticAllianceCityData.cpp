#include "model/config/StaticAllianceCityData.h"

#include "base/HashSet.h"
#include "base/Register.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(StaticAllianceCityData, Object,
    FIELD(DefaultName, "n"),
    FIELD(TechnologyTypes, "t"),
    FIELD(CityLevelInfos, "c"),
    FIELD(RenamePrice, "p"),
    FIELD(BonusEffectDelaySeconds, "b"),
    FIELD(DowngradeReturnResourceFactor, "dc"),
    FIELD(DowngradeWhenUpgradeReturnResourcesFactor, "duc"),
    FIELD(AllianceCityProtectionPeriodHours, "pp"),
    FIELD(AllianceCityTeleportationPeriodHours, "tp"),
    FIELD(DowngradeBlockingPeriodHours, "dp"),
    FIELD(AllianceCashPriceCrystals, "s"),
    FIELD(AllianceTechPointsPriceCrystals, "h"),
    FIELD(MinimalAllianceAgeDays, "m"),
    FIELD(CityBlockSize, "bs"),
    FIELD(CitySize, "ss"),
    FIELD(DefaultCityLevel, "dl"),
    FIELD(MemberRequiredCount, "mrc"),
    FIELD(CityMapSquareSize, "ms"),
    FIELD(ResourcePacks, "arp"))

/// Attacks can reduce (downgrade) the level of a city, but not below the safe level that it has already reached. For
/// example, if 2 is a safe level, a city of level 4 can't fall below 2. `MinDowngradeLevel` is the safe level that a
/// city of this level has reached. `_downgradeLevels` lists each safe level once.
void StaticAllianceCityData::Cache() {
    _techTypeById = TechnologyTypes ? TechnologyTypes.ToDictionary(&AllianceCityTechnologyType::Id)
                                    : Dictionary<int32_t, Ref<const AllianceCityTechnologyType>>::New();
    _downgradeLevels = List<int32_t>::New();
    if (CityLevelInfos)
        _downgradeLevels = CityLevelInfos.Select(&AllianceCityLevelInfo::MinDowngradeLevel)
                               .Where([](int32_t level) { return level != 0; })  // 0: no safe level was reached yet
                               .Distinct();
}

Ref<const AllianceCityLevelInfo> StaticAllianceCityData::GetCityLevelInfo(int32_t level) const {
    return level >= 1 && level <= CityLevelInfos.Count() ? CityLevelInfos[level - 1] : nullptr;
}

int32_t StaticAllianceCityData::GetCityStateByLevel(int32_t level) {
    if (level < 0 || level > 16) return 4;
    return level == 0 ? 0 : (level - 1) / 4;
}

Ref<const AllianceResourcesPack> StaticAllianceCityData::GetResourcePack(const Resources& price,
                                                                         AllianceResourcePackType type) const {
    if (!ResourcePacks) return nullptr;
    return ResourcePacks.FirstOrDefault(
        [&](const auto& pack) { return pack->GetPackType() == type && pack->Price->Equals(price); });
}

List<Ref<const AllianceResourcesPack>> StaticAllianceCityData::GetResourcePacksByType(
    AllianceResourcePackType type) const {
    if (ResourcePacks.IsNullOrEmpty()) return nullptr;
    return ResourcePacks.Where([type](const auto& pack) { return HasFlag(pack->GetPackType(), type); });
}

List<Ref<const AllianceResourcesPack>> StaticAllianceCityData::GetCashPacks() const {
    return GetResourcePacksByType(AllianceResourcePackType::Cash);
}

List<Ref<const AllianceResourcesPack>> StaticAllianceCityData::GetTechPointsPacks() const {
    return GetResourcePacksByType(AllianceResourcePackType::TechPoints);
}

}
