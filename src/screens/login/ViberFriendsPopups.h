#pragma once

#include "session/social/FriendNotes.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for a Viber contact of the player who doesn't have the game yet.
class ViberFriendsListItem : public Context {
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

/// A popup where the player invites Viber contacts to the game.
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

/// A popup that opens if the player has already invited this Viber contact recently. It shows how long the player has
/// to wait before inviting the contact again.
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
