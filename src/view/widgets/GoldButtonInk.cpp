/*
 * Uses the mesh hook only as a signal to recolour the texts; the mesh itself stays untouched.
 */
#include "view/widgets/GoldButtonInk.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Shadow.h"
#include "engine/widgets/Text.h"

namespace vantrel {

VANTREL_TYPE(GoldButtonInk, Component, nullptr, FIELD(Texts), FIELD(Gold), FIELD(Ink))

void GoldButtonInk::ModifyMesh(UiMesh&) {
    const bool isGolden = Node()->Get<Graphic>()->Color() == Gold;
    // On gold, white texts turn to `Ink`; otherwise, `Ink` texts turn white. A repeated call finds
    // nothing left to swap.
    for (const auto& text : Texts) {
        // Texts with other colours stay as they are.
        if (!text || text->Color() != (isGolden ? Color::White() : Ink)) continue;
        text->SetColor(isGolden ? Ink : Color::White());
        if (const auto outline = text->Node()->Get<Outline>()) outline->SetEnabled(!isGolden);
    }
}

}
