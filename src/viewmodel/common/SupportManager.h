#pragma once

#include "base/Object.h"
#include "core/EventSubscriber.h"

namespace vantrel {

class ITimer;

/// Asks the player now and then to rate the game: not again within three days, and never after he did or said no three
/// times.
class SupportManager : public Object {
public:
    static bool IsNeedToShowRateDialog();
    /// In a few seconds, as soon as the player does nothing else, unless the scene changes before.
    void TryShowReviewAlert();
    /// He closed the popup or declined.
    static void IncreaseNegativeResultsCounter();
    static void DoNotShowRateAlertAgain();

private:
    void ShowLater();
    void ShowRateDialog();

    Ref<ITimer> _timer;
    EventSubscriber _subscriber;
};

}
