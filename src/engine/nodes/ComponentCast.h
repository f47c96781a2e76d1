#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

#include "engine/nodes/Component.h"

namespace vantrel {

/// Like `dynamic_cast`, but faster. The position of `T` inside an object is equal for all objects of a class, so it is
/// computed only once for each class. Use this function only on the main thread.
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
        // A small cache. The address of the class's `type_info` selects the entry. Several classes can share one entry,
        // so the entry also stores its class.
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
