#pragma once

#include "engine/nodes/Link.h"

namespace vantrel {

enum class FormType : int32_t;
enum class PopupType : int32_t;
class SceneNode;

/// Loads the templates of screens and popups, for example "Templates/Forms/HospitalForm" or
/// "Templates/Popups/AlertPopup".
class ScreenTemplates {
public:
    // Load() throws if there is no template.
    static Link<SceneNode> Load(FormType type);
    static Link<SceneNode> Load(PopupType type);
};

}
