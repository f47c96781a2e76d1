#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class FreeGift;

/// A friend who gets a gift, or has sent one.
class FreeFBGiftItem : public SimpleContext {
    VANTREL_OBJECT(FreeFBGiftItem)
public:
    struct State {
        String SocialId;
        /// Of the friend in the network; "" for one that isn't known there.
        String FacebookId;
        String Name;
        /// What he sent; absent for a friend to give to.
        Ref<FreeGift> Gift;
        Action<> OnSelectionChanged;
    };
    /// Who he is in the game.
    Child<UserNoteContext> UserNote;
    StringProperty NickName, Name, BonusTime;
    BoolProperty Selected{true}, HasBonus;
    Child<ResourcesContext> Resources;

    /// Whom the player has left out stays so while others come and go.
    static String KeyOf(const State& state);
    void Set(const UserReadGuard& user, const State& state);
    /// As time passes.
    void ShowBonus(const UserReadGuard& user);
    void SelectItem();
    const State& Data() const noexcept { return _state; }

private:
    State _state{};
};

/// Friends of whom the player selects some.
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
    /// What `value` gives for those that are selected, without the empty ones.
    List<String> Selected(Func<String(const FreeFBGiftItem::State&)> value) const;

private:
    void CheckSelection();
};

/// Gifts that friends have sent.
class ViralityGivenGiftsTabContext : public ViralityGiftsBase {
    VANTREL_OBJECT(ViralityGivenGiftsTabContext)
public:
    /// Takes them, and sends something back.
    void ClaimAndSend();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _availableGifts = 0;
};

/// Friends who haven't got a gift today.
class ViralityGiftsForFriendsContext : public ViralityGiftsBase {
    VANTREL_OBJECT(ViralityGiftsForFriendsContext)
public:
    void SendGifts();

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Gifts from friends and for them.
class ViralityGiftsTabContext : public RefreshableContext {
    VANTREL_OBJECT(ViralityGiftsTabContext)
public:
    Child<ViralityGivenGiftsTabContext> Given;
    Child<ViralityGiftsForFriendsContext> ForFriends;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Given, ForFriends}};
    /// "From friends (2)"
    StringProperty IncomeTabTitle;

    /// Lets the player choose them in the network.
    void OnSendInvites();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
