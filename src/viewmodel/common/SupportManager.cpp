#include "viewmodel/common/SupportManager.h"

#include "base/DateTime.h"
#include "base/Number.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/settings/LocalSettings.h"
#include "core/timers/ThreadingTimer.h"
#include "engine/input/TapGuard.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/IsPopupOpen.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("SupportManager");

namespace {

constexpr const char* ShownDateKey = "SupportManager.RateMeDialogShownDate";
constexpr const char* NegativeResultsKey = "SupportManager.RateMeNegativeDialogResultsCount";
constexpr const char* NeverAgainKey = "SupportManager.DoNotShowRateMePopupAgain";
constexpr int32_t TimeoutMs = 5000;
constexpr int32_t RetryMs = 200;
constexpr int32_t DaysBetween = 3;
constexpr int32_t MaxNegativeResults = 3;

void StoreShownDate() {
    LocalSettings settings;
    settings.SetString(ShownDateKey, ToString(System::Clock().Now().Ticks()));
    settings.Save();
}

}

/// Returns true if it is time to ask the player to rate the game. Some days must have passed since the last time.
bool SupportManager::MustShowRateDialog() {
    const LocalSettings settings;
    // The player was never asked.
    if (!settings.IsExist(ShownDateKey)) return true;
    // The player doesn't want to be asked again or has refused several times.
    if (settings.IsExist(NeverAgainKey) || settings.GetInt(NegativeResultsKey) >= MaxNegativeResults) return false;
    const auto stored = settings.GetString(ShownDateKey);
    int64_t ticks = 0;
    if (!TryParse(stored.View(), ticks)) {
        Log.ErrorFormat("Cannot parse DateTime long from settings\nValue: '{0}'", stored);
        StoreShownDate();  // replaces the damaged date
        return true;
    }
    return System::Clock().Now().Date() >= (DateTime(ticks) + TimeSpan::FromDays(DaysBetween)).Date();
}

void SupportManager::TryShowReviewAlert() {
    if (!MustShowRateDialog()) return;
    _subscriber.Unsubscribe();
    _subscriber.Subscribe(AppViewModel::OnSceneLoaded(), [this] {
        if (const auto timer = std::exchange(_timer, nullptr)) timer->Dispose();
    });
    ShowLater(TimeoutMs);
}

/// Asks the player to rate the game after this time. If a screen, popup or banner is open then, or if the player is
/// tapping, `ShowRateDialog` calls this function again.
void SupportManager::ShowLater(int32_t milliseconds) {
    if (_timer) _timer->Dispose();
    _timer = CommonTimerCreator::Create(
        // This object holds the timer. If the timer also held this object, neither would ever be destroyed. So the
        // timer finds this object with `Service`.
        [] {
            MainThread::Enqueue("SupportManager.ShowRateDialogAction",
                                [] { Service<SupportManager>()->ShowRateDialog(); });
        },
        milliseconds);
}

/// Asks the player to rate the game. The timer of `ShowLater` calls this function.
void SupportManager::ShowRateDialog() {
    if (!_timer) return;  // null if the scene has changed in the meantime
    // More important popups, for example about a new level, may be waiting until the player has read a banner.
    const bool isReading = AppViewModel::Notifications()->OpenedPopupType().has_value();
    if (IsAnythingOpen() || isReading || !TapGuard::HasPlayerPaused()) return ShowLater(RetryMs);
    std::exchange(_timer, nullptr)->Dispose();
    StoreShownDate();
    // The popup opens by itself, so the player's next tap may be meant for the base or the map. Ignore taps for a
    // moment.
    TapGuard::OnScreenChange(TapGuard::Change::Unasked);
    AppViewModel::Alerts()->Open(PopupType::AppRatePopup);
}

void SupportManager::IncreaseNegativeResultsCounter() {
    LocalSettings settings;
    settings.SetInt(NegativeResultsKey, settings.GetInt(NegativeResultsKey) + 1);
    settings.Save();
}

void SupportManager::DoNotShowRateAlertAgain() {
    LocalSettings settings;
    settings.SetInt(NeverAgainKey, 1);
    settings.Save();
}

}
