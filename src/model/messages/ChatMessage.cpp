/*
 * Links the fields of the message classes to their short names in serialized data. The names count
 * per class: "t" is the type of an event but the time of a chat message. The read flag isn't
 * listed, so a message that was just read from data starts with the flag's default, which is read.
 */
#include "model/messages/ChatMessage.h"

#include "base/Register.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/map/MapPos.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {

VANTREL_TYPE(AdministrativeChatMessage, Object,
    FIELD(Type, "t"),
    FIELD(UserId, "u"),
    FIELD(UserPos, "g"),
    FIELD(AllianceA, "a"),
    FIELD(AllianceB, "b"),
    FIELD(AllianceNameA, "z"),
    FIELD(AllianceNameB, "x"),
    FIELD(TowerId, "i"),
    FIELD(TowerNumber, "n"),
    FIELD(TowerLevel, "l"),
    FIELD(TowerPos, "p"),
    FIELD(AchievementTypeId, "c"),
    FIELD(AchievementLevel, "h"),
    FIELD(Time, "d"),
    FIELD(Points, "s"),
    FIELD(Name, "f"),
    FIELD(BannedUntil, "m"),
    FIELD(BanReason, "j"),
    FIELD(AllianceStatistics, "e"))

VANTREL_TYPE(ChatMessage, Object,
    FIELD(Id, "i"),
    FIELD(Time, "t"),
    FIELD(UserId, "u"),
    FIELD(UserSegmentId, "s"),
    FIELD(UserName, "n"),
    FIELD(Text, "m"),
    FIELD(ClearRoom, "c"),
    FIELD(AdministrativeMessage, "d"))

}
