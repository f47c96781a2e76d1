#include "model/alliance/UserAllianceData.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityData.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/GlobalEventsWrapper.h"

namespace vantrel {

VANTREL_TYPE(UserAllianceRequest, Object,
    FIELD(AllianceId, "i"),
    FIELD(Date, "d"))

VANTREL_TYPE(UserAllianceInvitation, Object,
    FIELD(AllianceId, "i"),
    FIELD(InviterUserId, "u"),
    FIELD(Date, "d"))

VANTREL_TYPE(BoughtAllianceExtension, Object,
    FIELD(AllianceId, "a"),
    FIELD(ExtensionId, "i"))

VANTREL_TYPE(UserAllianceData, Object,
    FIELD(AllianceId, "i"),
    FIELD(RankId, "r"),
    FIELD(CanUseAntigen, "c"),
    FIELD(CanMakeDiplomaticDecisions, "w"),
    FIELD(Requests, "a"),
    FIELD(Invitations, "n"),
    FIELD(MobilizersCount, "mc"),
    FIELD(MobilizersWasGiven, "d"),
    FIELD(JoinDate, "j"),
    FIELD(TrialFinishExpectedDate, "tf"),
    FIELD(TrialFinishedRealDate, "tfr"),
    FIELD(AchievementsWereGranted, "g"),
    FIELD(BoughtExtensions, "e"),
    FIELD(IsTrial, "t"),
    FIELD(TowerUpdatesToday, "u"),
    FIELD(LeavingDate, "v"),
    FIELD(LastAllianceId, "o"),
    FIELD(TroopsTrainedPowerPoints, "at"),
    FIELD(RaidLocationsCompleted, "al"),
    FIELD(ResourcesRobbed, "ar"),
    FIELD(DailyQuestsCompleted, "ad"),
    FIELD(OpponentLossesPowerPoints, "ak"),
    FIELD(AllianceMissions, "ms"),
    FIELD(AllianceChatRooms, "cs"),
    FIELD(LastHistoryProcessedDate, "ce"),
    FIELD(LastAllianceHistoryProcessedDate, "ca"),
    FIELD(ActivityData, "aa"),
    FIELD(AllianceHelpData, "ah"))

/// Replaces the player's data about alliances by newer data from the server (`other`). Only the player's requests for
/// help are merged one by one, so that the player is notified about new answers to them.
void UserAllianceData::Update(UserEditGuard& user, const Ref<UserAllianceData>& other) {
    const bool isOtherAlliance = AllianceId != other->AllianceId;
    // CopyMembers() also replaces the requests for help. So put the old ones back, and then merge them.
    const auto helpData = AllianceHelpData;
    UpdatableUtils::CopyMembers(*this, *other);
    AllianceHelpData = helpData;
    UpdatableUtils::Update(user, AllianceHelpData, other->AllianceHelpData);
    const auto& alliance = user.Alliance();
    alliance.OnChanged.Enqueue();
    alliance.Help().OnChanged.Enqueue();
    alliance.Tactics().OnChanged.Enqueue();
    AppModel::Chat().UpdateAllianceRoomIds();
    // Some upcoming events depend on the alliance. Load their list again if the player is in another alliance now.
    if (isOtherAlliance) user.GlobalEvents().TryRefreshUpcomingGlobalEvents();
}

}
