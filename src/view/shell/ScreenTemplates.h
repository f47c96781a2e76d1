#pragma once

#include "engine/nodes/Link.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

class SceneNode;

/// The templates of screens and popups: "Templates/Forms/HospitalForm", "Templates/Popups/AlertPopup".
class ScreenTemplates {
public:
    // They throw when there is none.
    static Link<SceneNode> Load(FormType type);
    static Link<SceneNode> Load(PopupType type);
};

}
