/*
 * After a full or partial success, notifies listeners of the daily reward, but only if the server
 * gave a prize.
 */
#include "model/market/TrackNewDayCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(TrackNewDayOutput, Object, FIELD(PrizeGiven, "g"))

void TrackNewDayCmd::OnOkFull(const Ref<TrackNewDayOutput>& output) {
    if (output->PrizeGiven) AppModel::ReadUser().DailyReward().OnChanged.Enqueue();
}

}
