#pragma once

#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"

namespace vantrel {

/// Keeps the player from doing anything else while he buys something for real money:
/// `BlockUiDuring(New<StartPayCmd>(product, info))->Execute()`.
template <class TCmd>
Ref<TCmd> BlockUiDuring(const Ref<TCmd>& purchase) {
    const auto tell = [](UserEditState state) {
        return [state] { StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state}); };
    };
    return purchase->IfStarting(tell(UserEditState::Blocked))->IfFinished(tell(UserEditState::Unblocked));
}

}
