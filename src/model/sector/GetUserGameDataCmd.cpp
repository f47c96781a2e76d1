#include "model/sector/GetUserGameDataCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserGameData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(UserGameDataInput, Object,
    FIELD(VisitorUserId, "v"),
    FIELD(UserId, "i"))

VANTREL_TYPE(UserGameDataOutput, Object,
    FIELD(UserId, "i"),
    FIELD(GameData, "g"))

/// The game server consists of several servers, the segments. Returns the segment that has the data of this player. If
/// the client doesn't know the player's segment, returns that of the signed-in player.
static int32_t SegmentOf(int64_t userId) {
    for (const int64_t id : {userId, AppModel::UserId()})
        if (const auto note = AppModel::UserNotes()[id]) return note->SegmentId;
    return AppModel::Settings().GameServer()->SegmentId();
}

GetUserGameDataCmd::GetUserGameDataCmd(int64_t userId)
    : GameCmd("VisitUser3", MakeInput<UserGameDataInput>([&](auto& input) {
                  input.VisitorUserId = AppModel::UserId();
                  input.UserId = userId;
              })) {
    Request()->SetSegment(SegmentOf(userId));
}

}
