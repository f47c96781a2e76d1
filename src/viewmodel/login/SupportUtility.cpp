/*
 * Joins addresses from the build settings with page paths and has the app view open them; support
 * pages share one guarded helper, while legal pages use their own address and check it separately.
 */
#include "viewmodel/login/SupportUtility.h"

#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "services/settings/LanguageHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"

namespace vantrel {

static constinit Logger Log("SupportUtility");

bool SupportUtility::IsAvailable() { return !String::IsNullOrEmpty(BuildSettingsConfig::SupportUrl()); }

static void Open(const String& page) {
    if (!SupportUtility::IsAvailable()) return Log.Warn("This build has no support centre");
    // The parts are joined as they are, so `page` must bring its own leading slash.
    AppViewModel::AppView()->OpenUrl(BuildSettingsConfig::SupportUrl() + page);
}

void SupportUtility::OpenSupport(bool closeForms) {
    // This happens before `Open` checks the support address, so popups close even if no page
    // opens.
    if (closeForms) AppViewModel::CloseAllPopups();
    Open(Format("/hc/en-us/requests/new?ticket_form_id={0}", BuildSettingsConfig::SupportTicketForm()));
}

void SupportUtility::OpenKnowledgeBase() { Open("/hc/categories/" + BuildSettingsConfig::SupportCategory()); }

void SupportUtility::OpenLegalPage(const char* page) {
    constexpr std::string_view TranslatedLanguages[] = {"en", "ru", "de", "fr", "it", "es", "ja", "ko"};
    const auto locale = LanguageHelper::GetCurrentLocaleShortName();
    // Only an exact match counts, and a null name is compared as empty text. For example, "pl"
    // isn't listed, so "terms-of-use" becomes "/en/legal/terms-of-use" after the site address.
    const bool isTranslated = std::find(std::begin(TranslatedLanguages), std::end(TranslatedLanguages),
                                        locale.ViewOrEmpty()) != std::end(TranslatedLanguages);
    const auto site = BuildSettingsConfig::LegalUrl();
    // Without a legal address, nothing opens and no warning is logged.
    if (!String::IsNullOrEmpty(site))
        AppViewModel::AppView()->OpenUrl(Format("{0}/{1}/legal/{2}", site, isTranslated ? locale : String("en"), page));
}

}
