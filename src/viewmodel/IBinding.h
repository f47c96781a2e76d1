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

/// The bindings whose paths contain an object that can be replaced, for example the selected item of a list. After it
/// was replaced, `Update` calls each of these bindings once and forgets them. A binding adds itself again while it
/// follows its path to the new object.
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
