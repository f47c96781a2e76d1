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

/// How a player stands in one rating.
class UserRatingRowContext : public SimpleContext {
    VANTREL_OBJECT(UserRatingRowContext)
public:
    struct State {
        const char* Title;
        int64_t Points;
        int32_t Place;
    };
    StringProperty Title;
    LongProperty Points;
    /// "" for none.
    StringProperty Place;

    void Set(const State& state);
};

/// How a player stands in the ratings of a period.
class UserRatingContext : public RefreshableContext {
    VANTREL_OBJECT(UserRatingContext)
public:
    Child<DropDownContext> RatingPeriodDropDownItems;
    Child<ContextList<UserRatingRowContext>> Ratings;
    /// Of the player's own place.
    Child<ShareStoryContext> Sharing;

    void Set(int64_t userId);

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard&) override { Load(); }
    /// The last request may have failed.
    void RefreshOnNormalized(const UserReadGuard&) override { Load(); }

private:
    void Load();
    void OnLoaded(const Ref<GetUserRatingsCmd>& cmd);
    void ShowRatings();

    int64_t _userId = 0;
    bool _isLoaded = false;
    DateTime _lastFight;  // of the player himself
    const Ref<QuietRequest> _request = New<QuietRequest>();
};

/// Who the player is.
class SimpleUserProfileContext : public RefreshableContext {
    VANTREL_OBJECT(SimpleUserProfileContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    IntProperty Level;
    Child<UserLevelControlContext> Experience;
    /// In his alliance.
    StringProperty RankString;
    // VIP, where there is such a thing.
    BoolProperty IsVipEnabled, VipStatusActive;
    IntProperty VipLevel, VipPoints;
    StringProperty VipActiveTime;
    IntProperty Allies, Enemies;
    /// Of his hero.
    Child<ContextList<CharacterBonusItemContext>> Bonuses;
    /// Until troops cost as much as usual again; "" while they do.
    StringProperty MoneyBonusTime;
    Child<ActiveGeneralsContext> Generals;
    Child<IncomeContext> Income;
    Child<UserRatingContext> RatingBlock;
    Child<ServerInfoContext> ServerInfo;
    BoolProperty HasServers;
    /// Of a country; "" for none.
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

/// Who the player is, on the main scene. It leads to his page.
class HeroBadgeContext : public RefreshableContext {
    VANTREL_OBJECT(HeroBadgeContext)
    Child<vantrel::UserNoteContext> UserNote;
    Child<UserLevelControlContext> Experience;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// The player's own page.
class UserInfoContext : public FormContextBase {
    VANTREL_OBJECT(UserInfoContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Inventory = 0, Skills = 1, Profile = 2, Wisdom = 3)

    Child<CharacterInventoryContext> Inventory;
    Child<SimpleUserProfileContext> Profile;
    Child<UserWisdomContext> Wisdom;
    /// In the order of `Tab`; the game has no skills.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Inventory, nullptr, Profile, Wisdom}};
    BoolProperty InventoryEnabled, IsWisdomAvailable;
    /// There is wisdom to choose.
    BoolProperty IsNewMastery;
    /// By how much the next level of wisdom is cheaper, in percent; 0 for none that the player could buy.
    DoubleProperty WisdomSale;

protected:
    void SetUp() override { Tabs->OnTabIndexChange.Subscribe({this, &UserInfoContext::OnTabIndexChange}); }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Tutorials ask for it.
    void OnTabIndexChange() {
        if (TabNavigation) TabNavigation->SetCurrentIndex(Tabs->Index());
    }
};

/// What everybody may know of a player.
class AnotherUserProfileContext : public RefreshableContext {
    VANTREL_OBJECT(AnotherUserProfileContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    /// How his base looks, for `Map/BasePicture`; -1 as long as nothing is known of him.
    IntProperty SectorSkinId{-1};
    StringProperty RankString;
    BoolProperty IsFutureCityOpened;
    /// Of his country; "" for none.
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

/// Another player's page.
class AnotherUserInfoContext : public FormContext<AnotherUserInfoState> {
    VANTREL_OBJECT(AnotherUserInfoContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, UserProfile = 0, UserCharacter = 1)

    Child<AnotherUserProfileContext> Profile;
    Child<VisitedInventoryContext> CharacterInventory;
    /// In the order of `Tab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Profile, CharacterInventory}};
    BoolProperty UserGameDataEnabled;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
