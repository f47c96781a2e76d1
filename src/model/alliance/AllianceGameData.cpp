#include "model/alliance/AllianceGameData.h"

#include "base/Register.h"
#include "model/alliance/AllianceAchievementData.h"
#include "model/alliance/AllianceActivityData.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/KnownAllianceData.h"

namespace vantrel {

VANTREL_TYPE(AllianceAppearanceData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceAppearanceData",
    FIELD(ShortName, "s"),
    FIELD(Description, "d"),
    FIELD(ExtendedDescription, "e"),
    FIELD(Logo, "f"))

VANTREL_TYPE(AllianceAcademyData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceAcademyData",
    FIELD(AcademyEnabled, "e"),
    FIELD(AcademyWasEverEnabled, "w"),
    FIELD(CurrentCapacity, "u"),
    FIELD(MinUserLevel, "l"))

VANTREL_TYPE(AllianceMessageData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceMessageData",
    FIELD(MessageSentDate, "t"),
    FIELD(LeaderDailyMessagesSent, "l"),
    FIELD(DeputiesDailyMessagesSent, "d"))

VANTREL_TYPE(AllianceGameData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceGameData",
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

}
