#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Selects the events of the alliance that the player sees in the chat. The `Radio` fields are for the radio and
/// regional rooms, the `Alliance` fields are for all other rooms.
class UserChatSettings : public Object {
    VANTREL_OBJECT(UserChatSettings)
    bool AllianceDiplomaticRelations = true;
    bool AllianceTowerActions = true;
    bool AllianceAchievements = true;
    bool AllianceWeeklyRatings = true;
    bool AllianceMinesAdded = true;
    bool AllianceTowersAdded = true;
    bool RadioDiplomaticRelations = false;
    bool RadioTowerActions = false;
    bool RadioAchievements = false;
    bool RadioWeeklyRatings = false;
    bool RadioMinesAdded = true;
    bool RadioTowersAdded = false;
    String SelectedRegionalChat;  // locale of the regional room that the player has selected
};

}
