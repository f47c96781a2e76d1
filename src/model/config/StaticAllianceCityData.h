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
    double DowngradeReturnResourceFactor = 0;
    double DowngradeWhenUpgradeReturnResourcesFactor = 0;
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

    /// Creates the tables that GetTechnologyType() and DowngradeLevels() use. `StaticData` calls this when the
    /// configuration becomes the current one.
    void Cache();

    Ref<const AllianceCityLevelInfo> GetCityLevelInfo(int32_t level) const;
    Ref<const AllianceCityTechnologyType> GetTechnologyType(int32_t id) const {
        return _techTypeById.GetValueOrDefault(id);
    }
    /// Returns the safe levels. Attacks can reduce the level of a city, but not below the safe level that the city has
    /// already reached. For example, if 2 is a safe level, a city of level 4 can't fall below 2.
    const List<int32_t>& DowngradeLevels() const { return _downgradeLevels; }
    /// Returns which of the five pictures of a city belongs to this level, as a number from 0 to 4.
    static int32_t GetCityStateByLevel(int32_t level);
    /// An alliance can buy packs of cash or technology points. Returns the pack with this price and type, or null if
    /// there is none.
    Ref<const AllianceResourcesPack> GetResourcePack(const Resources& price, AllianceResourcePackType type) const;
    /// Returns the packs that contain this currency: cash or technology points.
    List<Ref<const AllianceResourcesPack>> GetResourcePacksByType(AllianceResourcePackType type) const;
    List<Ref<const AllianceResourcesPack>> GetCashPacks() const;
    List<Ref<const AllianceResourcesPack>> GetTechPointsPacks() const;

private:
    Dictionary<int32_t, Ref<const AllianceCityTechnologyType>> _techTypeById;
    List<int32_t> _downgradeLevels;
};

}
