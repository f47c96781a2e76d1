#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class AllianceCityLevelInfo;
class AllianceCityTechnologyType;
class AllianceResourcesPack;
class LocalizedText;
class Resources;
enum class AllianceResourcePackType : int32_t;

class StaticAllianceCityData : public Object {
    VANTREL_OBJECT(StaticAllianceCityData)
    Ref<const LocalizedText> DefaultName;
    List<Ref<const AllianceCityTechnologyType>> TechnologyTypes;
    List<Ref<const AllianceCityLevelInfo>> CityLevelInfos;
    Ref<const Resources> RenamePrice;
    double BonusEffectDelaySeconds = 0;
    double DowngradeReturnResourceCoeff = 0;
    double DowngradeWhenUpgradeReturnResourcesCoeff = 0;
    double AllianceCityProtectionPeriodHours = 0;
    double AllianceCityTeleportationPeriodHours = 0;
    double DowngradeBlockingPeriodHours = 0;
    double AllianceCashPriceCrystals = 0;
    double AllianceTechPointsPriceCrystals = 0;
    double MinimalAllianceAgeDays = 0;
    int32_t CityBlockSize = 0;
    int32_t CitySize = 0;
    int32_t DefaultCityLevel = 0;
    int32_t MemberRequiredCount = 0;
    int32_t CityMapSquareSize = 0;
    List<Ref<const AllianceResourcesPack>> ResourcePacks;

    /// Builds the lookups; run when the configuration becomes the current one.
    void Cache();

    Ref<const AllianceCityLevelInfo> GetCityLevelInfo(int32_t level) const;
    Ref<const AllianceCityTechnologyType> GetTechnologyType(int32_t id) const {
        return _techTypeById.GetValueOrDefault(id);
    }
    /// The levels that a city can fall back to.
    const List<int32_t>& DowngradeLevels() const { return _downgradeLevels; }
    /// Which of its five looks a city has.
    static int32_t GetCityStateByLevel(int32_t level);
    /// The pack with exactly that content and price.
    Ref<const AllianceResourcesPack> GetResourcePack(const Resources& price, AllianceResourcePackType type) const;
    /// The packs that hold at least that.
    List<Ref<const AllianceResourcesPack>> GetResourcePacksByType(AllianceResourcePackType type) const;
    List<Ref<const AllianceResourcesPack>> GetCashPacks() const;
    List<Ref<const AllianceResourcesPack>> GetTechPointsPacks() const;

private:
    Dictionary<int32_t, Ref<const AllianceCityTechnologyType>> _techTypeById;
    List<int32_t> _downgradeLevels;
};

}
