#include "view/widgets/LanguageTextConfigurator.h"

#include "base/Register.h"
#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(LanguageTextConfigurator::FontSettings, Object,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.LanguageTextConfigurator+FontSettings",
    FIELD(Id, "Language"), FIELD(Size), FIELD(LineSpacing), FIELD(Wraps), FIELD(OverflowsDown))
VANTREL_TYPE(LanguageTextConfigurator, Component,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.LanguageTextConfigurator", FIELD(TextComponent), FIELD(Settings))

/// Gives the text the font settings for the language in which the game is shown. If `Settings` doesn't contain this
/// language, the text stays as it is.
void LanguageTextConfigurator::WhenStarted() {
    const auto language = LanguageHelper::GetLanguage(AppModel::Settings().GetDeviceCulture().Name.View());
    const auto settings = Settings.FirstOrDefault([=](const Ref<FontSettings>& each) { return each->Id == language; });
    if (!settings || !TextComponent) return;
    TextComponent->SetFontSize(settings->Size);
    TextComponent->SetLineSpacing(settings->LineSpacing);
    TextComponent->SetWraps(settings->Wraps);
    TextComponent->SetOverflowsDown(settings->OverflowsDown);
}

}
