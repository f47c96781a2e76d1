#pragma once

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

}
