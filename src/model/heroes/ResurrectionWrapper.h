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

/// The hospital. Troops that were lost stay there in kits, one for each battle, until they are brought back or time is
/// up. Those that are free can also be healed, which takes time, one group after the other.
class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Resurrection.OnLoosesChanged"};

    /// Never absent.
    List<Ref<ResurrectionKit>> Kits() const;
    List<Ref<ResurrectionKit>> GetResurrectionKitsByType(LossesType lossesType) const;
    bool IsEmpty(LossesType lossesType) const { return GetResurrectionKitsByType(lossesType).IsNullOrEmpty(); }
    Ref<Troops> GetLossesByType(LossesType lossesType) const;
    /// Those that a subscription can bring back.
    Ref<Troops> GetSubscriptionLosses() const;
    int64_t GetTotalTroopsLossesCount() const;
    /// Whether the kit has troops of that part of the game.
    static bool FilterLosesKit(const ResurrectionKit& kit, SceneLayer layer);
    // When the first kit expires; absent without any.
    std::optional<DateTime> GetMinExripationTime(LossesType lossesType, SceneLayer layer) const;
    /// Of the paid and the free ones, the later of both.
    std::optional<DateTime> GetMinExripationTime(bool includeFree, SceneLayer layer) const;

    /// How much of the losses is free, in percent.
    double GetFreeRessurectionPercent(bool forAttack) const;
    double GetFreeLossesPurePower() const;
    /// Of the free losses that there is room for.
    double GetFreeLossesPowerLimit() const;
    TimeSpan GetHealingTime(const Troops& troops) const;
    /// No more groups can wait.
    bool IsHealingQueueFull() const;
    /// Until all are healed that wait or are being healed.
    TimeSpan GetHealingQueueTime() const;
    /// Troops that wait or are being healed; null when there are none with that id.
    Ref<TroopsHealing> GetHealing(int64_t id) const;
};

class ResurrectionWrapper : public ResurrectionWrapperReadOnly {
public:
    using ResurrectionWrapperReadOnly::ResurrectionWrapperReadOnly;

    void Add(const Ref<ResurrectionKit>& kit);
    /// False when it wasn't there.
    bool Remove(const Ref<ResurrectionKit>& kit);

    /// What a kit had before some of its troops were taken out.
    struct Change {
        static constexpr bool IsPlainMemory = true;
        Ref<ResurrectionKit> Kit;
        int32_t TroopsTypeId;
        int64_t Count;
    };
    // Take troops out, as many as there are, first of the kits that expire first. Kits without any troops go.
    List<Change> RemoveLosses(const Troops& troops, LossesType lossesType);
    /// Of those that an insurance covers.
    List<Change> RemoveInsuranceLosses(const Troops& troops);
    void UndoRemoveLosses(const List<Change>& changes);

    /// It waits for its turn.
    Ref<TroopsHealing> AddHealing(const Ref<Troops>& troops);
    /// Throws unless it was the last one.
    void UndoAddHealing(const Ref<TroopsHealing>& healing);
    /// The next one, if none is under way; null otherwise.
    Ref<TroopsHealing> StartHealing();

private:
    List<Change> RemoveLosses(const Troops& troops, const List<Ref<ResurrectionKit>>& kits);
};

}
