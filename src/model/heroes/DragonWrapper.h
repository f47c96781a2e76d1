#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Ability;
class AbilityImprovementPrice;
class AbilityType;
class AbilityTypeLevelInfo;
class DragonResources;
class Hit;
class RequiredAbility;
class UserDragonData;
enum class EffectTypeId : int32_t;

class DragonWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DragonWrapper.OnChanged"};

    bool HasData() const;
    /// An empty record when the player has no dragon.
    const UserDragonData& Data() const;

    bool IsEnough(const DragonResources& price) const;
    bool IsEnough(const AbilityImprovementPrice& price) const;

    // Research of abilities, in `DragonAbilities.cpp`.

    /// Null for an unknown one.
    static Ref<const AbilityType> GetAbilityType(int32_t typeId);
    /// Null when it was never begun.
    Ref<Ability> GetAbility(int32_t typeId) const;
    /// Of the next level; the caller's own. Null after the last one.
    Ref<AbilityImprovementPrice> GetUpgradePrice(const AbilityType& type) const;
    bool IsEnoughResourcesForUpgrade(const AbilityType& type) const;
    TimeSpan GetAbilityImprovementTime(const AbilityTypeLevelInfo& info) const;
    /// What the first level still lacks; absent for an unknown type.
    List<Ref<const RequiredAbility>> GetRequiredAbilities(int32_t typeId) const;
    /// Whether it lacks anything, or is unknown.
    bool HasRequired(int32_t typeId) const;
    bool IsRequired(const RequiredAbility& required) const;
    /// Nothing is being researched, and something could be paid.
    bool CanResearchAbilityNow() const;

    // Abilities that are chosen and work for a while.

    bool IsActive() const;
    /// By their types; absent when nothing was ever chosen.
    List<int32_t> SelectedAbilities() const;
    Ref<DragonResources> GetActivationPrice(const List<int32_t>& typeIds) const;
    /// With `checkIfHidden`, without those that a better one has replaced.
    List<Ref<Ability>> GetActivableAbilities(bool checkIfHidden) const;

    // The fight against a monster.

    /// The damage that is still to come.
    double GetCurrentMonsterHealth() const;
    /// Points for killing it.
    double BattleRewardPoints() const;
    bool HasBattle() const;
    /// How long the dragon needs to recover.
    TimeSpan GetHitsRefreshPeriod() const;
    /// Below 0 when it could have recovered already.
    double GetLeftHitsRefreshSeconds() const;
    /// Until there are new fights, at midnight of the server.
    double GetLeftBattlesRefreshSeconds() const;

private:
    /// With the effects of that type.
    TimeSpan Accelerate(TimeSpan time, EffectTypeId typeId) const;
};

class DragonWrapper : public DragonWrapperReadOnly {
public:
    using DragonWrapperReadOnly::DragonWrapperReadOnly;

    /// The record to change. The player gets a dragon if he has none.
    UserDragonData& Edit();
    void AddResources(const AbilityImprovementPrice& price) { ChangeResources(price, 1); }
    void SubstractResources(const AbilityImprovementPrice& price) { ChangeResources(price, -1); }

    /// Abilities that were chosen give way to those that surpass them, once they are researched.
    void UpdateSelectedAbilities();
    // After a change of the effects that speed research and recovery up.
    void UpdateAbilitiesAcceleration(DateTime time);
    void UpdateHitsRefreshTime(DateTime time);

    /// Gives the one dealt; null when none is left.
    Ref<Hit> TryMakeHit();
    // The server is told how many were made with the next request.
    std::optional<int32_t> PurgeHits();
    void UndoPurgeHits(int32_t hits) { _hitsMade += hits; }
    void ApplyHits();

private:
    void ChangeResources(const AbilityImprovementPrice& price, int32_t sign);
    Ref<Hit> MakeHit();

    int32_t _hitsMade = 0;  // that the server wasn't told of
};

}
