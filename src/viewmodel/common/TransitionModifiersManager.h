#pragma once

#include "base/Action.h"
#include "base/List.h"

namespace vantrel {

/// An effect that covers the change from one view of the main scene to the other.
class ITransition : public Interface {
public:
    /// `callback`, which may be absent, makes the change; it is called once that can't be seen.
    virtual void RunTransition(Action<> callback) = 0;
};

class TransitionModifiersManager : public Object {
public:
    void AddTransitionModifier(const Ref<ITransition>& modifier) {
        if (!_modifiers.Contains(modifier)) _modifiers.Add(modifier);
    }
    void RemoveTransitionModifier(const Ref<ITransition>& modifier) { _modifiers.Remove(modifier); }
    /// Makes a change with all effects; at once when there are none.
    void RunWithTransitionModifiers(const Action<>& callback);

private:
    List<Ref<ITransition>> _modifiers = List<Ref<ITransition>>::New();
};

}
