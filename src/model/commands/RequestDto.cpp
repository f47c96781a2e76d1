/*
 * Registers the request types with the short keys that stand for their members in the data sent to
 * the server. `RequestDtoOf` derives from `RequestDto` and adds the key "o" for the command's
 * input, so a new member here needs a key other than "o" and those already listed. `UserRefreshes`
 * is hidden because only the client compares it.
 */
#include "model/commands/RequestDto.h"

#include "model/messages/KnownUsersData.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserGameSettings.h"
#include "model/quests/Achievement.h"
#include "model/sector/ClickedBuildingInfo.h"
#include "model/sector/OpenedBoxInfo.h"

namespace vantrel {

// The key "n" also names `RefreshRequests` in `RequestDto`, but the two don't clash, because this
// object is nested in that member.
VANTREL_TYPE(RefreshRequestsDto, Object,
    FIELD(RefreshKnownUserNotes, "n"))

VANTREL_TYPE(RequestDto, Object,
    FIELD(KnownUserRevision, "r"),
    FIELD(KnownServerTime, "t"),
    FIELD(KnownQuestIds, "q"),
    FIELD(LastKnownMessageId, "km"),
    FIELD(RefreshRequests, "n"),
    FIELD(MessagesRemoveIds, "z"),
    FIELD(MessagesMarkAsReadIds, "m"),
    FIELD(GlobalMessagesMarkAsReadIds, "y"),
    FIELD(ReadAchievementDtos, "a"),
    FIELD(FavoriteUsers, "k"),
    FIELD(FavoriteLocations, "i"),
    FIELD(UpdatedSettings, "s"),
    FIELD(UpdatedChatSettings, "w"),
    FIELD(LastVipChatMessageId, "h"),
    FIELD(CurrentUserSessionStartTime, "u"),
    FIELD(CurrentUserSessionInGameTimeMs, "g"),
    FIELD(ClickedResourceBuildingIds, "e"),
    FIELD(OpenedBoxes, "b"),
    FIELD(DragonHitsMade, "hm"),
    FIELD(IsForceRefresh, "j"),
    FIELD(MarkedQuestsAsRead, "p"),
    FIELD(DenyLowLevelUserSendMessage, "v"),
    FIELD(KnownAllianceEffectsUpdateTime, "an"),
    FIELD(KnownServiceMessageIds, "sm"),
    HIDDEN(UserRefreshes))

}
