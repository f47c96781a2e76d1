#pragma once

#include "base/DateTime.h"
#include "screens/scene/AutoOpenQueries.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class GlobalMessage;
enum class FormType : int32_t;

/// At the start of the game, opens a few windows by themselves, one after the other, each time nothing else is open.
class AutoFirstOpenContext : public RefreshableContext {
    VANTREL_OBJECT(AutoFirstOpenContext)
public:
    /// None will open any more. Others that want to be seen wait for it.
    bool IsConditionsSatisfied() const;
    /// Opens nothing while a tutorial has the screen, nor later what was to be opened first.
    void PreventAutoStart();
    void Reset() { _autoStartDenied = false; }
    /// Some may still open soon.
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

/// Shows an offer that fits to what has happened to the player as soon as he isn't busy; and some minutes after he came
/// another one, unless he has had one, when he closes a screen. Who is new at that moment gets none in this session.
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
    DateTime _executionTime;
    bool _isDue = false;
    const Action<FormType> _onFormClosed{this, &PromotionPackDelayedActionsContext::OnFormClosed};
};

/// Tells of each stop of the game that the server announces: at once, and again shortly before it.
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

/// Shows new players the reports of their first battles as soon as they are over, unless they are busy.
class AutoReportOpeningContext : public RefreshableContext {
    VANTREL_OBJECT(AutoReportOpeningContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isFirstRefresh = true;  // what was there before isn't opened
    int64_t _newest = 0;
};

}
