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
    /// Stops all routines of the component, except the calls of `CallLater`.
    static void StopAll(Component& owner);
    static void CallLater(Component& owner, float seconds, Action<> call);

    // The engine calls these functions in each frame. They continue the routines that wait for this moment.
    static void AfterPhysicsStep();
    static void EachFrame();
    static void AtFrameEnd();
    /// Removes routines that have ended.
    static void Clean();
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
