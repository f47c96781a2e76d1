#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/RefreshableContextSubscriber.h"

namespace vantrel {

class RefreshableContextQueue;
class UserReadGuard;

/// Shows something of the player's state. It is filled by `Refresh` when it is enabled and whenever something it
/// subscribed to has changed, once a frame at most, while the state is at hand:
///
///     class HospitalContext : public RefreshableContext {
///         VANTREL_OBJECT(HospitalContext)
///         IntProperty Wounded;
///     protected:
///         void Subscribe(const UserReadGuard& user) override { Subscriber.Enable(user.Resurrection().OnChanged); }
///         void Refresh(const UserReadGuard& user) override { Wounded.Set(user.Resurrection().GetCount()); }
///     };
class RefreshableContext : public Context {
    VANTREL_OBJECT(RefreshableContext)
    RefreshableContext() noexcept : Subscriber(*this) {}

    /// Asks for a refresh; one that is disabled gets its own when it is enabled.
    void MarkAsDirty();
    /// The same, and subscribes anew: what it shows is another thing now.
    void MarkAsDirtyAndResubscribe();

protected:
    /// Its subscriptions, which end when it is disabled.
    RefreshableContextSubscriber Subscriber;

    /// Once, before all else.
    virtual void Initialize(const UserReadGuard& user) {}
    /// Each time it was enabled.
    virtual void Subscribe(const UserReadGuard& user) {}
    virtual void Refresh(const UserReadGuard& user) {}
    /// When nothing but time has passed, after `Subscriber.EnableOnNormalized(user)`.
    virtual void RefreshOnNormalized(const UserReadGuard& user) { Refresh(user); }

    void EnableImpl() override;
    void DisableImpl() override;

private:
    friend class RefreshableContextQueue;
    friend class RefreshableContextSubscriber;

    void MarkAsDirtyByEvent(RefreshableMask mask);
    void Enqueue(RefreshableMask mask);
    /// Null when nobody is signed in.
    void RefreshNow(const UserReadGuard* user);

    RefreshableMask _mask = {};
    bool _initialized = false;
};

}
