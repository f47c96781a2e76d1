#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

#include "engine/nodes/Component.h"

namespace vantrel {

/// Like `dynamic_cast`, but faster. `T` is usually an interface that only some components have. All objects of a class
/// contain their `T` at the same distance from the start. So the function stores this distance and needs `dynamic_cast`
/// only for the first object of a class. Use it only on the main thread.
template <class T>
T* CastComponent(Component* component) noexcept {
    if constexpr (std::is_base_of_v<T, Component>) {
        return component;
    } else {
        constexpr ptrdiff_t IsNone = PTRDIFF_MIN;
        struct Known {
            const std::type_info* type;
            ptrdiff_t offset;
        };
        // A small cache. The address of the class's `type_info` selects the entry. Different classes can select the
        // same entry. So the entry also stores its class, and another class overwrites it.
        static constinit Known known[64] = {};
        const auto* type = &typeid(*component);
        auto& entry = known[(reinterpret_cast<uintptr_t>(type) >> 4) % 64];
        auto* start = reinterpret_cast<std::byte*>(component);
        if (entry.type != type) {
            auto* found = dynamic_cast<T*>(component);
            entry = {type, found ? reinterpret_cast<std::byte*>(found) - start : IsNone};
        }
        return entry.offset == IsNone ? nullptr : reinterpret_cast<T*>(start + entry.offset);
    }
}

}
