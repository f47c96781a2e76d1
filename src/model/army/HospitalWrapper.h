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

/// The data of the hospital, where the player can bring back troops that were lost in battles. The troops of each
/// battle are stored in a kit, which expires after some time. For most losses, the player pays and gets the troops back
/// at once. Losses of the type `Free` can be healed instead, which takes time.
class HospitalWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Hospital.OnLossesChanged"};

    /// Returns the kits of lost troops, one for each battle. Never returns null.
    List<Ref<ResurrectionKit>> Kits() const;
    List<Ref<ResurrectionKit>> GetResurrectionKitsByType(LossesType lossesType) const;
    bool IsEmpty(LossesType lossesType) const { return GetResurrectionKitsByType(lossesType).IsNullOrEmpty(); }
    Ref<Troops> GetLossesByType(LossesType lossesType) const;
    /// A subscription contains an insurance, which pays for troops that were lost in fights against other players.
    /// Returns the lost troops that the player can bring back in this way.
    Ref<Troops> GetSubscriptionLosses() const;
    int64_t GetTotalTroopsLossesCount() const;
    /// Some types of troops belong to the normal base, and others to the future city. `layer` is one of these two, or
    /// `All`. Returns true if the kit contains lost troops that belong to `layer`.
    static bool ContainsLossesOf(const ResurrectionKit& kit, SceneLayer layer);
    /// Returns when the next kit of this type expires, or an empty value if there is no such kit. Counts only kits with
    /// troops that belong to `layer`.
    std::optional<DateTime> GetMinExpirationTime(LossesType lossesType, SceneLayer layer) const;
    /// Returns when the next kit of the type `Paid` expires. If `includeFree` is true, compares this with the time when
    /// the next kit of the type `Free` expires, and returns the later time.
    std::optional<DateTime> GetMinExpirationTime(bool includeFree, SceneLayer layer) const;

    /// Returns how many percent of the losses the hospital can heal, so that the player needn't buy these troops back.
    /// Losses in attacks (`forAttack`) have another percentage than losses in the defence.
    double GetFreeResurrectionPercent(bool forAttack) const;
    double GetFreeLossesPurePower() const;
    /// Returns how many lost troops the hospital can keep for healing. This limits the total power of the troops, not
    /// their number.
    double GetFreeLossesPowerLimit() const;
    TimeSpan GetHealingTime(const Troops& troops) const;
    /// Returns true if the healing queue already contains the maximum number of groups.
    bool IsHealingQueueFull() const;
    /// Returns how long the healing of all groups in the queue takes.
    TimeSpan GetHealingQueueTime() const;
    /// Returns the group with this id from the healing queue, or null if there is none.
    Ref<TroopsHealing> GetHealing(int64_t id) const;
    /// Returns the group that the hospital has healed, or null if there is none. Its troops wait until the player
    /// collects them. Only then does the hospital start to heal the next group.
    Ref<TroopsHealing> GetHealedGroup() const;

    void Add(const Ref<ResurrectionKit>& kit);
    /// Removes a kit, which contains the troops that were lost in one battle. Returns false if the player doesn't have
    /// this kit.
    bool Remove(const Ref<ResurrectionKit>& kit);

    /// A change that RemoveLosses() has made to one kit. `Count` is the number of troops of the type `TroopsTypeId`
    /// that the kit contained before. UndoRemoveLosses() restores this number.
    struct Change {
        static constexpr bool IsPlainMemory = true;
        Ref<ResurrectionKit> Kit;
        int32_t TroopsTypeId;
        int64_t Count;
    };
    /// Removes lost troops from the kits. A kit contains the troops that were lost in one battle. Begins with the kits
    /// that expire first. If there are fewer troops than requested, removes all of them. Deletes empty kits.
    List<Change> RemoveLosses(const Troops& troops, LossesType lossesType);
    /// Like RemoveLosses(), but removes only troops that the insurance of a subscription pays for. These were lost in
    /// fights against other players.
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
