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

class DragonWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DragonWrapper.OnChanged"};

    bool HasData() const;
    /// Returns the dragon's data. It is empty if the player has no dragon.
    const UserDragonData& Data() const;

    bool IsEnough(const DragonResources& price) const;
    bool IsEnough(const AbilityImprovementPrice& price) const;

    // Research of abilities. The code is in `DragonAbilities.cpp`.

    /// Returns the configuration of an ability, or null if the type is unknown.
    static Ref<const AbilityType> GetAbilityType(int32_t typeId);
    /// Returns the dragon's ability of this type, or null if the player has never started to research it.
    Ref<Ability> GetAbility(int32_t typeId) const;
    /// Returns a copy of the price for the ability's next level, or null if the player has its last level.
    Ref<AbilityImprovementPrice> GetUpgradePrice(const AbilityType& type) const;
    bool IsEnoughResourcesForUpgrade(const AbilityType& type) const;
    TimeSpan GetAbilityImprovementTime(const AbilityTypeLevelInfo& info) const;
    /// Returns the abilities that the player must research before this one. Returns null if `typeId` is unknown.
    List<Ref<const RequiredAbility>> GetRequiredAbilities(int32_t typeId) const;
    /// Returns true if other abilities must be researched first, or if the type is unknown.
    bool HasRequired(int32_t typeId) const;
    /// Returns true if the player hasn't researched the required ability up to the required level yet.
    bool IsRequired(const RequiredAbility& required) const;
    /// Returns true if no research is in progress and the player can pay for at least one ability.
    bool CanResearchAbilityNow() const;

    // Abilities that the player has selected. An activation makes them work for a limited time.

    /// Returns true while the selected abilities work.
    bool IsActive() const;
    /// Returns the type ids of the selected abilities, or null if the player has never selected any.
    List<int32_t> SelectedAbilities() const;
    Ref<DragonResources> GetActivationPrice(const List<int32_t>& typeIds) const;
    /// Returns the abilities that the player can select. Some abilities have a better version. If `checkIfHidden` is
    /// true, leaves out an ability when its better version is researched.
    List<Ref<Ability>> GetActivatableAbilities(bool checkIfHidden) const;

    // The fight against a monster.

    /// Returns how much damage the monster can still take.
    double GetCurrentMonsterHealth() const;
    /// Returns the dragon points that the player gets for killing the monster.
    double BattleRewardPoints() const;
    /// Returns true if the dragon has hits left and can fight another monster today.
    bool HasBattle() const;
    /// Returns how long the dragon needs to recover its hits.
    TimeSpan GetHitsRefreshPeriod() const;
    /// Returns the seconds until the dragon has recovered its hits. The result is negative if that time has passed.
    double GetLeftHitsRefreshSeconds() const;
    /// Returns the seconds until new fights are available. This happens at midnight, server time.
    double GetLeftBattlesRefreshSeconds() const;

    // Functions that change the player's state.

    /// Returns the dragon's data for changes. Creates a dragon if the player has none.
    UserDragonData& Edit();
    void AddResources(const AbilityImprovementPrice& price) { ChangeResources(price, 1); }
    void SubtractResources(const AbilityImprovementPrice& price) { ChangeResources(price, -1); }

    /// Some abilities have a better version. If the player has selected an ability and its better version is
    /// researched, selects the better version instead.
    void UpdateSelectedAbilities();
    // Effects can shorten the research of abilities, and the time until the dragon gets new hits. Call these functions
    // after such an effect has begun or ended at `time`. They change when the research or the waiting time ends.
    void UpdateAbilitiesAcceleration(DateTime time);
    void UpdateHitsRefreshTime(DateTime time);

    /// Makes the next hit against the monster and returns it. The next request will report the hit to the server.
    /// Returns null if the dragon has no hits left, or if the monster is dead.
    Ref<Hit> TryMakeHit();
    // PurgeHits() returns how many hits the next request must report, and then starts to count from 0 again. It returns
    // an empty value if there are no new hits. If the request fails, UndoPurgeHits() adds its hits to the count again.
    std::optional<int32_t> PurgeHits();
    void UndoPurgeHits(int32_t hits) { _hitsMade += hits; }
    /// Call this after the server has replaced the player's state. The new state lacks the hits that were not reported
    /// yet, so this function makes them again.
    void ApplyHits();

private:
    /// Shortens a duration by the player's active effects of this type.
    TimeSpan Accelerate(TimeSpan time, EffectTypeId typeId) const;
    void ChangeResources(const AbilityImprovementPrice& price, int32_t sign);
    Ref<Hit> MakeHit();  // doesn't count the hit for the next report

    int32_t _hitsMade = 0;  // hits that were not yet reported to the server
};

}
