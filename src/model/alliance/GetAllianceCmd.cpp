#include "model/alliance/GetAllianceCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/commands/WaitForUser.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "net/HttpFailover.h"

namespace vantrel {

static constinit Logger Log("GetAllianceCmd");

VANTREL_TYPE(GetAllianceOutput, Object,
    FIELD(AllianceId, "i"),
    FIELD(Name, "n"),
    FIELD(AllianceData, "d"),
    FIELD(UserNotes, "u"),
    FIELD(RatingLevelPos, "p"),
    FIELD(RatingValue, "v"),
    FIELD(KnownAllianceData, "w"),
    FIELD(TowerUnitsStats, "z"),
    FIELD(UserTroopsStats, "m"),
    FIELD(UserTroopsStatsLastWeek, "b"),
    FIELD(CooperativeAttackData, "cd"))

GetAllianceCmd::GetAllianceCmd(const Ref<const AllianceNote>& note) : GameCmd("GetAlliance", note->Id), _note(note) {
    Request()->SetSegment(note->SegmentId);
    SetFailover(HttpFailover::Disabled());
}

/// The server sends some parts of the alliance's data separately. Adds these parts to `data`: the relations to other
/// alliances, the joint attacks, and the statistics of the members' troops.
static void AddSeparateData(AllianceGameData& data, const GetAllianceOutput& output) {
    if (output.KnownAllianceData) data.KnownAllianceData = output.KnownAllianceData;
    if (output.CooperativeAttackData) data.CooperativeAttackData = output.CooperativeAttackData;
    if (data.TowerData) data.TowerData->TowerUserTroopsStats = output.TowerUnitsStats;
    if (!output.UserTroopsStats || !data.MembershipData || !data.MembershipData->Members) return;
    for (const auto& member : data.MembershipData->Members) {
        output.UserTroopsStats.TryGetValue(member->UserId, member->UserTroopsStats);
        if (output.UserTroopsStatsLastWeek)
            output.UserTroopsStatsLastWeek.TryGetValue(member->UserId, member->UserTroopsStatsLastWeek);
    }
}

/// Stores the player's alliance after it was loaded, and requests the names of players and places that its screens
/// show.
void GetAllianceCmd::OnOk(const Ref<GetAllianceOutput>& output) {
    if (!output || !output->AllianceData) return Log.Error("GetAllianceCmd: output is null");
    AppModel::UserNotes().Update(output->UserNotes);
    AddSeparateData(*output->AllianceData, *output);
    const auto alliance = New<Alliance>();
    alliance->Id = output->AllianceId;
    alliance->Name = output->Name;
    alliance->SegmentId = _note->SegmentId;
    alliance->RatingLevelPos = output->RatingLevelPos;
    alliance->RatingValue = output->RatingValue;
    alliance->GameData = output->AllianceData;
    {  // This block locks the player's state. End it before the chat is updated, because the chat has its own lock.
        const auto user = WaitForUser();
        if (user.Alliance().UserAllianceId() != _note->Id) return;  // the player has left the alliance meanwhile
        user.Alliance().Initialize(alliance);
        user.Alliance().LoadNotes();
    }
    AppModel::Chat().UpdateAllianceRoomIds();
}

}
