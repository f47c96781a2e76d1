#include "model/alliance/GiveAllianceActivityBonusCmd.h"

#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(GiveAllianceActivityBonusInput, Object,
    FIELD(BonusFromDay, "b"))

GiveAllianceActivityBonusCmd::GiveAllianceActivityBonusCmd(const Ref<AllianceActivityDayHistory>& day)
    : UserEditCmd("AllianceActivityManager.GiveBonus",
                  MakeInput<GiveAllianceActivityBonusInput>([&](auto& input) { input.BonusFromDay = day; })) {}

/// Checks if the player can claim the reward for the alliance's activity on the day `BonusFromDay`. If the alliance was
/// active enough yesterday, each member can claim a reward once.
void GiveAllianceActivityBonusCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& alliance = user.Alliance();
    if (!Features()->AllianceActivity->Enabled) throw ClientLogicException("Feature is disabled.");
    if (!alliance.HasAlliance())
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, "User doesn't have an alliance.");
    if (alliance.DeletionInProgress())
        throw ClientLogicException(ErrorCode::Alliance_Deleted, "The alliance is being deleted.");
    // HasActiveAward() returns false if there is no reward for yesterday, or if the player has already claimed it.
    if (!alliance.Activity().HasActiveAward()) throw ClientLogicException("No active awards found.");
    // GetLastAllianceActiveBonusDay() returns yesterday. The reward for an earlier day can't be claimed any more, even
    // if the player hasn't claimed it.
    if (!alliance.Activity().GetLastAllianceActiveBonusDay()->Equals(*input->BonusFromDay))
        throw ClientLogicException("Reward has already been claimed.");
}

void GiveAllianceActivityBonusCmd::PreEdit(UserEditGuard& user, const Input& input) {
    const auto state = user.Alliance().Activity().GiveActivityBonus(input->BonusFromDay);
    AddUndo([state](UserEditGuard& user) { user.Alliance().Activity().UndoGiveActivityBonus(*state); });
}

void GiveAllianceActivityBonusCmd::Finish(UserEditGuard& user, const Input& input) {
    user.Notifications().Enqueue(New<AllianceActivityRewardObtainedNotification>(input->BonusFromDay));
}

}
