#include "viewmodel/RefreshableContextSubscriber.h"

#include "model/map/UnitWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

RefreshableContextSubscriber::Mark RefreshableContextSubscriber::GetMark(RefreshableMask mask) const {
    return {&_context, mask};
}

void RefreshableContextSubscriber::Mark::operator()() const {
    if (const auto context = Context.Lock()) context->MarkAsDirtyByEvent(Mask);
}

void RefreshableContextSubscriber::EnableOnNormalized(const UserReadGuard& user) {
    if (std::exchange(_isOnNormalized, true)) return;
    _onNormalized.Subscribe(user.Normalization().OnNormalized,
                            [mark = GetMark(RefreshableMask::EventOnNormalized)](const UserReadGuard&) { mark(); });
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

void RefreshableContextSubscriber::Unsubscribe() noexcept {
    _subscriber.Unsubscribe();
    DisableOnNormalized();
}

}
