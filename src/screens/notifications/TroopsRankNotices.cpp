#include "screens/notifications/TroopsRankNotices.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierBattleInfo.h"
#include "model/army/TroopsTierNotifications.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/FormOpener.h"
#include "screens/mail/MailHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(BattleExperienceActivatedPopupContext, PopupContextBase,
    FIELD(TroopItems), FIELD(HasReport), FIELD(Building), METHOD(OnBattleReportClick), METHOD(OnBuildingClick))

void BattleExperienceActivatedPopupContext::OnBattleReportClick() {
    const auto report = CurrentState()->BattleReportId.value_or(0);
    ClosePopup();
    MailHelper::OpenReport(report);
}

/// Opens the building that raises the rank of the shown troops. If the player doesn't have it, shows how to get it.
void BattleExperienceActivatedPopupContext::OnBuildingClick() {
    const auto type = StaticData::GetObjectType(_buildingTypeId);
    ClosePopup();
    const auto user = AppModel::ReadUser();
    // A building under construction has the level 0.
    if (const auto building = user.Sector().GetBuildingByType(type->Id, /*minLevel=*/1))
        FormManagerExtensions::OpenBuilding(UserRef(user, building));
    else
        FormManagerExtensions::OpenObjectInfo(type);
}

using Infos = List<Ref<TroopsTierBattleInfo>>;
using enum NotificationDisplayState;

/// A tier is a group of troop types that always have the same rank. Returns one of these types, which the popup shows
/// for the whole tier. Returns 0 if the tier is empty.
static int32_t GetTroopsOf(int32_t tierId) {
    const auto tier = StaticData::Current()->GetTroopsTier(tierId);
    return tier && !tier->AffectedTroopsTypeIds.IsNullOrEmpty()
               ? TroopsTypeIdExtensions::ToRegular(tier->AffectedTroopsTypeIds[0])
               : 0;
}

/// Returns true if the player can train at least one troop type of this tier.
static bool CanTrain(const UserReadGuard& user, int32_t tierId) {
    const auto tier = StaticData::Current()->GetTroopsTier(tierId);
    return tier && tier->AffectedTroopsTypeIds && tier->AffectedTroopsTypeIds.Any([&](int32_t id) {
        const auto type = StaticData::GetObjectType(id);
        if (!type || !TroopsTypeIdExtensions::IsTrainable(*type)) return false;
        const auto sold = user.Buying().GetBuyingObject(type);
        return sold && !sold->Buyable().IsLocked();
    });
}

/// Returns the experience that the player's troops got in this battle, with one entry for each tier of troops.
static Infos GetInfos(const UserReadGuard& user, const BattleResult& battle) {
    for (const auto& infos : {battle.DefenderTroopsTiersInfosByUser, battle.AttackerTroopsTiersInfosByUser})
        if (infos && infos.ContainsKey(user.Id())) return infos[user.Id()];
    return Infos::New();
}

/// In battles, troops get experience for their next rank (`Level` in the code). Returns the troops that have enough of
/// it after this battle, with one type for each tier. Leaves out troops whose rank is already being raised, and troops
/// that the player can't train.
static List<int32_t> GetReadyTroops(const UserReadGuard& user, const Ref<Message>& message) {
    auto ready = List<int32_t>::New();
    if (!Features()->TroopsLevels->Enabled || !message || !message->Body->BattleResult) return ready;
    for (const auto& info : GetInfos(user, *message->Body->BattleResult)) {
        const auto rank = user.TroopsLevels().GetLevelInfo(info->TierId);
        if (TroopsLevelWrapper::IsTroopUpdateInProgress(rank)) continue;
        constexpr int32_t FirstRank = 1;
        const int32_t currentRank = rank ? rank->Level() : FirstRank;
        const auto nextRank = TroopsLevelWrapper::GetTierTypeLevelInfo(info->TierId, currentRank + 1);
        const bool hasEnoughExperience =
            nextRank && info->ExperienceTierTotalAfter >= static_cast<double>(nextRank->BattleExperienceRequired);
        const int32_t troopsTypeId = GetTroopsOf(info->TierId);
        if (hasEnoughExperience && troopsTypeId && CanTrain(user, info->TierId)) ready.Add(troopsTypeId);
    }
    return ready;
}

