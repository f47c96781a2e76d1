#pragma once

#include "core/Locator.h"

namespace vantrel {

/// Gives access to a service that the locator provides for the model:
/// `AppModelOf<IQuestFilter>::Impl()->IsShown(quest)`.
template <class TManager>
class AppModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppModel); }
};

}
