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
/// Asks what is announced.
class RefreshUpcomingGlobalEventsCmd : public GameCmd<RefreshUpcomingGlobalEventsCmd, Void, UpcomingGlobalEvents> {
public:
    RefreshUpcomingGlobalEventsCmd() : GameCmd("GetUpcomingGlobalEvents") {}

protected:
    void OnOk(const Ref<UpcomingGlobalEvents>& output) override;
};

/// Asks for the quests of events that the player may take part in now. They come with a refresh.
class TryOpenGlobalEventQuestsCmd : public UserEditCmd<TryOpenGlobalEventQuestsCmd, Void, Void> {
public:
    TryOpenGlobalEventQuestsCmd() : UserEditCmd("TryOpenGlobalEventQuests") {}
};

/// What the screens show of global missions, by the prototypes of their quests.
class GetGlobalMissionClientDataCmd
    : public GameCmd<GetGlobalMissionClientDataCmd, List<int32_t>, Dictionary<int32_t, Ref<GlobalMissionUiData>>> {
public:
    explicit GetGlobalMissionClientDataCmd(const List<int32_t>& prototypeIds)
        : GameCmd("GetGlobalMissionClientData", prototypeIds) {}
};

}
