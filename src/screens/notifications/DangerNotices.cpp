#include "screens/notifications/DangerNotices.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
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

/// Returns the key of a setting on this device for the current player. A player who starts again from the beginning can
/// keep the same id, so the key also contains the time of registration.
static String GetKey(const char* setting, const UserReadGuard& user) {
    return Format("{0}-{1}-{2}", setting, AppModel::Auth().GetPlayerKey(), user.Stats().RegistrationTime().Ticks());
}

/// New players can't be attacked for some time. Returns true if this protection has ended and the player must be
/// warned. Returns true only once, and not while a shield protects the player. The protection can end while the game is
/// closed, so a setting on the device remembers that the player was protected.
static bool HasProtectionEnded(const UserReadGuard& user) {
    const auto key = GetKey("WasNoviceProtected", user);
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

/// Returns a notification for each effect that has ended while the game was closed. A setting on the device remembers
/// the active effects, so that each end is announced only once. If an effect ends during the game, the normalization
/// announces this.
static List<Ref<BaseNotification>> FindEndedEffects(const UserReadGuard& user) {
    const auto key = GetKey("ActiveEffects", user);
    auto& settings = AppModel::Settings().Local;
    const auto knownIds = settings.GetString(key);
    auto activeIds = List<String>::New();
    auto ended = List<Ref<BaseNotification>>::New();
    for (const auto& effect : user.Effect().EffectItems()) {
        if (effect->ActiveState) activeIds.Add(ToString(effect->ActiveState->Id));
        const auto& finished = effect->FinishedState;
        const bool hasEndedBeforeSignIn = finished && finished->Until <= user.Stats().LastSignInTime();
        if (hasEndedBeforeSignIn && knownIds.Split(',').Contains(ToString(finished->Id)))
            ended.Add(New<EffectExpiredNotification>(StaticBlackMarketData::Find(finished->BlackMarketItemTypeId)));
    }
    if (const auto ids = String::Join(",", activeIds); ids != knownIds) {
        settings.SetString(key, ids);
        settings.Save();
    }
    return ended;
}

/// Returns true if the player must be told that the hospital has healed troops. Returns true only once for each group.
bool DangerWatch::HasNewHealedTroops(const UserReadGuard& user) {
    const auto healed = user.Hospital().GetHealedGroup();
    if (!healed || healed->Id == _healedGroupId) return false;
    _healedGroupId = healed->Id;
    return true;
}

/// Returns a notification for each march of enemies or allies to the player that wasn't there at the last call. Also
/// returns one if the protection of new players has ended, one for each effect that has ended while the game was
/// closed, and one if the hospital has healed troops.
List<Ref<BaseNotification>> DangerWatch::FindNew(const UserReadGuard& user) {
    auto found = List<Ref<BaseNotification>>::New();
    std::set<std::pair<int64_t, int64_t>> currentMarches;
    const auto isAnnounced = (UnitIs::Enemy || (UnitIs::Reinforcement && !UnitIs::ThisUser)) && UnitIs::TroopsPayload &&
                             UnitIs::Incoming;
    for (const auto& unit : user.Units().Get().Where(isAnnounced)) {
        const std::pair march(unit->OwnerUserId, unit->UnitId);
        currentMarches.insert(march);
        if (!_marches.contains(march)) found.Add(New<UnitAddedNotification>(unit));
    }
    _marches = std::move(currentMarches);
    if (HasProtectionEnded(user)) found.Add(New<NoviceProtectionEndedNotification>());
    found.AddRange(FindEndedEffects(user));
    if (HasNewHealedTroops(user)) found.Add(New<TroopsHealedNotification>());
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

/// Moves the healed troops from the hospital to the army. Does nothing if the player has already collected them.
static void CollectHealedTroops() {
    const auto healed = AppModel::ReadUser().Hospital().GetHealedGroup();
    if (!healed) return;
    New<EndHealingCmd>(healed->Id)
        ->IfOk([] { AppModel::EditUser().Notifications().Enqueue(New<UnitReturnedBackNotification>()); })
        ->Execute();
}

/// Tells the player that healed troops wait in the hospital. A tap collects them. Returns an empty banner if the player
/// has already collected them.
static NotificationBanner TroopsHealed(const UserReadGuard& user, const TroopsHealedNotification&) {
    if (!user.Hospital().GetHealedGroup()) return {};
    return {.Text = Localized("ui-notification-troopsHealed"),
            .OnClick = CollectHealedTroops,
            .Picture = "Pictures/Rewards/ReviveTime"};
}

static void MakeKinds() {
    static const BannerKind banners[] = {
        {NoviceProtectionEnded, {.Forbidden = ForbiddenForms::Light, .WaitsWhileBusy = true, .WaitsForForm = true}},
        {TroopsHealed, {.WaitsWhileBusy = true, .WaitsForForm = true}},
    };
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
