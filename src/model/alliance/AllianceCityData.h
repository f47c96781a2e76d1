#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AllianceResources;
enum class AllianceMissionStatsType : int32_t;

VANTREL_FLAGS(CityPermissions, int32_t, None = 0, Rename = 1)

class CityUpgradeItem : public Object {
    VANTREL_OBJECT(CityUpgradeItem)
    int64_t UserId = 0;
    int32_t ToLevel = 0;
};

class CityDowngradeItem : public Object {
    VANTREL_OBJECT(CityDowngradeItem)
    int32_t FromLevel = 0;
};

class CityCancelUpgradeItem : public Object {
    VANTREL_OBJECT(CityCancelUpgradeItem)
    int32_t ToLevel = 0;
};

class CityTechnologyUpgradeItem : public Object {
    VANTREL_OBJECT(CityTechnologyUpgradeItem)
    int32_t TechnologyTypeId = 0;
    int32_t ToLevel = 0;
};

class QuestBonusObtainItem : public Object {
    VANTREL_OBJECT(QuestBonusObtainItem)
    String TournamentName;
};

class MissionBonusObtainItem : public Object {
    VANTREL_OBJECT(MissionBonusObtainItem)
    AllianceMissionStatsType MissionStatsType{};
};

class ResourcesBuyItem : public Object {
    VANTREL_OBJECT(ResourcesBuyItem)
    int64_t UserId = 0;
};

/// An entry in the history of the alliance's resources. It says how much the alliance has received or spent, and why.
/// For example, if the alliance has paid for an upgrade of its city, `CityUpgrade` is set and the members for other
/// reasons are null.
class AllianceResourcesHistoryItem : public Object {
    VANTREL_OBJECT(AllianceResourcesHistoryItem)
    int64_t TransactionId = 0;
    Ref<AllianceResources> Resources;
    DateTime Time;
    bool Cancelled = false;
    Ref<CityUpgradeItem> CityUpgrade;
    Ref<CityDowngradeItem> CityDowngrade;
    Ref<CityCancelUpgradeItem> CityCancelUpgrade;
    Ref<CityTechnologyUpgradeItem> CityTechnologyUpgrade;
    Ref<QuestBonusObtainItem> QuestBonusObtain;
    Ref<MissionBonusObtainItem> MissionBonusObtain;
    Ref<ResourcesBuyItem> ResourcesBuy;

    void LogCityCancelUpgrade(int32_t toLevel);
    void LogCityDowngrading(int32_t fromLevel);
};

class AllianceResourcesHistory : public Object {
    VANTREL_OBJECT(AllianceResourcesHistory)
    List<Ref<AllianceResourcesHistoryItem>> Items;
    int64_t LastTransactionId = 0;
    List<int32_t> PrototypeIds;

    static constexpr int32_t HistoryItemsLimit = 100;

    /// Adds an entry, and removes the oldest one if the list is too long. Returns the new entry, to which the caller
    /// adds the reason of the change.
    Ref<AllianceResourcesHistoryItem> Add(Ref<AllianceResources> change);
};

/// The alliance's data about its city. The city itself is a `Location`.
class AllianceCityData : public Object {
    VANTREL_OBJECT(AllianceCityData)
    std::optional<int64_t> AllianceCityId;
    CityPermissions Permissions = CityPermissions::Rename;
    Ref<AllianceResources> Resources;
    Ref<AllianceResourcesHistory> ResourcesHistory;
    List<int64_t> PermittedUserIds = List<int64_t>::New();
    /// Before some upgrades of its city, the alliance must downgrade cities of enemies. This counts these downgrades by
    /// the level to which the enemy city fell. For example, {3: 2} means that two cities fell to level 3.
    Dictionary<int32_t, int32_t> EnemyDowngrades = Dictionary<int32_t, int32_t>::New();
    bool AllianceCityUpgrading = false;

    // Functions that change the alliance's resources and add an entry to the history. The caller must set the reason of
    // the change in the returned entry. If `change` is empty, they do nothing and return null.
    Ref<AllianceResourcesHistoryItem> AddResources(const AllianceResources& change);
    Ref<AllianceResourcesHistoryItem> SubtractResources(const AllianceResources& change);
};

}
