#pragma once

#include "net/QuietRequest.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/PlayerStates.h"
#include "screens/generals/ActiveGeneralsContext.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/profile/ChooseCharacterContext.h"
#include "screens/profile/IncomeContexts.h"
#include "screens/profile/InventoryContexts.h"
#include "screens/profile/WisdomContexts.h"
#include "screens/settings/ServerContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class GetUserRatingsCmd;

/// A row with the player's place in one ranking.
class UserRatingRowContext : public Context {
    VANTREL_OBJECT(UserRatingRowContext)
public:
    struct State {
        const char* Title;
        int64_t Points;
        int32_t Place;
    };
    StringProperty Title;
    LongProperty Points;
    /// "" if the player isn't in the ranking.
    StringProperty Place;

    void Set(const State& state);
};

/// Shows a player's places in all rankings of a period.
class UserRatingContext : public RefreshableContext {
    VANTREL_OBJECT(UserRatingContext)
public:
    Child<DropDownContext> RatingPeriodDropDownItems;
    Child<ContextList<UserRatingRowContext>> Ratings;
    /// Lets the player share their place in the ranking with friends.
    Child<ShareStoryContext> Sharing;

    void Set(int64_t userId);

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard&) override { Load(); }
    /// Requests the player's places in the rankings again if the last request has failed.
    void RefreshOnNormalized(const UserReadGuard&) override { Load(); }

private:
    void Load();
    void OnLoaded(const Ref<GetUserRatingsCmd>& cmd);
    void ShowRatings();

    int64_t _userId = 0;
    bool _isLoaded = false;
    DateTime _lastFight;  // set only for the current player
    const Ref<QuietRequest> _request = New<QuietRequest>();
};

/// The tab with the player's own profile.
class SimpleUserProfileContext : public RefreshableContext {
    VANTREL_OBJECT(SimpleUserProfileContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    IntProperty Level;
    Child<UserLevelControlContext> Experience;
    /// The player's rank in the alliance.
    StringProperty RankString;
    // The VIP status. Hidden if the server has disabled it, or if the player has no VIP level yet.
    BoolProperty IsVipEnabled, VipStatusActive;
    IntProperty VipLevel, VipPoints;
    StringProperty VipActiveTime;
    IntProperty Allies, Enemies;
    /// The bonuses of the player's hero.
    Child<ContextList<CharacterBonusItemContext>> Bonuses;
    /// The remaining time of the effect that reduces the upkeep of troops, or "".
    StringProperty MoneyBonusTime;
    Child<ActiveGeneralsContext> Generals;
    Child<IncomeContext> Income;
    Child<UserRatingContext> RatingBlock;
    Child<ServerInfoContext> ServerInfo;
    BoolProperty HasServers;
    /// The code of the country whose flag the player has selected, or "".
    StringProperty FlagCode;
    BoolProperty ShowFlag;

    void ChangeName();
    void OnSelectAvatar();
    void OnOpenFlagSelector();
    void OnGoToOnMap();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// The player's portrait and level on the main screen. A tap opens the player's profile.
class HeroBadgeContext : public RefreshableContext {
    VANTREL_OBJECT(HeroBadgeContext)
    Child<vantrel::UserNoteContext> UserNote;
    Child<UserLevelControlContext> Experience;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// The screen with the player's own profile and hero.
class UserInfoContext : public FormContextBase {
    VANTREL_OBJECT(UserInfoContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Inventory = 0, Skills = 1, Profile = 2, Wisdom = 3)

    Child<CharacterInventoryContext> Inventory;
    Child<SimpleUserProfileContext> Profile;
    Child<UserWisdomContext> Wisdom;
    /// The tabs in the order of the enum `Tab`. The tab `Skills` isn't used, so it is null.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Inventory, nullptr, Profile, Wisdom}};
    BoolProperty InventoryEnabled, IsWisdomAvailable;
    /// True if the player has reached a wisdom level, but hasn't chosen a skill of this level yet.
    BoolProperty IsNewMastery;
    /// Some wisdom skills can be bought. This is the discount on their price in percent, or 0 if there is none.
    DoubleProperty WisdomSale;

protected:
    void SetUp() override { Tabs->OnTabIndexChange.Subscribe({this, &UserInfoContext::OnTabIndexChange}); }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Stores the index of the current tab in `TabNavigation`. A tutorial reads it to find out which tab is open.
    void OnTabIndexChange() {
        if (TabNavigation) TabNavigation->SetCurrentIndex(Tabs->Index());
    }
};

/// The tab with the public profile of another player.
class AnotherUserProfileContext : public RefreshableContext {
    VANTREL_OBJECT(AnotherUserProfileContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    /// The skin of the other player's base, or -1 if it is unknown. Used by the template `Map/BasePicture`.
    IntProperty SectorSkinId{-1};
    StringProperty RankString;
    BoolProperty IsFutureCityOpened;
    /// The code of the country whose flag the player has selected, or "".
    StringProperty FlagCode;
    Child<UserRatingContext> Ratings;

    void Set(int64_t userId);
    void OnGoToOnMap();
    void OnWriteMessage();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int64_t _userId = 0;
};

/// The screen with the profile and the hero of another player.
class AnotherUserInfoContext : public FormContext<AnotherUserInfoState> {
    VANTREL_OBJECT(AnotherUserInfoContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, UserProfile = 0, UserCharacter = 1)

    Child<AnotherUserProfileContext> Profile;
    Child<VisitedInventoryContext> CharacterInventory;
    /// The tabs in the order of the enum `Tab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Profile, CharacterInventory}};
    BoolProperty UserGameDataEnabled;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
