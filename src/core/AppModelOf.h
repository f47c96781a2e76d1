#pragma once

#include "core/Locator.h"

namespace vantrel {

/// A service that the locator has for the model: `AppModelOf<IQuestFilter>::Impl()->IsShown(quest)`.
template <class TManager>
class AppModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppModel); }
};

}
