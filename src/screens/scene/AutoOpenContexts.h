#pragma once

#include "base/DateTime.h"
#include "screens/scene/AutoOpenQueries.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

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

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    AutoOpenQueries _queries;
    int32_t _openedCount = 0;
    bool _autoStartDenied = false;
};

/// Some minutes after the player came, shows him an offer once, when he closes a screen.
class PromotionPackDelayedActionsContext : public RefreshableContext {
    VANTREL_OBJECT(PromotionPackDelayedActionsContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFormClosed(FormType type);
    void TryOpen();

    AutoOpenQueries _queries;
    DateTime _executionTime;
    const Action<FormType> _onFormClosed{this, &PromotionPackDelayedActionsContext::OnFormClosed};
};

/// Shows new players the reports of their first battles as soon as they are over.
class AutoReportOpeningContext : public RefreshableContext {
    VANTREL_OBJECT(AutoReportOpeningContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isFirstRefresh = true;  // what was there before isn't opened
};

}
