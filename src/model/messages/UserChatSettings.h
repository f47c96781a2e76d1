#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The chat reports events of alliances, for example new achievements. Each field shows or hides one kind of event. The
/// `Radio` fields are for the public rooms. These are the regional rooms, and the global room, which the code calls
/// radio room. The `Alliance` fields are for all other rooms.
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
