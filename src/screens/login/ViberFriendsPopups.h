#pragma once

#include "session/social/FriendNotes.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Somebody of the messenger's address book who doesn't play yet.
class ViberFriendsListItem : public SimpleContext {
    VANTREL_OBJECT(ViberFriendsListItem)
public:
    struct State {
        Ref<const ViberNote> Note;
        Action<> OnInvited;
    };
    StringProperty Name;
    BoolProperty CanSendingInvite;

    void Set(const State& state);
    void OnInvite();

private:
    void Send();

    State _state{};
};

/// Lets the player invite them.
class ViberFriendsListPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(ViberFriendsListPopupContext)
public:
    Child<ContextList<ViberFriendsListItem>> Friends;
    StringProperty SearchString{""};

    void OnSearch() { MarkAsDirty(); }

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    void OnInvited();
};

/// Tells how long the player has to wait before he can invite somebody again.
class ViberInvitationAlertPopupContext : public PopupContextRefreshable<ViberNote> {
    VANTREL_OBJECT(ViberInvitationAlertPopupContext)
public:
    StringProperty Time;

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

}
