#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class Resources;
enum class TroopsKindId : int32_t;
enum class TroopsTypeId : int32_t;

VANTREL_FLAGS(TargetTypes, int32_t, User = 1, Mine = 2, Tower = 4, RaidLocation = 8, City = 16, All = 31)

/// Says how well troops defend against one group of attackers, for example against infantry.
class DefenceItem : public Object {
    VANTREL_OBJECT(DefenceItem)
    vantrel::TroopsGroupId TroopsGroupId{};
    double Defence = 0;
};

class BattleParameters : public Object {
    VANTREL_OBJECT(BattleParameters)
    double Attack = 0;
    List<Ref<const DefenceItem>> Defence;

    double GetDefence(vantrel::TroopsGroupId group) const;
    double GetAverageDefence() const;
    double GetTopDefence() const;
};

class BattleBehaviour : public Object {
    VANTREL_OBJECT(BattleBehaviour)
    bool AbsoluteLosses = false;
    bool CivilUnit = false;
};

class SupportItem : public Object {
    VANTREL_OBJECT(SupportItem)
    vantrel::TroopsTypeId TroopsTypeId{};
    double Bonus = 0;
};

/// Strategic units make other troops stronger. This class contains their bonuses for these troops. `Capacity` is the
/// number of troops that one strategic unit can support.
class SupportParameters : public Object {
    VANTREL_OBJECT(SupportParameters)
    int32_t Capacity = 0;
    List<Ref<const SupportItem>> Attack;
    List<Ref<const SupportItem>> Intelligence;
    List<Ref<const SupportItem>> Defence;

    /// Returns `Attack`, `Defence` and `Intelligence`, without those lists that are null.
    List<List<Ref<const SupportItem>>> GetSupportGroupLists() const;
    List<Ref<const SupportItem>> GetAllSupportedGroups() const;
    List<vantrel::TroopsTypeId> GetSupportedGroup(TroopsKindId kind) const;
    /// Returns true if this strategic unit makes any other troops stronger. `troopsTypeId` isn't used, so this doesn't
    /// mean that the unit supports this type.
    bool Supports(vantrel::TroopsTypeId troopsTypeId) const;
    int32_t GetSupportedGroupsCount() const { return GetSupportGroupLists().Count(); }
    int32_t GetSupportedGroupsCount(vantrel::TroopsTypeId) const { return GetSupportedGroupsCount(); }
    int32_t GetSupportersGroupIdsCount() const;
    double MaxAttack() const { return Max(Attack); }
    double MaxDefence() const { return Max(Defence); }
    double MaxIntelligence() const { return Max(Intelligence); }

private:
    double Max(const List<Ref<const SupportItem>>& items) const;
};

class MissileInfo : public Object {
    VANTREL_OBJECT(MissileInfo)
    TargetTypes AllowedTargetTypes{};
    bool Hidden = false;
};

class TroopsLevelInfo : public Object {
    VANTREL_OBJECT(TroopsLevelInfo)
    Ref<const vantrel::Resources> Resources;
    Ref<const vantrel::BattleParameters> BattleParameters;
    Ref<const vantrel::BattleBehaviour> BattleBehaviour;
    double Speed = 0;
    double ResourcesCapacity = 0;
    double Antigen = 0;
    double DefencePoints = 0;
    double AttackPoints = 0;
};

class TroopsTypeInfo : public Object, public LeveledTypeInfo<TroopsLevelInfo> {
    VANTREL_OBJECT(TroopsTypeInfo)
    TroopsGroupId GroupId{};
    TroopsKindId KindId{};
    Ref<const vantrel::SupportParameters> SupportParameters;
    int32_t DiePriority = 0;
    Ref<const vantrel::MissileInfo> MissileInfo;

    /// Returns the speed, the power and the other values of these troops, or null if they have none. Troops have only
    /// one level in the configuration.
    Ref<const TroopsLevelInfo> Stats() const { return GetLevelInfo(1); }
    bool IsStrategy() const noexcept { return SupportParameters != nullptr; }
    bool IsTrap() const noexcept { return GroupId == TroopsGroupId::Traps; }
    /// Returns true for the infantry, armoured troops, artillery and aerospace troops of the future city. Returns false
    /// for its robots, which belong to a group of their own.
    bool IsFutureTroop() const noexcept;
};

}
