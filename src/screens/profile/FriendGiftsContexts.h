#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class FreeGift;

/// A row for a friend who can get a gift or has sent one.
class FreeFBGiftItem : public Context {
    VANTREL_OBJECT(FreeFBGiftItem)
public:
    struct State {
        /// The friend's id in the game.
        String SocialId;
        /// The friend's id in the social network, or "" if it is unknown.
        String FacebookId;
        String Name;
        /// The gift that the friend has sent. Null if the row is for sending a gift.
        Ref<FreeGift> Gift;
        Action<> OnSelectionChanged;
    };
    /// The friend's public data in the game.
    Child<UserNoteContext> UserNote;
    StringProperty NickName, Name, BonusTime;
    BoolProperty Selected{true}, HasBonus;
    Child<ResourcesContext> Resources;

    /// Returns a key for the row, so that the player's selection is kept when the list changes.
    static String KeyOf(const State& state);
    void Set(const UserReadGuard& user, const State& state);
    /// Shows what is in the friend's gift, and how long its bonus is still available.
    void ShowBonus(const UserReadGuard& user);
    void SelectItem();
    const State& Data() const noexcept { return _state; }

private:
    State _state{};
};

/// A list of friends. The player can select some or all of them.
class ViralityGiftsBase : public RefreshableContext {
    VANTREL_OBJECT(ViralityGiftsBase)
public:
    Child<ContextList<FreeFBGiftItem>> Items;
    BoolProperty HasItems, HasSelectedItems, AllSelected{true};
    StringProperty Info;

    void SelectAll();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Fill(const UserReadGuard& user, List<FreeFBGiftItem::State> friends);
    /// Calls `getText` for each selected friend and returns the results that aren't empty.
    List<String> CollectFromSelected(Func<String(const FreeFBGiftItem::State&)> getText) const;

private:
    void CheckSelection();
};

/// The tab with gifts that friends have sent.
class ViralityGivenGiftsTabContext : public ViralityGiftsBase {
    VANTREL_OBJECT(ViralityGivenGiftsTabContext)
public:
    /// Accepts the selected gifts and sends gifts in return.
    void ClaimAndSend();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _availableGifts = 0;
};

/// The tab with friends who haven't received a gift from the player today.
class ViralityGiftsForFriendsContext : public ViralityGiftsBase {
    VANTREL_OBJECT(ViralityGiftsForFriendsContext)
public:
    void SendGifts();

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// The tab with gifts from friends and for friends.
class ViralityGiftsTabContext : public RefreshableContext {
    VANTREL_OBJECT(ViralityGiftsTabContext)
public:
    Child<ViralityGivenGiftsTabContext> Given;
    Child<ViralityGiftsForFriendsContext> ForFriends;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Given, ForFriends}};
    /// The title of the tab with gifts from friends, for example "From friends (2)".
    StringProperty IncomeTabTitle;

    /// Opens the social network, where the player selects friends to invite.
    void OnSendInvites();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
