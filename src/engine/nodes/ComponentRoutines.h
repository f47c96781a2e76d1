#pragma once

#include <vector>

#include "engine/nodes/Waits.h"

namespace vantrel {

class Component;

/// Runs the routines of all components. Only the engine uses this class. Use `Component::StartRoutine` instead.
class ComponentRoutines {
public:
    static Ref<RunningRoutine> Start(Component& owner, const Routine& routine);
    static void Stop(Component& owner, const Routine& routine);
    /// Stops all routines of the component, for example because its node was deactivated. Doesn't cancel the calls that
    /// `CallLater` has planned. They are cancelled only if the component is destroyed.
    static void StopAll(Component& owner);
    static void CallLater(Component& owner, float seconds, Action<> call);

    // The engine calls each of these functions at another point of the frame. `AfterPhysicsStep` continues the routines
    // that wait for a physics step, `AtFrameEnd` those that wait for the end of the frame, and `EachFrame` all others.
    static void AfterPhysicsStep();
    static void EachFrame();
    static void AtFrameEnd();
    /// Removes the routines that have ended from the list.
    static void Clean();
    /// Stops all routines of all components. Tests use this to reset the engine.
    static void Clear();

private:
    enum class Wait : uint8_t { Unknown, Frame, PhysicsStep, FrameEnd };
    struct Entry;

    static Ref<RunningRoutine> Run(Entry entry);
    static void RunAll(Wait wait);
    static void Step(Entry& entry);
    static Wait WaitOf(const Routine& routine);
    static std::vector<Entry>& All();
};

}
