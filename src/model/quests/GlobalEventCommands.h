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

/// Asks the server to start the event quests that the player can now take part in. The server's answer is empty. The
/// new quests come with the next refresh of the player's state.
class TryOpenGlobalEventQuestsCmd : public UserEditCmd<TryOpenGlobalEventQuestsCmd, Void, Void> {
public:
    TryOpenGlobalEventQuestsCmd() : UserEditCmd("TryOpenGlobalEventQuests") {}
};

/// Loads texts and pictures for global missions, which are quests that all players can take part in. `prototypeIds`
/// contains the `PrototypeId` of each mission's quest.
class GetGlobalMissionClientDataCmd
    : public GameCmd<GetGlobalMissionClientDataCmd, List<int32_t>, Dictionary<int32_t, Ref<GlobalMissionUiData>>> {
public:
    explicit GetGlobalMissionClientDataCmd(const List<int32_t>& prototypeIds)
        : GameCmd("GetGlobalMissionClientData", prototypeIds) {}
};

}
