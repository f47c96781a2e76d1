#pragma once

#include "core/Locator.h"

namespace vantrel {

/// Returns a service that screens use: `AppViewModelOf<MainSceneManager>::Impl()->OpenSector()`.
template <class TManager>
class AppViewModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppViewModel); }
};

}
