#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Camera;

/// Turns what cameras see into pictures.
class IDrawing : public Interface {
public:
    /// All active cameras by depth, each into its target or on the screen, and what lies over the screen.
    virtual void DrawFrame() = 0;
    /// One camera into its target, here and now.
    virtual void Draw(const Camera& camera) = 0;
};

/// Who draws. Without anybody frames do all the rest: texts are laid out and pointers hit, but nothing is to be seen.
class Drawing {
public:
    /// Absent for none.
    static const Ref<IDrawing>& Current() noexcept;
    static void Use(const Ref<IDrawing>& drawing);
};

}
