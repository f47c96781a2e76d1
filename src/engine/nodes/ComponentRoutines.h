#pragma once

#include <vector>

#include "engine/nodes/Waits.h"

namespace vantrel {

class Component;

/// The routines of all components. The engine's own: everybody else calls `Component::StartRoutine`.
class ComponentRoutines {
public:
    static Ref<RunningRoutine> Start(Component& owner, const Routine& routine);
    static void Stop(Component& owner, const Routine& routine);
    /// Those that end when its node is switched off.
    static void StopAll(Component& owner);
    static void CallLater(Component& owner, float seconds, Action<> call);

    // The steps of a frame.
    static void AfterPhysicsStep();
    static void EachFrame();
    static void AtFrameEnd();
    /// Forgets those that have ended.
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
