#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Which notices of the alliance the player wants to read in the chat: in the radio and regional rooms, and in all
/// others.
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
    String SelectedRegionalChat;  // the locale of the room that the player chose
};

}
