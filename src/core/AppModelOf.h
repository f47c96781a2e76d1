#pragma once

#include "core/Locator.h"

namespace vantrel {

/// Finds a service of the model by its interface. Several applications use this code, and each can have its own class
/// for a service. For example, `AppModelOf<IQuestFilter>::Impl()->IsShown(quest)` uses the quest filter of
/// this application. `Locator.h` explains how to register a service.
template <class TManager>
class AppModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppModel); }
};

}
