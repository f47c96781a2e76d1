#include "viewmodel/RefreshableContextQueue.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "model/player/UserReadGuard.h"
#include "system/Stopwatch.h"

namespace vantrel {

static constinit Logger Log("RefreshableContextQueue");

/// Refreshes the waiting contexts. Another thread may be using the player's state at the moment. If
/// `tryLockUserContext` is true, the function then returns false, and the contexts wait for the next frame. If it is
/// false, the function waits until the other thread has finished.
bool RefreshableContextQueue::Refresh(bool tryLockUserContext, TimeSpan timeLimit) {
    MainThread::CheckCurrent();
    if (_contexts.Count() == 0) return true;
    // A refresh can open a screen, which calls this function again. The outer call then also refreshes the new
    // contexts.
    if (_processing) {
        Log.Warn("Refresh is called but queue is already under processing");
        return true;
    }
    _processing = true;
    bool hasState = true;
    try {
        if (!AppModel::IsActive()) {  // nobody is logged in, so there is no state
            RefreshWith(nullptr, timeLimit);
        } else if (!tryLockUserContext) {
            const auto user = AppModel::ReadUser();
            RefreshWith(&user, timeLimit);
        } else if (const auto user = AppModel::TryReadUser()) {
            RefreshWith(&user, timeLimit);
        } else {
            hasState = false;
        }
    } catch (...) {
        const auto error = ExceptionRef::Current();
        Log.Error(Format("REFRESH ERROR: '{0}'.", error->Message()), error);
    }
    _processing = false;
    return hasState;
}

/// Refreshes contexts until the time limit is reached. The others wait for the next frame.
void RefreshableContextQueue::RefreshWith(const UserReadGuard* user, TimeSpan timeLimit) {
    // A refresh can create new contexts, such as the rows of a list. They are added to the queue and refreshed in the
    // next round, still in the same frame. If a context requests a new refresh each time, the rounds would never end.
    // So stop after `MaxRounds`.
    constexpr int32_t MaxRounds = 20;
    const Stopwatch stopwatch;
    int32_t completed = 0, round = 0, remainingInRound = _contexts.Count();
    while (_contexts.Count() > 0 && stopwatch.Elapsed() < timeLimit) {
        if (remainingInRound == 0) {
            ++round;
            if (round == MaxRounds) break;
            remainingInRound = _contexts.Count();
        }
        --remainingInRound;
        try {
            _contexts.Dequeue()->RefreshNow(user);
            ++completed;
        } catch (...) {
            const auto error = ExceptionRef::Current();
            Log.Error(Format("Refresh error: '{0}'.", error->Message()), error);
        }
    }
    if (const int32_t remaining = _contexts.Count(); remaining > 0)
        Log.InfoFormat("Frame cutter. Refresh queue. Completed: '{0}', left: '{1}'.", completed, remaining);
}

}
