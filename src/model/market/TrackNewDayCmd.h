#pragma once

#include "model/commands/UserCmd.h"

namespace vantrel {

class TrackNewDayOutput : public Object {
    VANTREL_OBJECT(TrackNewDayOutput)
    bool PrizeGiven = false;
};

/// Reports to the server that the player plays on a new day. If there is a prize for this, it comes with the player's
/// state.
class TrackNewDayCmd : public UserCmd<TrackNewDayCmd, Void, TrackNewDayOutput> {
public:
    TrackNewDayCmd() : UserCmd("DailyReward.TrackNewDay") {}

protected:
    void OnOkFull(const Ref<TrackNewDayOutput>& output) override;
    void OnOkPartial(const Ref<TrackNewDayOutput>& output) override { OnOkFull(output); }
};

}
