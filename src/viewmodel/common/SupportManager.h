#pragma once

#include "base/Object.h"
#include "core/EventSubscriber.h"

namespace vantrel {

class ITimer;

/// Sometimes asks the player to rate the game. It waits three days between two questions. It stops after the player has
/// rated the game or has declined three times.
class SupportManager : public Object {
public:
    static bool MustShowRateDialog();
    /// Asks in a few seconds. If a screen or popup is open then, tries again later. Doesn't ask if the scene changes
    /// before that.
    void TryShowReviewAlert();
    /// Call this if the player closed the popup or declined.
    static void IncreaseNegativeResultsCounter();
    static void DoNotShowRateAlertAgain();

private:
    void ShowLater(int32_t milliseconds);
    void ShowRateDialog();

    Ref<ITimer> _timer;
    EventSubscriber _subscriber;
};

}
