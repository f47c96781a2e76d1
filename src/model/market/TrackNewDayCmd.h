#pragma once

#include "model/commands/UserCmd.h"

namespace vantrel {

class TrackNewDayOutput : public Object {
    VANTREL_OBJECT(TrackNewDayOutput)
    bool PrizeGiven = false;
};

/// Tells the server that the player plays on a new day. A prize for that comes with the player's state.
class TrackNewDayCmd : public UserCmd<TrackNewDayCmd, Void, TrackNewDayOutput> {
public:
    TrackNewDayCmd() : UserCmd("DailyReward.TrackNewDay") {}

protected:
    void OnOkFull(const Ref<TrackNewDayOutput>& output) override;
    void OnOkPartial(const Ref<TrackNewDayOutput>& output) override { OnOkFull(output); }
};

}
