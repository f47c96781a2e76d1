#pragma once

#include "engine/nodes/Link.h"

namespace vantrel {

enum class FormType : int32_t;
enum class PopupType : int32_t;
class SceneNode;

/// The templates of screens and popups: "Templates/Forms/HospitalForm", "Templates/Popups/AlertPopup".
class ScreenTemplates {
public:
    // They throw when there is none.
    static Link<SceneNode> Load(FormType type);
    static Link<SceneNode> Load(PopupType type);
};

}
