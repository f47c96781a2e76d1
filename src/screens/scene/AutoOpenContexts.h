#pragma once

#include "base/DateTime.h"
#include "core/timers/ThreadingTimer.h"
#include "screens/scene/AutoOpenQueries.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class GlobalMessage;
enum class FormType : int32_t;

/// Opens a few popups automatically at the start of the game, for example offers. Each one waits until no other screen
/// is open.
class AutoFirstOpenContext : public RefreshableContext {
    VANTREL_OBJECT(AutoFirstOpenContext)
public:
    /// The server limits how many popups may open automatically at the start of the game. Returns true if this number
    /// is reached, or if no more popups are waiting. Until then, other automatic offers don't open.
    bool IsConditionsSatisfied() const;
    /// Call this if a tutorial, or a link from outside the game, needs the screen at the start of the game. Removes all
    /// popups that are waiting to open automatically.
    void PreventAutoStart();
    /// Call this when the tutorial has ended. The popups that `PreventAutoStart` has removed don't come back.
    void Reset() { _autoStartDenied = false; }
    /// Returns true if this class may still open a popup.
    bool IsInProgress(const UserReadGuard& user) const {
        return !IsConditionsSatisfied() && AutoOpenQueries::IsAllowed(user);
    }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    AutoOpenQueries _queries;
    int32_t _openedCount = 0;
    bool _autoStartDenied = false;
};

/// Opens one offer per session after the popups of the game's start. Some offers are triggered by something the player
/// does. Such an offer opens as soon as no other screen is open. If no offer was triggered in the first minutes,
/// another offer opens when the player closes a screen.
class PromotionPackDelayedActionsContext : public RefreshableContext {
    VANTREL_OBJECT(PromotionPackDelayedActionsContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFormClosed(FormType type);
    void TryOpen();
    void TryOpenTrigger();

    AutoOpenQueries _queries;
    DateTime _executionTime;  // before this time, only offers that match a recent event open
    bool _isDelayOver = false;  // true after `_executionTime`, some minutes after the start of the game
    const Action<FormType> _onFormClosed{this, &PromotionPackDelayedActionsContext::OnFormClosed};
};

/// Informs the player when the server announces maintenance. Shows the message at once, and again shortly before the
/// maintenance starts.
class ServiceMessageDelayedActionsContext : public RefreshableContext {
    VANTREL_OBJECT(ServiceMessageDelayedActionsContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    struct Reminder {
        DateTime At;
        Ref<GlobalMessage> Message;
    };
    void AddServiceMessages(const UserReadGuard& user);

    std::vector<Reminder> _reminders;
    int32_t _lastMessageId = 0;
};

/// Shows new players the reports of their first battles when the battles are over. If the player looks at the map, the
/// report opens a moment later, so that the player can see how the target of the attack falls. Shows no report while
/// the player is busy. Players who watch the marches in the command centre are waiting for the battle, so they don't
/// count as busy.
class AutoReportOpeningContext : public RefreshableContext {
    VANTREL_OBJECT(AutoReportOpeningContext)
    /// True from the end of a battle until its report opens by itself.
    BoolProperty IsOpeningSoon;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    void OpenReport(int64_t id);

    Ref<ITimer> _delay;           // opens a report a moment after the battle
    bool _isFirstRefresh = true;  // reports from before the start of the game aren't opened
    int64_t _newestReportId = 0;  // 0 until a report is opened
};

}
