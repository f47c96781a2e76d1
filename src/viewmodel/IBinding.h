#pragma once

#include "base/List.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// What shows a member of a context that it found by a path.
class IBinding : public Interface {
public:
    /// Lets go of what it found.
    virtual void ResetContext() = 0;
    /// Finds it anew: something on the path was replaced.
    virtual void UpdateContext() = 0;
};

/// The bindings whose paths lead through one place, to be told once when it changes. Each comes back by itself while it
/// finds its way anew.
class CrossBindings {
public:
    /// Ignores one that is absent, destroyed or here already.
    void Add(const Link<IBinding>& binding);
    void Remove(const Link<IBinding>& binding);
    void Clear() noexcept { _bindings = nullptr; }
    void Update();

private:
    List<Link<IBinding>> _bindings;
};

}
