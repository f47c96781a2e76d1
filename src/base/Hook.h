#pragma once

#include "base/Registry.h"

namespace vantrel {

/// A function that one layer calls and a higher layer defines. The lower layer declares it in a header:
///
///     struct MakeUserThread : Hook<Ref<IUserThread>(bool autoRefreshEnabled)> {};
///
/// A source file of the higher layer defines it, outside of functions:
///
///     VANTREL_HOOK(MakeUserThread, [](bool enabled) -> Ref<IUserThread> { return New<UserThread>(enabled); })
///
/// tests/data/LayersTest.cpp checks that the game contains all of these functions. Add yours there.
template <class Signature>
struct Hook {
    Signature* Function;
};

/// Returns the function, or null in a small program without the higher layer, such as some tests.
template <class Declared>
auto FindHook() {
    const auto& defined = Registered<Declared>();
    return defined.empty() ? nullptr : defined.front()->Function;
}

}

#define VANTREL_HOOK(Name, ...)                          \
    static constexpr Name defined##Name = {{__VA_ARGS__}}; \
    VANTREL_REGISTER(defined##Name)
