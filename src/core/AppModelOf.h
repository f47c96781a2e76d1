#pragma once

#include "core/Locator.h"

namespace vantrel {

/// Returns the service that is registered for an interface by VANTREL_LOCATOR(AppModel, ...). For example,
/// `AppModelOf<IQuestFilter>::Impl()->IsShown(quest)` uses the quest filter of this application.
template <class TManager>
class AppModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppModel); }
};

}
