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

class AbilityType;
class ConstructionObjInfo;
class DragonResources;
class Hit;
class UserEditGuard;

VANTREL_ENUM(HitType, int32_t, Miss = 0, Normal = 20, Critical = 40)

/// An ability of the player's dragon. It is added when the player starts the research of its first level.
class Ability : public Object {
    VANTREL_OBJECT(Ability)
    int32_t TypeId = 0;
    Ref<ConstructionObjInfo> ConstructionInfo;

    int32_t Level() const;
    bool IsInProgress() const;
    /// Returns the configuration of this ability, or null if the configuration doesn't contain the ability.
    Ref<const vantrel::AbilityType> AbilityType() const;
    void Update(UserEditGuard& user, const Ref<Ability>& other);

private:
    mutable Ref<const vantrel::AbilityType> _type;
};

class UserDragonData : public Object {
    VANTREL_OBJECT(UserDragonData)
    double DragonPoints = 0;
    String DragonName;
    int32_t RenameCount = 0;
    Ref<DragonResources> Resources;
    int32_t MonsterId = 0;
    int32_t HitsCount = 0;
    std::optional<DateTime> LastRefreshTime;
    std::optional<DateTime> HitsRefreshTime;
    List<Ref<Hit>> MonsterHitsList;
    double MonsterMaxHealth = 0;
    int32_t TodayFightsCount = 0;
    List<Ref<Ability>> Abilities;
    Dictionary<int32_t, int32_t> SelectedAbilitiesLevelById;
    std::optional<DateTime> ActivationFinishTime;
    int32_t MaxActiveAbilities = 0;
    int32_t TodayActivationCount = 0;
    double RefreshHitsAcceleration = 0;  // the effect's power when `HitsRefreshTime` was last calculated
    double ResearchAcceleration = 0;  // the effect's power when the research times were last calculated

    void Update(UserEditGuard& user, const Ref<UserDragonData>& other);
};

}
