/*
 * Decides when an automatic request may go out: none is on its way and the pause has ended.
 */
#include "model/quests/RunningRequest.h"

#include "core/AppModel.h"
#include "net/game/ServerTimeManager.h"

namespace vantrel {

static constexpr double PauseMinutes = 5;

bool RunningRequest::CanSend() const { return !_isRunning && _pausedUntil.load() <= AppModel::ServerTime().UtcNow(); }
// A call at 12:00 blocks until 12:05, and another at 12:03 moves that to 12:08 instead of adding
// up.
void RunningRequest::Pause() { _pausedUntil = AppModel::ServerTime().UtcNow().AddMinutes(PauseMinutes); }

}
