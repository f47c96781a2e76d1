#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResurrectionKit;
class Troops;
class TroopsHealing;
enum class LossesType : int32_t;
enum class SceneLayer : int32_t;

/// Reads the data of the hospital. Lost troops are stored in kits, one for each battle, until the player brings them
/// back or the kit expires. Troops with free losses can also be healed. Healing takes time, and groups are healed one
/// after the other.
class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Resurrection.OnLoosesChanged"};

    /// Never returns null.
    List<Ref<ResurrectionKit>> Kits() const;
    List<Ref<ResurrectionKit>> GetResurrectionKitsByType(LossesType lossesType) const;
    bool IsEmpty(LossesType lossesType) const { return GetResurrectionKitsByType(lossesType).IsNullOrEmpty(); }
    Ref<Troops> GetLossesByType(LossesType lossesType) const;
    /// Returns the losses that the insurance of a subscription covers.
    Ref<Troops> GetSubscriptionLosses() const;
    int64_t GetTotalTroopsLossesCount() const;
    /// Returns true if the kit contains troops of this layer.
    static bool FilterLosesKit(const ResurrectionKit& kit, SceneLayer layer);
    // Returns when the first kit of this type expires, or an empty value if there are no kits.
    std::optional<DateTime> GetMinExripationTime(LossesType lossesType, SceneLayer layer) const;
    /// Returns when the first paid kit expires. If `includeFree` is true, the first free kit counts too, and the later
    /// of the two times is returned.
    std::optional<DateTime> GetMinExripationTime(bool includeFree, SceneLayer layer) const;

    /// Returns the percentage of losses that can be healed for free.
    double GetFreeRessurectionPercent(bool forAttack) const;
    double GetFreeLossesPurePower() const;
    /// Returns the total power of the free losses that the hospital has room for.
    double GetFreeLossesPowerLimit() const;
    TimeSpan GetHealingTime(const Troops& troops) const;
    /// Returns true if no further group can be added to the queue.
    bool IsHealingQueueFull() const;
    /// Returns how long the healing of all groups in the queue takes.
    TimeSpan GetHealingQueueTime() const;
    /// Returns the group with this id from the healing queue, or null if there is none.
    Ref<TroopsHealing> GetHealing(int64_t id) const;
};

class ResurrectionWrapper : public ResurrectionWrapperReadOnly {
public:
    using ResurrectionWrapperReadOnly::ResurrectionWrapperReadOnly;

    void Add(const Ref<ResurrectionKit>& kit);
    /// Returns false if the kit wasn't found.
    bool Remove(const Ref<ResurrectionKit>& kit);

    /// The number of troops that a kit contained before some were removed.
    struct Change {
        static constexpr bool IsPlainMemory = true;
        Ref<ResurrectionKit> Kit;
        int32_t TroopsTypeId;
        int64_t Count;
    };
    // Remove as many of the troops as there are, first from the kits that expire first. Empty kits are deleted.
    List<Change> RemoveLosses(const Troops& troops, LossesType lossesType);
    /// Removes losses that an insurance covers.
    List<Change> RemoveInsuranceLosses(const Troops& troops);
    void UndoRemoveLosses(const List<Change>& changes);

    /// Adds a group to the healing queue.
    Ref<TroopsHealing> AddHealing(const Ref<Troops>& troops);
    /// Throws if other groups were added to the queue after this one.
    void UndoAddHealing(const Ref<TroopsHealing>& healing);
    /// Starts the healing of the next group and returns it. Returns null if the queue is empty or a group is already
    /// being healed.
    Ref<TroopsHealing> StartHealing();

private:
    List<Change> RemoveLosses(const Troops& troops, const List<Ref<ResurrectionKit>>& kits);
};

}
