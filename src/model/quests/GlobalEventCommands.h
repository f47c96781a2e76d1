#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/GlobalEvents.h"
#include "model/commands/UserEditCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class AllianceNote;
class GlobalEvent;

class UpcomingGlobalEvents : public Object {
    VANTREL_OBJECT(UpcomingGlobalEvents)
    List<Ref<const GlobalEvent>> GlobalEvents;
    List<Ref<AllianceNote>> AllianceNotes;
};
/// Loads the announced events for all players, for example tournaments and discounts.
class RefreshUpcomingGlobalEventsCmd : public GameCmd<RefreshUpcomingGlobalEventsCmd, Void, UpcomingGlobalEvents> {
public:
    RefreshUpcomingGlobalEventsCmd() : GameCmd("GetUpcomingGlobalEvents") {}

protected:
    void OnOk(const Ref<UpcomingGlobalEvents>& output) override;
};

/// Asks the server to open the event quests that the player can now take part in. The quests come with the next refresh
/// of the state.
class TryOpenGlobalEventQuestsCmd : public UserEditCmd<TryOpenGlobalEventQuestsCmd, Void, Void> {
public:
    TryOpenGlobalEventQuestsCmd() : UserEditCmd("TryOpenGlobalEventQuests") {}
};

/// Loads the data that screens show about global missions. Each mission is identified by the prototype id of its quest.
class GetGlobalMissionClientDataCmd
    : public GameCmd<GetGlobalMissionClientDataCmd, List<int32_t>, Dictionary<int32_t, Ref<GlobalMissionUiData>>> {
public:
    explicit GetGlobalMissionClientDataCmd(const List<int32_t>& prototypeIds)
        : GameCmd("GetGlobalMissionClientData", prototypeIds) {}
};

}
