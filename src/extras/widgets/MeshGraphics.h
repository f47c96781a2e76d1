#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/widgets/Shadow.h"

namespace vantrel {

/// Draws a frame in a single colour around the rectangle of a graphic. `EffectDistance` is the thickness of the
/// vertical and the horizontal sides. If it is negative, the frame is inside the graphic.
///
///     CustomFrame: {EffectColor: "#ffd479", EffectDistance: [4, 4]}
class CustomFrame : public Shadow {
    VANTREL_OBJECT(CustomFrame)
public:
    void ModifyMesh(UiMesh& mesh) override;
};

/// Shows a mesh. Scales it so that it fills the rectangle of its node as far as possible.
class UUIMeshHolder : public Graphic {
    VANTREL_OBJECT(UUIMeshHolder)
public:
    Link<vantrel::Mesh> TargetMesh;

protected:
    void FillMesh(UiMesh& mesh) override;
};

}
