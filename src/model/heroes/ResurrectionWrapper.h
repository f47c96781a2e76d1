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
/// back or the kit expires. Losses of the type `Free` can also be healed. Healing takes time, and groups are healed one
/// after the other.
class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Resurrection.OnLoosesChanged"};

    /// Returns the kits of lost troops, one for each battle. Never returns null.
    List<Ref<ResurrectionKit>> Kits() const;
    List<Ref<ResurrectionKit>> GetResurrectionKitsByType(LossesType lossesType) const;
    bool IsEmpty(LossesType lossesType) const { return GetResurrectionKitsByType(lossesType).IsNullOrEmpty(); }
    Ref<Troops> GetLossesByType(LossesType lossesType) const;
    /// Returns the losses that the insurance of a subscription covers.
    Ref<Troops> GetSubscriptionLosses() const;
    int64_t GetTotalTroopsLossesCount() const;
    /// Returns true if the kit, which contains the losses of one battle, has troops of this layer. A layer is the
    /// normal base or the future city.
    static bool FilterLosesKit(const ResurrectionKit& kit, SceneLayer layer);
    // Returns when the first kit of lost troops expires, among the kits of this type. Returns an empty value if there
    // are no such kits.
    std::optional<DateTime> GetMinExripationTime(LossesType lossesType, SceneLayer layer) const;
    /// Returns when the first kit of the type `Paid` expires, so that its lost troops can't be brought back any more.
    /// If `includeFree` is true and the first kit of the type `Free` expires later, returns the time of that kit.
    std::optional<DateTime> GetMinExripationTime(bool includeFree, SceneLayer layer) const;

    /// Returns how many percent of the losses the hospital can heal, so that the player needn't buy these troops back.
    /// Losses in attacks (`forAttack`) have another percentage than losses in the defence.
    double GetFreeRessurectionPercent(bool forAttack) const;
    double GetFreeLossesPurePower() const;
    /// Returns how much room the hospital has for lost troops, as the total power of these troops.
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
    /// Removes a kit, which contains the troops that were lost in one battle. Returns false if the player doesn't have
    /// this kit.
    bool Remove(const Ref<ResurrectionKit>& kit);

    /// A change that RemoveLosses() has made to a kit of lost troops. `Count` is the number of troops before the
    /// change, so that an undo can restore it.
    struct Change {
        static constexpr bool IsPlainMemory = true;
        Ref<ResurrectionKit> Kit;
        int32_t TroopsTypeId;
        int64_t Count;
    };
    // A kit contains the troops that were lost in one battle. These functions remove lost troops from the kits,
    // beginning with the kits that expire first. If there are fewer troops than requested, all of them are removed.
    // Empty kits are deleted.
    List<Change> RemoveLosses(const Troops& troops, LossesType lossesType);
    /// Removes losses that an insurance covers.
    List<Change> RemoveInsuranceLosses(const Troops& troops);
    void UndoRemoveLosses(const List<Change>& changes);

    /// Adds troops to the healing queue as one group, and returns this group.
    Ref<TroopsHealing> AddHealing(const Ref<Troops>& troops);
    /// Undoes AddHealing(). Throws if other groups were added after this one.
    void UndoAddHealing(const Ref<TroopsHealing>& healing);
    /// Starts the healing of the next group and returns it. Returns null if the queue is empty or a group is already
    /// being healed.
    Ref<TroopsHealing> StartHealing();

private:
    List<Change> RemoveLosses(const Troops& troops, const List<Ref<ResurrectionKit>>& kits);
};

}
