#include "screens/notifications/DangerNotices.h"

#include "core/AppModel.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/EffectInfo.h"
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

/// New players can't be attacked for some time. Returns true if this protection has ended and the player must be
/// warned. Returns true only once, and not while a shield protects the player. The protection can end while the game is
/// closed, so a setting on the device remembers that the player was protected.
static bool HasProtectionEnded(const UserReadGuard& user) {
    const auto key = Format("WasNoviceProtected-{0}-{1}", AppModel::Auth().GetPlayerKey(),
                            user.Stats().RegistrationTime().Ticks());
    auto& settings = AppModel::Settings().Local;
    const bool wasProtected = settings.IsExist(key);
    const bool isProtected = user.Experience().IsUserUnderNoviceProtection();
    const bool hasChanged = isProtected != wasProtected;
    if (!hasChanged) return false;
    if (isProtected) {
        settings.SetInt(key, 1);
    } else {
        // A shield still protects the player, so don't warn yet. The setting on the device stays, and a later call
        // checks this again.
        const bool hasShield = ShieldHelper::GetActiveShield(user) != EffectTypeId::None;
        if (hasShield) return false;
        settings.DeleteKey(key);
    }
    settings.Save();
    return !isProtected;
}

/// Returns a notification for each enemy march that wasn't there at the last call. Also returns one if the protection
/// of new players has ended.
List<Ref<BaseNotification>> DangerWatch::FindNew(const UserReadGuard& user) {
    auto found = List<Ref<BaseNotification>>::New();
    std::set<std::pair<int64_t, int64_t>> currentMarches;
    for (const auto& unit : user.Units().Get().Where(UnitIs::Enemy && UnitIs::TroopsPayload && UnitIs::Incoming)) {
        const std::pair march(unit->OwnerUserId, unit->UnitId);
        currentMarches.insert(march);
        if (!_marches.contains(march)) found.Add(New<UnitAddedNotification>(unit));
    }
    _marches = std::move(currentMarches);
    if (HasProtectionEnded(user)) found.Add(New<NoviceProtectionEndedNotification>());
    return found;
}

/// Warns the player that the protection of new players has ended. A tap opens the shop with shields.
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
