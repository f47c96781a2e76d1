#pragma once

#include <algorithm>
#include <vector>

#include "core/Guarded.h"
#include "engine/EngineLog.h"


namespace vantrel {

/// The active components of one type. Frame steps use it to call each of them. The called components can enable and
/// disable others.
template <class T>
class ActiveComponents {
public:
    void Add(T* component) { _all.push_back(component); }
    void Remove(T* component) { std::ranges::replace(_all, component, static_cast<T*>(nullptr)); }

    /// Calls `call` for each active component. Components that become active during this call are left out.
    template <class Call>
    void Each(const char* step, const Call& call) {
        std::erase(_all, nullptr);
        for (size_t i = 0, count = _all.size(); i < count && i < _all.size(); ++i)
            if (auto* component = _all[i]) Guarded(EngineLog, step, component, [&] { call(*component); });
    }

private:
    std::vector<T*> _all;
};

}
