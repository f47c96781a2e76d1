/*
 * Turns a form or popup type into a template path, loads the node there and writes the type into
 * its `Form` or `Popup` component.
 */
#include "view/shell/ScreenTemplates.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/BuiltIn.h"
#include "view/shell/Form.h"
#include "view/shell/Popup.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

// For example, the folder "Forms" and the name "A_B" give "Templates/Forms/A/B".
static Link<SceneNode> LoadFrom(const char* folder, const String& name) {
    // An underscore in the name stands for a slash: "Folder_File" is in "Folder/File".
    auto found = BuiltIn::Load<SceneNode>(Format("Templates/{0}/{1}", folder, name.Replace("_", "/")));
    if (!found) throw InvalidOperationException(Format("Cannot instantiate Form {0}", name));
    return found;
}

Link<SceneNode> ScreenTemplates::Load(FormType type) {
    const auto found = LoadFrom("Forms", ToString(type));
    // A node without a `Form` is still returned, but then the type is stored nowhere.
    if (const auto form = found->Get<Form>()) form->FormType = type;
    return found;
}
Link<SceneNode> ScreenTemplates::Load(PopupType type) {
    const auto found = LoadFrom("Popups", ToString(type));
    if (const auto popup = found->Get<Popup>()) popup->PopupType = type;
    return found;
}

}
