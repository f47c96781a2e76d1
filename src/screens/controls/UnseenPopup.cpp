#include "screens/controls/UnseenPopup.h"

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/accounts/AuthManager.h"

namespace vantrel {

/// Creates the key under which the device remembers the popup. If a player deletes the progress and starts a new game,
/// the player's id can stay the same. So the key also contains the time of registration, which is always new.
UnseenPopup::UnseenPopup(const UserReadGuard& user, std::string_view name)
    : _key(Format("UnseenPopup-{0}-{1}-{2}", AppModel::Auth().GetPlayerKey(), user.Stats().RegistrationTime().Ticks(),
                  name)) {}

bool UnseenPopup::IsRemembered() const { return LocalSettings().IsExist(_key); }

void UnseenPopup::Remember() const {
    if (IsRemembered()) return;
    LocalSettings().SetInt(_key, 1);
    LocalSettings().Save();
}

void UnseenPopup::Forget() const {
    LocalSettings().DeleteKey(_key);
    LocalSettings().Save();
}

}
