#pragma once

#include <algorithm>
#include <vector>

#include "core/Guarded.h"
#include "engine/EngineLog.h"


namespace vantrel {

/// A list of all active components of one type, for example of all `AudioSource`s. The engine uses such a list to
/// update all of them in each frame. Components can be added and removed while `Each` goes through the list.
template <class T>
class ActiveComponents {
public:
    void Add(T* component) { _all.push_back(component); }
    /// Replaces the component by null. The list can't become shorter now, because `Each` may be going through it. The
    /// next call of `Each` removes the null.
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
