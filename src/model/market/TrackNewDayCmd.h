#pragma once

#include "model/commands/UserCmd.h"

namespace vantrel {

class TrackNewDayOutput : public Object {
    VANTREL_OBJECT(TrackNewDayOutput)
    bool PrizeGiven = false;
};

/// Reports to the server that the player is in the game on a new day. If there is a daily reward for this day, the
/// server adds it to the player's state and sets `PrizeGiven`.
class TrackNewDayCmd : public UserCmd<TrackNewDayCmd, Void, TrackNewDayOutput> {
public:
    TrackNewDayCmd() : UserCmd("DailyReward.TrackNewDay") {}

protected:
    void OnOkFull(const Ref<TrackNewDayOutput>& output) override;
    void OnOkPartial(const Ref<TrackNewDayOutput>& output) override { OnOkFull(output); }
};

}
