#include "view/widgets/TextProviders.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(LocalizeComponent, Component, FIELD(Key), FIELD(Format), METHOD(Invoke))
VANTREL_TYPE(UUILocalize, LocalizeComponent)

String LocalizeComponent::GetText() const { return vantrel::Format(Format, Localizer::SafeLocalize(Key)); }

/// Shows the translation of `Key` in the text of this node.
void UUILocalize::WhenEnabled() {
    const auto text = Node()->Get<Text>();
    if (!text) return;
    // If the template sets no `Key`, the text in the template is the key of the translation.
    if (String::IsNullOrEmpty(Key)) Key = text->GetText();
    text->SetText(GetText());
    Invoke();  // raises `TextChanged`
}

}
