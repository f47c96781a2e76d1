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

/// Holds the effects that run when the player goes from the base to the map or back. They are called "modifiers".
class TransitionModifiersManager : public Object {
public:
    void AddTransitionModifier(const Ref<ITransition>& modifier) {
        if (!_modifiers.Contains(modifier)) _modifiers.Add(modifier);
    }
    void RemoveTransitionModifier(const Ref<ITransition>& modifier) { _modifiers.Remove(modifier); }
    /// Runs all effects. `callback` opens the base or the map. It is called once, when the first effect hides the
    /// scene. If there are no effects, it is called immediately.
    void RunWithTransitionModifiers(const Action<>& callback);

private:
    List<Ref<ITransition>> _modifiers = List<Ref<ITransition>>::New();
};

}
