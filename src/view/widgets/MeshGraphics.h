#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/widgets/Shadow.h"

namespace vantrel {

/// Frames the graphic of its node, a plain one: as thick as the effect's distance, inside where that is below 0.
///
///     CustomFrame: {EffectColor: "#ffd479", EffectDistance: [4, 4]}
class CustomFrame : public Shadow {
    VANTREL_OBJECT(CustomFrame)
public:
    void ModifyMesh(UiMesh& mesh) override;
};

/// Shows a mesh as large as fits.
class UUIMeshHolder : public Graphic {
    VANTREL_OBJECT(UUIMeshHolder)
public:
    Link<vantrel::Mesh> TargetMesh;

protected:
    void FillMesh(UiMesh& mesh) override;
};

}
