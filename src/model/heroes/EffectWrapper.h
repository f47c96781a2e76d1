#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class EffectItem;
class Unit;
class UserEditGuard;
enum class BlackMarketItemId : int32_t;
enum class BoostTypeId : int32_t;
enum class EffectSource : int32_t;
enum class EffectTypeId : int32_t;

/// The player's timed effects. One is active until the state is advanced to its end.
class EffectWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnEffectsChanged{"EffectWrapper.OnChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<EffectItem>> EffectItems() const;
    /// With the construction data's boosts; none at all before the player's first effect.
    List<Ref<EffectItem>> GetAllEffects(bool includeDragonEffects = true, bool includeTempSectorEffect = true) const;
    List<Ref<EffectItem>> GetAllActiveEffects(bool includeDragonEffects, bool includeTempSectorEffect,
                                              const List<EffectSource>& ignorableSources = nullptr) const;
    List<Ref<EffectItem>> GetActiveEffects(int64_t targetUserId) const;
    List<Ref<EffectItem>> GetActiveEffectsAppliedToCurrentUser() const;

    // Null when there is none.
    Ref<EffectItem> GetActiveEffect(EffectTypeId typeId, int64_t targetUserId) const;
    Ref<EffectItem> GetActiveEffectForCurrentUser(EffectTypeId typeId) const;
    /// Only from the sources, and from the item if one is given; or, with `unlessThisSource`, only any other.
    Ref<EffectItem> GetActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                                  std::optional<int32_t> sourceItemId, bool unlessThisSource) const;
    bool IsActiveEffectForCurrentUser(EffectTypeId typeId) const { return !!GetActiveEffectForCurrentUser(typeId); }
    bool IsActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                      std::optional<int32_t> sourceItemId = {}) const {
        return !!GetActiveEffectForCurrentUser(typeId, sourceMask, sourceItemId, false);
    }
    /// What all active effects of the type add up to, whomever they target. Resource boosts count too.
    double GetPowerEffect(EffectTypeId typeId) const;
    /// Only of those from the sources, and from the item if one is given; or, with `unlessThisSource`, of all others.
    double GetPowerEffect(EffectTypeId typeId, EffectSource sourceMask, std::optional<int32_t> sourceItemId,
                          bool unlessThisSource) const;
    // More power of troops, in percent, with the dragon's.
    double GetAttackPowerBonus() const;
    double GetDefensePowerBonus() const;
    /// Of the sector's defence.
    double GetDragonSectorDeffencePowerBonus() const;
    Dictionary<EffectTypeId, double> GetPowerEffectsByTypes(const List<EffectTypeId>& typeIds) const;
    /// Those that speed training up.
    static const List<EffectTypeId>& TroopsTrainingBoostEffects();
    /// The construction data's boosts as effects.
    const List<Ref<EffectItem>>& GetAdditionalEffects() const;
    /// Of those that can be used some times, the one whose turn it is; null when none is left.
    Ref<EffectItem> GetActiveEffectWithUsagesForCurrentUser(EffectTypeId typeId, EffectSource source) const;
    bool CanUseEffect(EffectTypeId typeId, EffectSource source) const {
        return GetActiveEffectWithUsagesForCurrentUser(typeId, source) != nullptr;
    }

protected:
    bool IsActive(const EffectItem& effect) const;
    bool IsActive(const EffectItem& effect, EffectTypeId typeId, int64_t targetUserId) const;

    mutable bool AdditionalEffectsIsDirty = true;

private:
    mutable List<Ref<EffectItem>> _additionalEffects;
};

class EffectWrapper : public EffectWrapperReadonly {
public:
    using EffectWrapperReadonly::EffectWrapperReadonly;

    /// Ends the effects whose time is over by then. The player's own stay, to be shown; gives the items they came from.
    List<BlackMarketItemId> RemoveOrDeactivateOutdatedStates(DateTime currentTime);
    /// Takes over what the server made: a new effect, or more of one that runs.
    void AddOrMergeEffect(const Ref<EffectItem>& effect);
    /// Uses one up, once, and gives it. Null when there is none.
    Ref<EffectItem> TryUseEffect(EffectTypeId typeId, EffectSource source);
    void UndoEffectUsage(const EffectItem& effect);
    /// The player's troops leave to rob.
    void HandleRobberyBonus();
    /// Who goes out to fight other players gives up his full protection.
    void Sent(const Unit& unit);
    void Remove(EffectTypeId typeId, int64_t ownerUserId, int64_t targetUserId, bool activeEffectsOnly);
    /// The player's own on himself; those that don't tell their source, too.
    void RemoveWithSources(EffectTypeId typeId, EffectSource source, bool activeEffectsOnly);
    /// What is over isn't shown any more.
    void RemoveOutdatedStates();
    /// The player's effects have changed: whatever depends on them goes on as they are now, from `time` on.
    void UpdateDependents(UserEditGuard& user, DateTime time);
    /// After every change of the construction data's boosts, which are effects too.
    void MarkAsDirtyAdditionalEffects() {
        AdditionalEffectsIsDirty = true;
        OnEffectsChanged.Enqueue();
    }

private:
    /// The one that a new effect takes the place of: one that has ended, or, when as many run as may, the last of
    /// these. Null when it is to run beside the others.
    Ref<EffectItem> FindActiveEffect(const EffectItem& effect) const;
    template <class Test>
    void RemoveWhere(bool activeEffectsOnly, Test test);
};

}