/// Shows some troops and the building that raises their rank. After a battle, these are the troops that have enough
/// experience for their next rank. Otherwise, these are the troops that have just reached a new rank.
void BattleExperienceActivatedPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const auto& reportId = CurrentState()->BattleReportId;
    const auto message = reportId ? user.Messages().Repository().GetMessage(*reportId) : nullptr;
    const auto battleInfos = message ? GetInfos(user, *message->Body->BattleResult) : Infos();
    // The player may have raised the rank of some troops while the popup was waiting, so check again which troops are
    // ready.
    const auto troops = message ? GetReadyTroops(user, message) : CurrentState()->TroopsTypeIds;
    // After a battle, show the rank and the experience from its report. Otherwise show the current rank.
    const auto getRank = [&](int32_t troopsTypeId) -> Ref<IRankInfoProvider> {
        const auto tierId = StaticData::Current()->GetTroopsTierId(troopsTypeId);
        const auto info = battleInfos
                              ? battleInfos.FirstOrDefault([&](const auto& each) { return each->TierId == tierId; })
                              : nullptr;
        if (info) return New<BattleResultUnitRankInfoProvider>(info, info->Level);
        return New<UnitRankInfoProvider>(/*showBattleExp=*/true);
    };
    TroopItems->Set(user, troops.Select([&](int32_t id) {
        return TroopItemContext::Params{
            .Type = StaticData::GetObjectType(id), .OwnerType = TroopsOwnerType::Own, .Rank = getRank(id)};
    }));
    HasReport.Set(reportId.has_value());
    // There is at least one type of troops, because the popup only opens if some are ready. So `troops[0]` exists.
    _buildingTypeId = TroopsLevelWrapper::GetUpgradeTroopsBuildingId(
        StaticData::Current()->GetTroopsTierId(troops[0]));
    const auto building = StaticData::GetObjectType(_buildingTypeId);
    Building.Set(building ? LocalizedText::TextOf(building->Name) : String(""));
}

/// Adds the popup about these troops to the popup queue. When the popup is about to open, `isDue` is called. If it
/// returns false, the popup is skipped. `onFinished` is called when the popup has closed or was skipped. Returns false
/// if `troops` is empty.
static bool Open(const List<int32_t>& troops, std::optional<int64_t> report, const Action<>& onFinished,
                 Func<bool()> isDue = nullptr) {
    if (troops.Count() == 0) return false;
    PopupQueue::Instance().Enqueue(New<BattleExperienceState>(troops, report, onFinished), PopupQueueLayerId::Popups,
                                   std::move(isDue), [onFinished](bool hasOpened) {
                                       if (!hasOpened) onFinished.SafeInvoke();
                                   });
    return true;
}

/// Returns true if the player is looking at the base and no screen is open. At other times, the popup would have to
/// wait in the `PopupQueue`, and no other notification with a popup could be shown before it.
static bool CanOpen(const NotificationScreen& screen) {
    return screen.IsSectorActive && !screen.OpenedForm && !screen.IsBusy;
}

class ExperienceGainedKind final : public NotificationKind {
public:
    ExperienceGainedKind() : NotificationKind(typeid(TroopsTierExperienceGainedNotification)) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                                             const NotificationStatesHistory& history,
                                             const NotificationScreen& screen) const override {
        static constexpr int32_t DisplayInterval = 300;
        if (GetReadyTroops(user, ReportOf(user, notification)).Count() == 0) return Never;
        return CanOpen(screen) && !history.WasShownWithin(user, notification, DisplayInterval) ? Now : Later;
    }
    bool OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                  Action<> onFinished) const override {
        const auto report = ReportOf(user, notification);
        return Open(GetReadyTroops(user, report), report->Header->Id, std::move(onFinished), [notification] {
            const auto user = AppModel::ReadUser();
            return GetReadyTroops(user, ReportOf(user, notification)).Count() > 0;
        });
    }

private:
    /// Returns the report that the notification announces. Returns null if the player has deleted it.
    static Ref<Message> ReportOf(const UserReadGuard& user, const Ref<BaseNotification>& notification) {
        return static_cast<const MessageReceivedNotification&>(*notification).MessageRef.Get(user);
    }
};

class RankReachedKind final : public NotificationKind {
public:
    RankReachedKind() : NotificationKind(typeid(TroopsTierUpgradeFinishedNotification)) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard&, const Ref<BaseNotification>& notification,
                                             const NotificationStatesHistory&,
                                             const NotificationScreen& screen) const override {
        if (!GetTroopsOf(TierOf(notification))) return Never;
        return CanOpen(screen) ? Now : Later;
    }
    bool OpenView(const UserReadGuard&, const Ref<BaseNotification>& notification, Action<> onFinished) const override {
        const int32_t tierId = TierOf(notification);
        return Open({GetTroopsOf(tierId)}, {}, std::move(onFinished), [tierId] {
            const auto tier = AppModel::ReadUser().TroopsLevels().GetLevelInfo(tierId);
            return tier && tier->UnappliedPoints > 0;
        });
    }

private:
    static int32_t TierOf(const Ref<BaseNotification>& notification) {
        return static_cast<const TroopsTierUpgradeFinishedNotification&>(*notification).TierId;
    }
};

static void MakeKinds() {
    static const ExperienceGainedKind experienceGained;
    static const RankReachedKind rankReached;
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
