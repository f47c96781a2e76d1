#include "model/messages/SetUserLocaleCmd.h"

#include "core/AppModel.h"
#include "core/MainThread.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

SetUserLocaleCmd::SetUserLocaleCmd(const String& locale) : GameCmd("SetUserLocale", locale) {
    EventCategory = EventCategory::Settings;
}

/// The server has accepted the player's new language. Stores it in the settings and in the player's state.
void SetUserLocaleCmd::OnOk() {
    const auto locale = Request()->Dto;
    if (String::IsNullOrEmpty(locale))
        throw NullReferenceException("SetUserLocaleCmd: _locale is null or empty.");
    // Enqueue this update to the main thread before the command's callbacks are enqueued there. So the callbacks
    // already find the new language in the settings.
    MainThread::Enqueue("SetUserLocaleCmd", [locale] {
        AppModel::Settings().GameServer()->UpdateLocale(locale);
        if (AppModel::IsActive()) AppModel::EditUser().GameSettings().SetLocaleName(locale);
    });
}

}
