#pragma once

#include "base/Action.h"
#include "base/List.h"

namespace vantrel {

/// An effect that hides the change between the base and the map.
class ITransition : public Interface {
public:
    /// Starts the effect. Calls `callback` when the effect hides the scene. `callback` can be null.
    virtual void RunTransition(Action<> callback) = 0;
};

class TransitionModifiersManager : public Object {
public:
    void AddTransitionModifier(const Ref<ITransition>& modifier) {
        if (!_modifiers.Contains(modifier)) _modifiers.Add(modifier);
    }
    void RemoveTransitionModifier(const Ref<ITransition>& modifier) { _modifiers.Remove(modifier); }
    /// Runs all effects and calls `callback` once. Without effects, calls it immediately.
    void RunWithTransitionModifiers(const Action<>& callback);

private:
    List<Ref<ITransition>> _modifiers = List<Ref<ITransition>>::New();
};

}
