#pragma once

#include "base/DateTime.h"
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
    /// Returns true if enough popups have opened automatically since the start of the game, or if none is left. Offers
    /// that open later in the session wait until this function returns true.
    bool IsConditionsSatisfied() const;
    /// Prevents all automatic popups of the game's start, because a tutorial uses the screen. They aren't opened later
    /// either.
    void PreventAutoStart();
    void Reset() { _autoStartDenied = false; }
    /// Returns true if more popups may open soon.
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

/// Shows an offer for something that the player has just done, as soon as the player isn't busy. If there is none,
/// shows another offer some minutes after the start of the game, when the player closes a screen.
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

/// Shows new players the reports of their first battles as soon as the battles are over. Shows no report while the
/// player is busy.
class AutoReportOpeningContext : public RefreshableContext {
    VANTREL_OBJECT(AutoReportOpeningContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isFirstRefresh = true;  // reports from before the start of the game aren't opened
    int64_t _newestReportId = 0;  // 0 until a report is opened
};

}
