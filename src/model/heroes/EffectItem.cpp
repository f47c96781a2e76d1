/*
 * Registers the effect types with short field keys, and builds the list of effects that other
 * players can see. FromActive() reads the active state of each item and copies selected values
 * into a new object. A later change to the player's own effects therefore doesn't show in the
 * list.
 */
#include "model/heroes/EffectItem.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItemId.h"

namespace vantrel {

VANTREL_TYPE(PeriodicEffectActionState, Object,
    FIELD(ActionInfo, "a"),
    FIELD(NextActionTime, "l"))

VANTREL_TYPE(EffectItemState, Object,
    FIELD(StateOrderId, "s"),
    FIELD(Id, "i"),
    FIELD(Until, "d"),
    FIELD(Power, "v"),
    FIELD(UsageLeft, "u"),
    FIELD(UsageInRow, "a"),
    FIELD(UsageTotal, "t"),
    FIELD(BlackMarketItemTypeId, "c"),
    FIELD(LifeTime, "l"),
    FIELD(PeriodicEffectActionState, "p"))

VANTREL_TYPE(EffectItem, Object,
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "z"),
    FIELD(TypeId, "t"),
    FIELD(Source, "s"),
    FIELD(SourceItemId, "i"),
    FIELD(ActiveState, "a"),
    FIELD(NextState, "n"),
    FIELD(FinishedState, "f"))

VANTREL_TYPE(PeriodicEffectActionStateLight, Object,
    FIELD(ActionInfo, "a"))

VANTREL_TYPE(LightEffectItem, Object,
    FIELD(TypeId, "t"),
    FIELD(OwnerUserId, "o"),
    FIELD(Until, "d"),
    FIELD(Source, "s"),
    FIELD(SourceItemId, "i"),
    FIELD(Power, "v"),
    FIELD(UsageCount, "u"),
    FIELD(PeriodicAction, "p"))

/// Leaves out effects that have ended or are still being transferred to another player.
List<Ref<LightEffectItem>> LightEffectItem::FromActive(const List<Ref<EffectItem>>& items) {
    auto result = List<Ref<LightEffectItem>>::New();
    for (const auto& item : items) {
        const auto& state = item->ActiveState;
        // A new state starts as `ApplyInOwner` (0), so it is left out until it is set to `Active`.
        // `Until` isn't compared with the current time here, so an effect that is due to end but
        // not yet deactivated is still included.
        if (!state || state->StateOrderId != StateEffectOrderId::Active) continue;
        auto publicEffect = New<LightEffectItem>();
        publicEffect->TypeId = item->TypeId;
        publicEffect->OwnerUserId = item->OwnerUserId;
        // IsActive() compares this time strictly: an effect that ends at 12:00 is no longer active
        // at 12:00.
        publicEffect->Until = state->Until;
        publicEffect->Source = item->Source;
        publicEffect->SourceItemId = item->SourceItemId;
        publicEffect->Power = state->Power;
        result.Add(publicEffect);
    }
    // If no item qualifies, the list is empty, not null.
    return result;
}

}
