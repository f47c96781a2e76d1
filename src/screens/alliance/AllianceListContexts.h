#pragma once

#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/InputControls.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class CitySearchItem;
class MapPos;
class RatingTop;
class UserAllianceInvitation;

/// An alliance among others: one that has invited the player, or that he may look for a place in.
class AllianceListItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceListItemContext)
public:
    struct Params {
        int64_t AllianceId = 0;
        /// Absent for alliances that haven't invited the player.
        Ref<UserAllianceInvitation> Invitation = {};
        /// Above the row; absent for none.
        String Header = {};
        // In the rating; 0 for those that aren't shown with it.
        int32_t Place = 0;
        int64_t Influence = 0;
        int64_t Territory = 0;
        /// With true when the player begins to join it, with false when that failed.
        Action<bool> OnJoin = {};
        Action<int64_t> OnDecline = {};
    };
    Child<AllianceNoteContext> AllianceNote;
    StringProperty InviterName, HeaderText, Territory;
    BoolProperty IsInvitation, ShowButtons, HasEffects, ShowRating;
    IntProperty Place;
    StringProperty Influence;

    AllianceListItemContext();

    static int64_t KeyOf(const Params& params) { return params.AllianceId; }
    void Set(const UserReadGuard& user, const Params& params);
    void LockJoining(bool isLocked) { AllianceNote->JoinAllianceButtonLocked.Set(isLocked); }

    void OnAcceptInvite();
    void OnRemoveInvite();
    void OnClick();

private:
    Params _params;
    void OnJoinInited() { _params.OnJoin.SafeInvoke(true); }
    const Action<> _onJoinInited{this, &AllianceListItemContext::OnJoinInited};
    void OnJoinAborted() { _params.OnJoin.SafeInvoke(false); }
    const Action<> _onJoinAborted{this, &AllianceListItemContext::OnJoinAborted};
};

/// A list of alliances that grows as the player scrolls. Invitations are on top.
class AllianceListContext : public SimpleContext {
    VANTREL_OBJECT(AllianceListContext)
public:
    Child<ContextList<AllianceListItemContext>> Alliances;
    BoolProperty ShowOverlay, IsEmpty;
    TriggerProperty ResetVloc;
    /// The view tells how many rows it has when it shows the last one.
    IntProperty LastScrollPosition;

    AllianceListContext() { LastScrollPosition.OnChange.Subscribe(_onScrolled); }

    /// From the beginning.
    void Reload();

protected:
    using Items = List<AllianceListItemContext::Params>;
    static constexpr int32_t PageSize = 50;

    void OnEnabled() override;
    virtual void LoadPage() = 0;
    /// Whether players who are in an alliance see their invitations here, too.
    virtual bool ShowsInvitations(const UserReadGuard& user) const = 0;
    /// Runs the command for a page, and `take` with it when it came.
    template <class TCmd, class Take>
    void Load(const Ref<TCmd>& cmd, Take take);
    /// What a page brought. `received` is how many the server sent: fewer than a page are the last ones.
    void Add(const Items& page, int32_t received);
    /// The headline above all but the invitations, which some lists have also without any of these.
    virtual const char* HeaderKey() const = 0;
    virtual bool HasHeaderAlone() const { return false; }
    /// The player joins one of them, or couldn't: no other one can be joined meanwhile.
    virtual void OnJoin(bool isBegun);

    int32_t _received = 0;

private:
    void AddInvitations(const UserReadGuard& user);
    void Decline(int64_t allianceId);
    void Show(const UserReadGuard& user);
    void OnScrolled();

    GrowingList<AllianceListItemContext::Params> _items{ShowOverlay};
    const Action<> _onScrolled{this, &AllianceListContext::OnScrolled};
};

/// Alliances that would take the player at once.
class EnterImmediatelyTabContext : public AllianceListContext {
    VANTREL_OBJECT(EnterImmediatelyTabContext)
public:
    BoolProperty ShowButton, LockJoinRandomButton;

