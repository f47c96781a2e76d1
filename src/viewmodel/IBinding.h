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

/// The bindings that depend on a member whose object can be replaced. For example, the binding of the path
/// "Selected.Name" must show another name when `Selected` becomes another item. So the owner of `Selected` keeps such a
/// list and calls `Update` after each change. `Update` empties the list and lets each binding follow its path again. A
/// binding whose path still leads through `Selected` adds itself again.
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
