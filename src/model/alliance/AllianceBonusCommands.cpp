#include "model/alliance/AllianceBonusCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/Achievement.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(AddAllianceMobilizerInput, Object, nullptr,
    FIELD(AllianceId, "a"),
    FIELD(MobilizersCount, "c"))

VANTREL_TYPE(AllianceExtendInput, Object, nullptr,
    FIELD(AllianceId, "a"),
    FIELD(ExtensionId, "i"))

AddAllianceMobilizerCmd::AddAllianceMobilizerCmd(int64_t allianceId, int32_t mobilizersCount)
    : UserEditCmd("Alliance.AddMobilizer", MakeInput<AddAllianceMobilizerInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.MobilizersCount = mobilizersCount;
                  })) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Mobilizers are rewards that players can give to their alliance. For every `MobilizersNeededForUpgrade` mobilizers,
/// the alliance can have one more member, but at most `MaxMemebersAddedByMobilizers` more. Checks if the player has as
/// many mobilizers as `input` gives away. Also checks that the alliance doesn't get more than it can use.
void AddAllianceMobilizerCmd::Validate(const UserReadGuard& user, const Ref<AddAllianceMobilizerInput>& input) {
    const auto& rules = *StaticData::Current()->AllianceData;
    if (user.Alliance().UserAllianceId() != input->AllianceId)
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, "User is not in alliance");
    const int64_t maxMobilizers = int64_t{rules.MaxMemebersAddedByMobilizers} * rules.MobilizersNeededForUpgrade;
    const int64_t receivedMobilizers = AppModel::AllianceNotes()[input->AllianceId]->MobilizersAddedCount;
    if (receivedMobilizers + input->MobilizersCount > maxMobilizers)
        throw ClientLogicException(ErrorCode::Alliance_MembersLimitReached, "Alliance members limit reached");
    if (user.Alliance().MobilizersCount() < input->MobilizersCount)
        throw ClientLogicException(ErrorCode::Alliance_NoMobilizers, "User has not enough mobilizers");
}

static void AddMobilizers(UserEditGuard& user, int32_t count) {
    user.Alliance().SetMobilizersCount(user.Alliance().MobilizersCount() + count);
    user.Alliance().OnChanged.Enqueue();
}

void AddAllianceMobilizerCmd::PreEdit(UserEditGuard& user, const Ref<AddAllianceMobilizerInput>& input) {
    AddMobilizers(user, -input->MobilizersCount);
    AddUndo([count = input->MobilizersCount](UserEditGuard& user) { AddMobilizers(user, count); });
}

AllianceExtendCmd::AllianceExtendCmd(int64_t allianceId, const Ref<const AllianceExtension>& extension)
    : UserEditCmd("Alliance.Extend", MakeInput<AllianceExtendInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.ExtensionId = extension->Id;
                  })),
      _extension(extension) {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AllianceExtendCmd::PreEdit(UserEditGuard& user, const Ref<AllianceExtendInput>&) {
    AddUndo(Payment::Pay(user, _extension->Price));
}

void AllianceExtendCmd::Finish(UserEditGuard& user, const Ref<AllianceExtendInput>&) {
    if (user.Alliance().HasAlliance()) {
        user.Alliance().Membership().SetMembersLimit(_extension->MembersLimit);
        user.Alliance().OnChanged.Enqueue();
    }
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::AllianceExtension, _extension->Price, -1);
}

AllianceAchievementApplyBonusCmd::AllianceAchievementApplyBonusCmd(AllianceAchievementTypeId typeId)
    : UserEditCmd("AllianceAchievement.ApplyBonus", typeId) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Checks if the player can use the bonus of an alliance achievement. New members must first complete their trial
/// period.
void AllianceAchievementApplyBonusCmd::Validate(const UserReadGuard& user, const AllianceAchievementTypeId& typeId) {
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

AllianceBonusesWindowShownCmd::AllianceBonusesWindowShownCmd() : UserEditCmd("Alliance.AllianceBonusesWindowShown") {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AllianceBonusesWindowShownCmd::PreEdit(UserEditGuard& user) {
    AddUndo(Change(*user.ConstructionData(), &ConstructionData::AllianceBonusWindowShownToday, true));
}

}
