/*
 * Registers the chat settings. In the paired keys, the first letter gives the group and the second
 * the event: "at" and "rt" are tower actions for the Alliance and Radio fields.
 */
#include "model/messages/UserChatSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserChatSettings, Object,
    FIELD(AllianceDiplomaticRelations, "ad"),
    FIELD(AllianceTowerActions, "at"),
    FIELD(AllianceAchievements, "ac"),
    FIELD(AllianceWeeklyRatings, "ar"),
    FIELD(AllianceMinesAdded, "am"),
    FIELD(AllianceTowersAdded, "aa"),
    FIELD(RadioDiplomaticRelations, "rd"),
    FIELD(RadioTowerActions, "rt"),
    FIELD(RadioAchievements, "rc"),
    FIELD(RadioWeeklyRatings, "rr"),
    FIELD(RadioMinesAdded, "rm"),
    FIELD(RadioTowersAdded, "ra"),
    FIELD(SelectedRegionalChat, "sc"))

}
