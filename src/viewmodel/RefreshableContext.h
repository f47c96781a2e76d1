#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

class RefreshableContextQueue;
class UserReadGuard;

/// A context that shows data from the player's state. `Refresh` is called after the context was enabled and whenever an
/// event that it subscribed to is raised, but at most once per frame:
///
///     class HospitalContext : public RefreshableContext {
///         VANTREL_OBJECT(HospitalContext)
///         LongProperty Lost;
///     protected:
///         void Subscribe(const UserReadGuard& user) override { Subscriber.Enable(user.Hospital().OnLossesChanged); }
///         void Refresh(const UserReadGuard& user) override { Lost.Set(user.Hospital().GetTotalTroopsLossesCount()); }
///     };
class RefreshableContext : public Context {
    VANTREL_OBJECT(RefreshableContext)
    RefreshableContext() noexcept : Subscriber(*this) {}

    /// Requests a refresh. Does nothing if the context is disabled, because enabling it refreshes it anyway.
    void MarkAsDirty();
    /// Requests a refresh and subscribes to the events again. Call this when the context begins to show another object,
    /// for example another building.
    void MarkAsDirtyAndResubscribe();

protected:
    /// The subscriptions of this context. They end when it is disabled.
    RefreshableContextSubscriber Subscriber;

    /// Called once, before the first `Subscribe`.
    virtual void Initialize(const UserReadGuard& user) {}
    /// Called each time the context was enabled, before `Refresh`.
    virtual void Subscribe(const UserReadGuard& user) {}
    /// Shows the player's state. Can also change it with `AppModel::EditUser()`, for example to mark a message as read.
    /// Such a change must not raise the context's own events each time, or the refreshes would never end.
    virtual void Refresh(const UserReadGuard& user) {}
    /// Called instead of `Refresh` if nothing has changed except the time. `Subscribe` must call
    /// `Subscriber.EnableOnNormalized(user)` for this.
    virtual void RefreshOnNormalized(const UserReadGuard& user) { Refresh(user); }

    void EnableImpl() override;
    void DisableImpl() override;

private:
    friend class RefreshableContextQueue;
    friend class RefreshableContextSubscriber;

    void MarkAsDirtyByEvent(RefreshableMask mask);
    void Enqueue(RefreshableMask mask);
    /// Called by the `RefreshableContextQueue` when it is this context's turn. `user` is null if no player is logged
    /// in.
    void RefreshNow(const UserReadGuard* user);

    RefreshableMask _mask = {};
    bool _initialized = false;
};

}