    void OnEnterRandomAlliance();

protected:
    void LoadPage() override;
    bool ShowsInvitations(const UserReadGuard&) const override { return true; }
    const char* HeaderKey() const override { return "forms-embassyForm-recommendedGroupHeader"; }
    bool HasHeaderAlone() const override { return true; }
    void OnJoin(bool isBegun) override;
};

/// All alliances by their influence, or those with a certain name.
class AlliancesDataContext : public AllianceListContext {
    VANTREL_OBJECT(AlliancesDataContext)
public:
    StringProperty SearchText{""};
    /// The player is in an alliance, whose place he can see alone.
    BoolProperty ButtonClansShow, IsOwnAllianceShown;

    /// A mere rating has no invitations on top.
    explicit AlliancesDataContext(bool isRating = false) : _isRating(isRating) {}

    void OnAllianceSearch();
    void ShowMyAllianceRating();

protected:
    void LoadPage() override;
    bool ShowsInvitations(const UserReadGuard& user) const override;
    const char* HeaderKey() const override { return "controls-embassy-alliancesListTab"; }

private:
    void Take(const Ref<RatingTop>& influence, const Ref<RatingTop>& territory);

    const bool _isRating;
    String _search = "";
    int64_t _lastId = 0;
};

/// A city of an alliance on the map.
class AllianceCityItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceCityItemContext)
public:
    Child<AllianceNoteContext> AllianceNote;
    StringProperty ClanCityName, Distance, Realm;
    IntProperty AvatarIndex, Level;
    /// It is that of the player's alliance.
    BoolProperty IsAllianceMember;
    BoolProperty ActionsEnable, HasEffects;

    void Set(const UserReadGuard& user, const Ref<CitySearchItem>& city);
    /// Of an alliance that may have none: `Level` is 0 then. Its influence isn't told.
    void Set(const UserReadGuard& user, int64_t allianceId);

    void OnAttackClick();
    void OnSpyClick();
    void OnReinforcementClick();
    void OnAvatarClick();
    void OnAllianceCityClick();

private:
    void Show(const UserReadGuard& user, int64_t allianceId, int64_t cityId, const Ref<const MapPos>& pos);

    int64_t _allianceId = 0;
    int64_t _cityId = 0;
};

/// Cities of a level.
class CitiesTabContext : public SimpleContext {
    VANTREL_OBJECT(CitiesTabContext)
public:
    Child<ContextList<AllianceCityItemContext>> CityList;
    Child<DropDownContext> Sorting, Filtering;
    BoolProperty ShowOverlay, IsEmpty;
    TriggerProperty ResetVloc;
    IntProperty LastScrollPosition;

    CitiesTabContext();

    /// Those like the city of the player's alliance, the nearest first.
    void LoadCities();

private:
    void Reload();
    void LoadPage();

    GrowingList<Ref<CitySearchItem>> _cities{ShowOverlay};
    const Action<> _reload{this, &CitiesTabContext::Reload};
    const Action<> _loadPage{this, &CitiesTabContext::LoadPage};
};

/// Where a player finds an alliance.
class AlliancesTabContext : public RefreshableContext {
    VANTREL_OBJECT(AlliancesTabContext)
public:
    BoolProperty HasUserAlliance, CitiesListEnabled;
    Child<AlliancesDataContext> AlliancesList;
    Child<EnterImmediatelyTabContext> EnterToAlliance;
    Child<CitiesTabContext> CitiesList;
    Child<TabsContext> Tabs;

    /// The player joins an alliance: he can't join another one meanwhile.
    static bool JoinAllianceInProgress;

    AlliancesTabContext();
    void SetTab(int32_t tabIndex) { Tabs->SetTab(tabIndex); }
    /// What is shown now.
    void Reload();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void LoadTab();

    bool _isOld = true;
};

}
