#pragma once

#include "core/Locator.h"

namespace vantrel {

/// A service that the locator has for screens: `AppViewModelOf<MainSceneManager>::Impl()->OpenSector()`.
template <class TManager>
class AppViewModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppViewModel); }
};

}
