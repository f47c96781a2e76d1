#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class EffectPeriodicActionInfo;
enum class BlackMarketItemId : int32_t;
enum class EffectSource : int32_t;
enum class EffectTypeId : int32_t;

/// An effect works only in the state `Active`. If a player uses an effect on another player, the server must first
/// transfer it to that player. The other values are the steps of this transfer.
VANTREL_ENUM(StateEffectOrderId, int32_t, ApplyInOwner = 0, SyncToTargetInProgress = 1, SyncInTarget = 2,
             SuccessSyncInOwner = 3, FailedSyncInOwner = 4, Active = 100)

class PeriodicEffectActionState : public Object {
    VANTREL_OBJECT(PeriodicEffectActionState)
    Ref<const EffectPeriodicActionInfo> ActionInfo;
    DateTime NextActionTime;
};

/// A period in which an effect works, with its end and its power. `EffectItem` contains the active period, the next
/// one, and the last one that has ended.
class EffectItemState : public Object {
    VANTREL_OBJECT(EffectItemState)
    StateEffectOrderId StateOrderId{};
    int64_t Id = 0;
    DateTime Until;
    std::optional<double> Power;  // its unit depends on the effect
    std::optional<int32_t> UsageLeft;
    std::optional<int32_t> UsageInRow;
    std::optional<int32_t> UsageTotal;
    BlackMarketItemId BlackMarketItemTypeId{};
    TimeSpan LifeTime;
    Ref<vantrel::PeriodicEffectActionState> PeriodicEffectActionState;
};

/// A timed effect on a player.
class EffectItem : public Object {
    VANTREL_OBJECT(EffectItem)
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;
    EffectTypeId TypeId{};
    std::optional<EffectSource> Source;
    std::optional<int32_t> SourceItemId;
    Ref<EffectItemState> ActiveState;
    Ref<EffectItemState> NextState;  // the server starts it when the active state ends
    Ref<EffectItemState> FinishedState;  // shown until the player hides it

    bool IsActive(DateTime now) const noexcept { return ActiveState && ActiveState->Until > now; }
};

class PeriodicEffectActionStateLight : public Object {
    VANTREL_OBJECT(PeriodicEffectActionStateLight)
    Ref<const EffectPeriodicActionInfo> ActionInfo;
};

/// The public data of an effect, which other players can see too.
class LightEffectItem : public Object {
    VANTREL_OBJECT(LightEffectItem)
    EffectTypeId TypeId{};
    int64_t OwnerUserId = 0;
    DateTime Until;
    std::optional<EffectSource> Source;
    std::optional<int32_t> SourceItemId;
    std::optional<double> Power;
    std::optional<int32_t> UsageCount;
    Ref<PeriodicEffectActionStateLight> PeriodicAction;

    bool IsActive(DateTime now) const noexcept { return Until > now; }
    /// Converts the active effects to their public data.
    static List<Ref<LightEffectItem>> FromActive(const List<Ref<EffectItem>>& items);
};

}
