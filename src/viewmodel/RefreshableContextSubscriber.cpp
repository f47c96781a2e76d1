/*
 * Turns events into refresh requests for one context. Each request carries a mask to
 * `MarkAsDirtyByEvent`, and `RefreshNow` later uses the collected masks to choose the kind of
 * refresh. After `Unsubscribe`, the context must subscribe again to receive events.
 */
#include "viewmodel/RefreshableContextSubscriber.h"

#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

RefreshableContextSubscriber::RefreshRequest RefreshableContextSubscriber::MakeRequest(RefreshableMask mask) const {
    return {&_context, mask};
}

void RefreshableContextSubscriber::RefreshRequest::Send() const {
    // The request holds the context weakly, so an event after the context's destruction does
    // nothing.
    if (const auto context = Context.Lock()) context->MarkAsDirtyByEvent(Mask);
}

void RefreshableContextSubscriber::EnableOnNormalized(const UserReadGuard& user) {
    // A repeated call returns here and doesn't subscribe twice.
    if (std::exchange(_isOnNormalized, true)) return;
    // Alone, this mask leads to `RefreshOnNormalized`. Together with `EventDefault` it becomes
    // 0x30000000, and the full `Refresh` runs.
    _onNormalized.Subscribe(user.Normalization().OnNormalized, MakeRequest(RefreshableMask::EventOnNormalized));
}

void RefreshableContextSubscriber::DisableOnNormalized() noexcept {
    _isOnNormalized = false;
    _onNormalized.Unsubscribe();
}

void RefreshableContextSubscriber::EnableForUnits(const UserReadGuard& user) {
    Enable(user.Units().OnUnitAdded);
    Enable(user.Units().OnUnitRemoved);
    Enable(user.Units().OnUnitStateChanged);
}

void RefreshableContextSubscriber::EnableForPower(const UserReadGuard& user) {
    Enable(user.Effect().OnEffectsChanged);
    Enable(user.Vip().VipActiveStateChanged);
    Enable(user.Generals().OnChanged);
    Enable(user.Alliance().City().OnChanged);
    Enable(user.Alliance().Tactics().OnChanged);
    Enable(user.Technologies().OnChanged);
}

void RefreshableContextSubscriber::Unsubscribe() noexcept {
    _subscriber.Unsubscribe();
    // Also resets the flag. Otherwise the next `EnableOnNormalized` would return without
    // subscribing.
    DisableOnNormalized();
}

}
