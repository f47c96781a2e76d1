#pragma once

#include "base/List.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// Connects an element of a template to a member of a context. A path leads to the member.
class IBinding : public Interface {
public:
    /// Disconnects the element from the member.
    virtual void ResetContext() = 0;
    /// Looks for the member again. Called after an object on the path was replaced.
    virtual void UpdateContext() = 0;
};

/// A list of bindings that must be called when an object is replaced, for example the selected item of a list. The
/// paths of these bindings lead through this object. Call `Update` after the object was replaced. It removes all
/// bindings from the list and lets them follow their paths again. Those that still need the object then add themselves
/// again.
class CrossBindings {
public:
    /// Ignores null, destroyed bindings and duplicates.
    void Add(const Link<IBinding>& binding);
    void Remove(const Link<IBinding>& binding);
    void Clear() noexcept { _bindings = nullptr; }
    void Update();

private:
    List<Link<IBinding>> _bindings;
};

}
