#pragma once

#include <type_traits>
#include <vector>

/// \file
/// Collects constants from all source files of the program. A source file registers its own constants, outside of
/// functions, so that no other file needs to know them:
///
///     static constexpr FrameStep RebuildLayout = {FramePoint::Layout, &LayoutQueue::Rebuild};
///     VANTREL_REGISTER(RebuildLayout)
///
/// Registered<FrameStep>() returns all frame steps. No code runs at the start of the program for this: the linker puts
/// all entries next to each other into one section. Most types have a macro of their own that calls VANTREL_REGISTER.

namespace vantrel {

/// The address of this constant identifies the type T in a `RegistryEntry`, because it is different for each type. The
/// value 0 has no meaning.
template <class T>
inline constexpr char RegistryKey = 0;

struct RegistryEntry {
    const char* Key;
    const void* Item;
};

/// Returns the registered constants of one type. `key` is the address of the type's `RegistryKey`.
std::vector<const void*> FindRegistered(const char* key);

/// Returns all constants of type T that are registered with VANTREL_REGISTER in any source file. For example,
/// `Registered<FrameStep>()` returns all steps of a frame. The order is that in which the source files were linked.
template <class T>
const std::vector<const T*>& Registered() {
    static const auto& all = *[] {
        auto* items = new std::vector<const T*>();
        for (const void* item : FindRegistered(&RegistryKey<T>)) items->push_back(static_cast<const T*>(item));
        return items;
    }();
    return all;
}

}

#define VANTREL_JOINED(a, b) a##b
#define VANTREL_JOIN(a, b) VANTREL_JOINED(a, b)
#define VANTREL_REGISTER(Constant)                                                                              \
    [[gnu::section("vantrel_registry"), gnu::used]] static constexpr ::vantrel::RegistryEntry VANTREL_JOIN(     \
        registryEntry, __COUNTER__) = {&::vantrel::RegistryKey<std::remove_cv_t<decltype(Constant)>>, &Constant};
