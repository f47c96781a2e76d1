#include "screens/notifications/DangerNotices.h"

#include "core/AppModel.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitNotifications.h"
#include "model/map/UnitWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/forms/MarketStates.h"
#include "screens/notifications/NotificationKind.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns true once after the protection has ended. This device remembers that the player was protected, because the
/// protection may end while the game is closed. A shield that the player has put up delays the answer.
static bool HasProtectionEnded(const UserReadGuard& user) {
    const auto key = Format("WasNoviceProtected-{0}-{1}", AppModel::Auth().GetPlayerKey(),
                            user.Stats().RegistrationTime().Ticks());
    auto& settings = AppModel::Settings().Local;
    const bool wasProtected = settings.IsExist(key);
    const bool isProtected = user.Experience().IsUserUnderNoviceProtection();
    if (isProtected == wasProtected) return false;
    if (isProtected) {
        settings.SetInt(key, 1);
    } else {
        if (ShieldHelper::GetActiveShield(user) != EffectTypeId::None) return false;
        settings.DeleteKey(key);
    }
    settings.Save();
    return !isProtected;
}

/// Returns notifications for enemies who have just set out, and for the end of the novice protection.
List<Ref<BaseNotification>> DangerWatch::FindNew(const UserReadGuard& user) {
    auto found = List<Ref<BaseNotification>>::New();
    auto marches = decltype(_marches)();
    for (const auto& unit : user.Units().Get().Where(UnitIs::Enemy && UnitIs::TroopsPayload && UnitIs::Incoming)) {
        const std::pair id(unit->OwnerUserId, unit->UnitId);
        marches.insert(id);
        if (!_marches.contains(id)) found.Add(New<UnitAddedNotification>(unit));
    }
    _marches = std::move(marches);
    if (HasProtectionEnded(user)) found.Add(New<NoviceProtectionEndedNotification>());
    return found;
}

static NotificationBanner NoviceProtectionEnded(const UserReadGuard&, const NoviceProtectionEndedNotification&) {
    return {.Text = Localized("ui-notification-noviceProtectionEnded"),
            .OnClick =
                [] {
                    AppViewModel::Forms()->Open(FormType::BlackMarketForm,
                                                New<BlackMarketState>(Categories::SectorShield));
                },
            .Picture = "Pictures/Rewards/Shield"};
}

static void MakeKinds() {
    static const BannerKind banners[] = {
        {NoviceProtectionEnded, {.Forbidden = ForbiddenForms::Light, .WaitsWhileBusy = true, .WaitsForForm = true}},
    };
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
