#pragma once

#include <algorithm>
#include <vector>

#include "core/Guarded.h"
#include "engine/EngineLog.h"


namespace vantrel {

/// A list of all active components of one type, for example of all sounds. In each frame, a frame step calls them with
/// `Each`. Components can be added and removed during this call.
template <class T>
class ActiveComponents {
public:
    void Add(T* component) { _all.push_back(component); }
    /// Replaces the component by null, because `Each` may just be running. The next call of `Each` removes the null.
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
