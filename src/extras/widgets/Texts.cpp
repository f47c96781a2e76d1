/*
 * Adapts texts to the language and to the available space. Font settings are applied when
 * `LanguageTextConfigurator` starts, while `UUIMultiLocalize` builds its text again each time it
 * is enabled. Both components that take several keys translate them one by one with
 * `Localizer::SafeLocalize`.
 */
#include "extras/widgets/Texts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(LanguageTextConfigurator::FontSettings, Object,
    FIELD(Id, "Language"), FIELD(Size), FIELD(LineSpacing), FIELD(Wraps), FIELD(OverflowsDown))
VANTREL_TYPE(LanguageTextConfigurator, Component, FIELD(TextComponent), FIELD(Settings))
VANTREL_TYPE(MultiLocalizeComponent, Component, FIELD(Keys), METHOD(Invoke))
VANTREL_TYPE(UUIMultiLocalize, Component, FIELD(Values), FIELD(Format))
VANTREL_TYPE(TextProviderBinding, TextBinding)
VANTREL_TYPE(UUITextExtended, UUIText, FIELD(MaxSizeRect))

/// Gives the text the font settings for the language in which the game is shown. If `Settings` doesn't contain this
/// language, the text stays as it is.
void LanguageTextConfigurator::WhenStarted() {
    const auto language = LanguageHelper::GetLanguage(AppModel::Settings().GetDeviceCulture().Name.View());
    // If `Settings` contains a language twice, the first entry counts.
    const auto settings = Settings.FirstOrDefault([=](const Ref<FontSettings>& each) { return each->Id == language; });
    if (!settings || !TextComponent) return;
    TextComponent->SetFontSize(settings->Size);
    TextComponent->SetLineSpacing(settings->LineSpacing);
    TextComponent->SetWraps(settings->Wraps);
    TextComponent->SetOverflowsDown(settings->OverflowsDown);
}

List<String> MultiLocalizeComponent::GetTexts() const {
    // Without keys, callers get an empty list instead of null.
    return Keys ? Keys.Select(&Localizer::SafeLocalize) : List<String>::New();
}

void UUIMultiLocalize::WhenEnabled() {
    const auto text = Node()->Get<Text>();
    if (!text || !Values) return;
    const auto texts = Values.Select(&Localizer::SafeLocalize);
    // The format goes through `LocalizeFormat` before the translated values are filled in.
    text->SetText(TextBinding::Fill(TextBinding::LocalizeFormat(Format), texts));
}

LayoutSize UUITextExtended::SizeOn(int32_t axis) const {
    auto size = UUIText::SizeOn(axis);
    // Only the preferred size is limited. With a `MaxSizeRect` 200 wide, a preferred width of 300
    // becomes 200, and 150 stays 150. Axis 0 is the width, and other values mean the height.
    if (MaxSizeRect)
        size.preferred = std::min(size.preferred, axis == 0 ? MaxSizeRect->Width() : MaxSizeRect->Height());
    return size;
}

}
