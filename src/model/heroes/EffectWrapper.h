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

/// The player's timed effects, such as a shield or faster training. An effect is active if it ends after
/// `NormalizationTime`. This is the time for which the player's state was last computed, so it can be earlier than the
/// current time.
class EffectWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnEffectsChanged{"EffectWrapper.OnChanged"};

    bool HasData() const;
    /// Returns the player's timed effects. Never null.
    List<Ref<EffectItem>> EffectItems() const;
    /// Returns the player's effects, and also the boosts for production and upkeep from `ConstructionData`. Careful:
    /// until the player has had a first effect, HasData() is false and the list is empty, even if there are boosts.
    List<Ref<EffectItem>> GetAllEffects(bool includeDragonEffects = true, bool includeSkinEffects = true) const;
    List<Ref<EffectItem>> GetAllActiveEffects(bool includeDragonEffects, bool includeSkinEffects,
                                              const List<EffectSource>& ignorableSources = nullptr) const;
    List<Ref<EffectItem>> GetActiveEffects(int64_t targetUserId) const;
    List<Ref<EffectItem>> GetActiveEffectsAppliedToCurrentUser() const;

    /// Returns the active effect of this type on a player, or null if there is none.
    Ref<EffectItem> GetActiveEffect(EffectTypeId typeId, int64_t targetUserId) const;
    Ref<EffectItem> GetActiveEffectForCurrentUser(EffectTypeId typeId) const;
    /// Returns an active effect of this type on the player, or null if there is none. The effect must come from the
    /// given sources and, if `sourceItemId` is set, from this item. If `unlessThisSource` is true, such effects are
    /// ignored instead, and the result is any other effect of this type.
    Ref<EffectItem> GetActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                                  std::optional<int32_t> sourceItemId = {},
                                                  bool unlessThisSource = false) const;
    bool IsActiveEffectForCurrentUser(EffectTypeId typeId) const { return !!GetActiveEffectForCurrentUser(typeId); }
    bool IsActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                      std::optional<int32_t> sourceItemId = {}) const {
        return !!GetActiveEffectForCurrentUser(typeId, sourceMask, sourceItemId);
    }
    /// Returns the total power of all active effects of this type. Includes the boosts for production and upkeep.
    /// Careful: the result also includes effects that the player has used on other players, because this function
    /// checks only the type.
    double GetPowerEffect(EffectTypeId typeId) const;
    /// Returns the total power of the active effects of this type that come from the given sources and, if given, from
    /// the given item. If `unlessThisSource` is true, such effects are ignored, and all others of this type are
    /// counted.
    double GetPowerEffect(EffectTypeId typeId, EffectSource sourceMask, std::optional<int32_t> sourceItemId,
                          bool unlessThisSource) const;
    // Return by how many percent effects raise the power of the player's troops. The dragon's effects are included.
    double GetAttackPowerBonus() const;
    double GetDefencePowerBonus() const;
    /// Returns by how many percent the dragon strengthens the defence of the base.
    double GetDragonSectorDefencePowerBonus() const;
    Dictionary<EffectTypeId, double> GetPowerEffectsByTypes(const List<EffectTypeId>& typeIds) const;
    /// Returns the types of effects that accelerate the training of troops.
    static const List<EffectTypeId>& TroopsTrainingBoostEffects();
    /// Returns the boosts for production and upkeep from `ConstructionData` in the form of effects.
    const List<Ref<EffectItem>>& GetAdditionalEffects() const;
    /// Some effects can be used only a limited number of times. Returns the effect that will be used next, or null if
    /// no uses are left.
    Ref<EffectItem> GetActiveEffectWithUsagesForCurrentUser(EffectTypeId typeId, EffectSource source) const;
    bool CanUseEffect(EffectTypeId typeId, EffectSource source) const {
        return GetActiveEffectWithUsagesForCurrentUser(typeId, source) != nullptr;
    }

    /// Ends the effects that have expired at `currentTime`. Effects that the player has started stay in the list until
    /// the player hides them. Returns the ids of the items that had started them.
    List<BlackMarketItemId> RemoveOrDeactivateOutdatedStates(DateTime currentTime);
    /// Adds an effect that the server has created, or merges it into the running effect that it prolongs.
    void AddOrMergeEffect(const Ref<EffectItem>& effect);
    /// Uses an effect once and returns it. Returns null if there is no such effect with uses left.
    Ref<EffectItem> TryUseEffect(EffectTypeId typeId, EffectSource source);
    void UndoEffectUsage(const EffectItem& effect);
    /// An effect can increase the loot of a limited number of robberies. Call this when troops leave for a robbery, so
    /// that one robbery less remains.
    void HandleRobberyBonus();
    /// A player who attacks others loses the protection from attacks. Call this when `unit` leaves. If the unit will
    /// attack, rob or occupy a target, this ends the effect `UserFullProtection`.
    void Sent(const Unit& unit);
    void Remove(EffectTypeId typeId, int64_t ownerUserId, int64_t targetUserId, bool activeEffectsOnly);
    /// Removes the effects of this type that the player has used on themselves and that come from `source`. Some
    /// effects don't store their source. These are removed too.
    void RemoveWithSources(EffectTypeId typeId, EffectSource source, bool activeEffectsOnly);
    /// Removes the ended effects, which the player could still see in the list until now.
    void RemoveOutdatedStates();
    /// Call this after effects have changed at `time`. Updates everything that effects speed up: construction,
    /// research, resource conversion and the dragon.
    void UpdateDependents(UserEditGuard& user, DateTime time);
    /// The boosts in `ConstructionData` count as effects too. Call this after each change of these boosts, so that
    /// GetAdditionalEffects() reads them again.
    void MarkAsDirtyAdditionalEffects() {
        _additionalEffectsAreOutdated = true;
        OnEffectsChanged.Enqueue();
    }

private:
    bool IsActive(const EffectItem& effect) const;
    bool IsActive(const EffectItem& effect, EffectTypeId typeId, int64_t targetUserId) const;
    /// Returns the entry in the player's list that the new `effect` overwrites, for example the effect that it
    /// prolongs. Returns null if `effect` needs a new entry.
    Ref<EffectItem> FindEffectToOverwrite(const EffectItem& effect) const;
    template <class Test>
    void RemoveWhere(bool activeEffectsOnly, Test test);

    mutable List<Ref<EffectItem>> _additionalEffects;
    mutable bool _additionalEffectsAreOutdated = true;
};

}
