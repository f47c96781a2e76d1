#pragma once

#include "core/Locator.h"

namespace vantrel {

/// Gives access to an object that all screens share. For example, `AppViewModelOf<MainSceneManager>::Impl()` returns
/// the `MainSceneManager`.
template <class TManager>
class AppViewModelOf {
public:
    static Ref<TManager> Impl() { return Locator::Get<TManager>(LocatorOwner::AppViewModel); }
};

}
