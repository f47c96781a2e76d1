#include "viewmodel/login/SupportUtility.h"

#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"

namespace vantrel {

static constinit Logger Log("SupportUtility");

static void Open(const char* page) {
    const auto site = BuildSettingsConfig::SupportUrl();
    if (String::IsNullOrEmpty(site)) return Log.Warn("This build has no support centre");
    AppViewModel::AppView()->OpenUrl(site + page);
}

void SupportUtility::OpenSupport(bool closeForms) {
    if (closeForms) AppViewModel::CloseAllPopups();
    Open("/hc/en-us/requests/new");
}

void SupportUtility::OpenKnowledgeBase() { Open("/hc/categories"); }

}
