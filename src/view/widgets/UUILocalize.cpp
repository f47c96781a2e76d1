/*
 * Replaces the content of a text element with its translation whenever the component is enabled.
 */
#include "view/widgets/UUILocalize.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(UUILocalize, Component, "Assets.Core.Views.EngineUI.UUILocalize", FIELD(Key), FIELD(Format))

void UUILocalize::WhenEnabled() {
    const auto text = Node()->Get<Text>();
    if (!text) return;
    // `Key` keeps the original text, so that enabling again doesn't look up the translated text.
    if (String::IsNullOrEmpty(Key)) Key = text->GetText();
    text->SetText(vantrel::Format(Format, Localizer::SafeLocalize(Key)));
}

}
