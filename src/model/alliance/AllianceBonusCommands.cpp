/*
 * Implements the purchase of an alliance extension and the use of an achievement bonus as commands
 * on the player's data. The extension is paid for in PreEdit(), and its effect on the alliance
 * follows in Finish(). The achievement command checks the player's right to the bonus in
 * Validate(), and its Finish() only queues a notification.
 */
#include "model/alliance/AllianceBonusCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/economy/Payment.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/Achievement.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(AllianceExtendInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(ExtensionId, "i"))

AllianceExtendCmd::AllianceExtendCmd(int64_t allianceId, const Ref<const AllianceExtension>& extension)
    : UserEditCmd("Alliance.Extend", MakeInput<AllianceExtendInput>([&](auto& input) {
                      // The request carries only the ids. The price and the new limit come from
                      // `_extension`, which the command keeps for the later steps.
                      input.AllianceId = allianceId;
                      input.ExtensionId = extension->Id;
                  })),
      _extension(extension) {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AllianceExtendCmd::PreEdit(UserEditGuard& user, const Ref<AllianceExtendInput>&) {
    // Registers how to reverse the payment, so that undoing the command returns the price.
    AddUndo(Payment::Pay(user, _extension->Price));
}

void AllianceExtendCmd::Finish(UserEditGuard& user, const Ref<AllianceExtendInput>&) {
    // The player may have no alliance by now, and then there is no limit to change.
    if (user.Alliance().HasAlliance()) {
        // Sets the limit to the extension's value instead of adding to it. An extension with a
        // limit of 60 gives 60, whatever the limit was before.
        user.Alliance().Membership().SetMembersLimit(_extension->MembersLimit);
        user.Alliance().OnChanged.Enqueue();
    }
    // This is outside the condition, so the spending is reported even if the player has no
    // alliance.
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::AllianceExtension, _extension->Price, -1);
}

AllianceAchievementApplyBonusCmd::AllianceAchievementApplyBonusCmd(AllianceAchievementTypeId typeId)
    : UserEditCmd("AllianceAchievement.ApplyBonus", typeId) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Checks if the player can use the bonus of an alliance achievement. New members must first complete their trial
/// period.
void AllianceAchievementApplyBonusCmd::Validate(const UserReadGuard& user, const AllianceAchievementTypeId& typeId) {
    // The achievement must be among those in the player's own statistics. The alliance's list
    // isn't consulted.
    const bool isEarned =
        user.Stats().AllianceAchievements().Any([&](const auto& achievement) { return achievement->TypeId == typeId; });
    if (!isEarned || !user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Alliance_CannotTakeAchievementBonus, "Cannot get bonus");
    if (user.Alliance().UserIsTrial())
        throw ClientLogicException(ErrorCode::Alliance_UserShouldPassTrialPeriod,
                                   "User should be in alliance for more then X days");
}

void AllianceAchievementApplyBonusCmd::Finish(UserEditGuard& user, const AllianceAchievementTypeId& typeId) {
    user.Notifications().Enqueue(New<AllianceAchievementBonusReceivedNotification>(typeId));
}

}
