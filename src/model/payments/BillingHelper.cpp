/*
 * Tells which payment store applies to this session and identifies the player and the app, reading
 * the current settings at each call. DeviceType() selects the entry in StoreSettings(), and
 * HasStore() and IsStoreSimulated() build on both, so a change to the device type affects them
 * all. ShowError() reports a fault through the event queue.
 */
#include "model/payments/BillingHelper.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "model/payments/BillingSettings.h"
#include "net/FaultDto.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/errors/ErrorManager.h"
#include "services/game/BaseGameCmd.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "system/Digest.h"

namespace vantrel {

DeviceOSId BillingHelper::DeviceType() {
    // Logins for trials get None whatever the real device is, which leads them to the simulated
    // store. Missing device settings give None as well.
    const auto login = AppModel::Settings().Login();
    if (login && login->IsForTrials) return DeviceOSId::None;
    const auto device = AppModel::Settings().Device();
    return device ? device->DeviceType : DeviceOSId::None;
}

/// `DeviceOSId::None` means a developer's machine. Its store is simulated, so purchases cost nothing. The server's
/// settings call this store `Editor`.
Ref<const BillingPaymentSettings> BillingHelper::StoreSettings(DeviceOSId device) {
    const auto billing = AppModel::Settings().Billing();
    if (!billing) return nullptr;
    switch (device) {
    case DeviceOSId::iOs: return billing->Apple;
    case DeviceOSId::Android: return billing->Google;
    case DeviceOSId::None: return billing->Editor;
    default: return nullptr;
    }
}

bool BillingHelper::HasStore() { return static_cast<bool>(StoreSettings(DeviceType())); }
// None alone isn't enough: without `Editor` settings there is no store to simulate, and both
// methods return false.
bool BillingHelper::IsStoreSimulated() { return DeviceType() == DeviceOSId::None && HasStore(); }

// Unlike Email(), this doesn't check for null, so the server settings and the credentials must be
// present before the call.
String BillingHelper::UserSocialId() { return AppModel::Settings().GameServer()->Credentials()->UserSocialId; }
String BillingHelper::AppKey() { return AppModel::Settings().GameServer()->Info()->AppKey; }

String BillingHelper::Email() {
    const auto user = AppModel::Auth().GetCurrent();
    return user && user->GlobalCredentials ? user->GlobalCredentials->Email : String();
}

String BillingHelper::GetHash(const String& userSocialId) { return DigestHex(DigestKind::Sha1, userSocialId); }

void BillingHelper::ShowError(const FaultDto& fault) {
    GlobalEventGameCmdError error;
    error.Message = AppModel::Errors().GetMessage(fault, ErrorSource::GameCommand);
    error.Buttons = ErrorDialogResult::Support | ErrorDialogResult::Continue;
    // The handler captures nothing from this method, because it runs after the method has
    // returned. Continue needs no action.
    error.ResultProcessingAction = [](ErrorDialogResult result) {
        if (result == ErrorDialogResult::Support) StaticEvent::DispatchEnqueue(GlobalEventNeedSupport{});
    };
    StaticEvent::DispatchEnqueue(error);
}

}
