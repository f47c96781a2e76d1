#include "model/alliance/AllianceGameData.h"

#include "base/Register.h"
#include "model/alliance/AllianceAchievementData.h"
#include "model/alliance/AllianceActivityData.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(AllianceAppearanceData, Object,
    FIELD(ShortName, "s"),
    FIELD(Description, "d"),
    FIELD(ExtendedDescription, "e"),
    FIELD(Logo, "f"))

VANTREL_TYPE(AllianceAcademyData, Object,
    FIELD(AcademyEnabled, "e"),
    FIELD(AcademyWasEverEnabled, "w"),
    FIELD(CurrentCapacity, "u"),
    FIELD(MinUserLevel, "l"))

VANTREL_TYPE(AllianceMessageData, Object,
    FIELD(MessageSentDate, "t"),
    FIELD(LeaderDailyMessagesSent, "l"),
    FIELD(DeputiesDailyMessagesSent, "d"))

VANTREL_TYPE(AllianceGameData, Object,
    FIELD(Revision, "r"),
    FIELD(DeletionInProgress, "d"),
    FIELD(DeletionCannotBeCancelled, "c"),
    FIELD(CreationTime, "b"),
    FIELD(DeletionTime, "e"),
    FIELD(LastRenameTime, "l"),
    FIELD(AppearanceData, "a"),
    FIELD(MembershipData, "m"),
    FIELD(DiplomacyData, "x"),
    FIELD(KnownAllianceData, "w"),
    FIELD(TowerData, "t"),
    FIELD(AchievementData, "h"),
    FIELD(MessageData, "y"),
    FIELD(AcademyData, "n"),
    FIELD(PermissionData, "p"),
    FIELD(MissionData, "k"),
    FIELD(ChatData, "q"),
    FIELD(AllianceCityData, "i"),
    FIELD(TacticsData, "td"),
    FIELD(HelpData, "f"),
    FIELD(CooperativeAttackData, "sa"),
    FIELD(AlliancesEventData, "s"),
    FIELD(ActivityData, "aa"))

/// Takes over the alliance's data from a newer version that the server has sent, and raises the change events of all
/// parts, so that the screens show the new data.
void AllianceGameData::Update(UserEditGuard& user, const Ref<AllianceGameData>& other) {
    DeletionInProgress = other->DeletionInProgress;
    DeletionCannotBeCancelled = other->DeletionCannotBeCancelled;
    CreationTime = other->CreationTime;
    DeletionTime = other->DeletionTime;
    LastRenameTime = other->LastRenameTime;
    AppearanceData = other->AppearanceData;
    DiplomacyData = other->DiplomacyData;
    AchievementData = other->AchievementData;
    MessageData = other->MessageData;
    AcademyData = other->AcademyData;
    ChatData = other->ChatData;
    TacticsData = other->TacticsData;
    HelpData = other->HelpData;
    AlliancesEventData = other->AlliancesEventData;
    UpdatableUtils::Update(user, MembershipData, other->MembershipData);
    // The relations to other alliances usually arrive separately. If they are missing in `other`, keep the known ones.
    if (other->KnownAllianceData) UpdatableUtils::Update(user, KnownAllianceData, other->KnownAllianceData);
    UpdatableUtils::Update(user, PermissionData, other->PermissionData);
    if (other->MissionData) other->MissionData->Cache();  // stores the received missions by id
    UpdatableUtils::Update(user, MissionData, other->MissionData);
    UpdatableUtils::Update(user, TowerData, other->TowerData);
    UpdatableUtils::Update(user, AllianceCityData, other->AllianceCityData);
    UpdatableUtils::Update(user, ActivityData, other->ActivityData);
    // The next request tells the server which revision the client has. Set it last, so that the server sends the
    // changes again if an exception has stopped this update.
    Revision = other->Revision;
    const auto& alliance = user.Alliance();
    alliance.Chat().OnRoomsChanged.Enqueue();
    alliance.OnChanged.Enqueue();
    alliance.City().OnChanged.Enqueue();
    alliance.Tactics().OnChanged.Enqueue();
    alliance.Help().OnChanged.Enqueue();
    alliance.Activity().OnChanged.Enqueue();
}

}
