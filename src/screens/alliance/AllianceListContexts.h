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

/// A row for an alliance that has invited the player or that the player may want to join.
class AllianceListItemContext : public Context {
    VANTREL_OBJECT(AllianceListItemContext)
public:
    struct Params {
        int64_t AllianceId = 0;
        /// Null if the alliance hasn't invited the player.
        Ref<UserAllianceInvitation> Invitation = {};
        /// The heading above the row, or null.
        String Header = {};
        // The alliance's place in the ranking, or 0 if the list doesn't show places.
        int32_t Place = 0;
        int64_t Influence = 0;
        int64_t Territory = 0;
        /// Called with true when the player starts to join the alliance, and with false if that has failed.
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
    void OnJoinStarted() { _params.OnJoin.SafeInvoke(true); }
    const Action<> _onJoinStarted{this, &AllianceListItemContext::OnJoinStarted};
    void OnJoinAborted() { _params.OnJoin.SafeInvoke(false); }
    const Action<> _onJoinAborted{this, &AllianceListItemContext::OnJoinAborted};
};

/// A list of alliances. Alliances that have invited the player are at the top. When the player scrolls to the end, the
/// list loads more rows.
class AllianceListContext : public Context {
    VANTREL_OBJECT(AllianceListContext)
public:
    Child<ContextList<AllianceListItemContext>> Alliances;
    BoolProperty ShowOverlay, IsEmpty;
    TriggerProperty ResetVloc;
    /// The view sets this to the number of rows when the player has scrolled to the last row. Each change loads the
    /// next page.
    IntProperty LastScrollPosition;

    AllianceListContext() { LastScrollPosition.OnChange.Subscribe(_onScrolled); }

    /// Clears the list and loads the first page again.
    void Reload();

protected:
    using Items = List<AllianceListItemContext::Params>;
    static constexpr int32_t PageSize = 50;

    void OnEnabled() override;
    virtual void LoadPage() = 0;
    /// Returns true if the list currently starts with the alliances that have invited the player.
    virtual bool ShowsInvitations(const UserReadGuard& user) const = 0;
    /// Sends `cmd`, which requests the next page, and calls `addRows` with the server's answer. `addRows` may leave out
    /// some alliances of the page.
    template <class TCmd, class Take>
    void Load(const Ref<TCmd>& cmd, Take addRows);
    /// Adds the rows of a page. `receivedCount` is the number of alliances that the server has sent. It can be higher
    /// than the number of rows, because some alliances aren't shown. If `receivedCount` is less than `PageSize`, there
    /// are no more pages.
    void Add(const Items& newItems, int32_t receivedCount);
    /// Returns the key of the translated heading above the alliances that haven't invited the player. The heading
    /// separates them from the invitations, so it is only shown if there are invitations or if `HasHeaderAlone` returns
    /// true.
    virtual const char* HeaderKey() const = 0;
    virtual bool HasHeaderAlone() const { return false; }
    /// Called with true when the player starts to join an alliance. Disables the buttons for joining, because the
    /// player can't join two alliances. Called with false if joining has failed, which enables the buttons again.
    virtual void OnJoin(bool isJoining);

    int32_t _receivedCount = 0;

private:
    void AddInvitations(const UserReadGuard& user);
    void Decline(int64_t allianceId);
    void Show(const UserReadGuard& user);
    void OnScrolled();

    GrowingList<AllianceListItemContext::Params> _items{ShowOverlay};
    const Action<> _onScrolled{this, &AllianceListContext::OnScrolled};
};

/// The tab with alliances that the player can join immediately. It also lists alliances to which the player has already
/// sent a request for membership.
class EnterImmediatelyTabContext : public AllianceListContext {
    VANTREL_OBJECT(EnterImmediatelyTabContext)
public:
    /// `ShowButton` shows the button for joining an alliance that the server chooses, and `LockJoinRandomButton`
    /// disables it.
    BoolProperty ShowButton, LockJoinRandomButton;

    void OnEnterRandomAlliance();

protected:
    void LoadPage() override;
    bool ShowsInvitations(const UserReadGuard&) const override { return true; }
    const char* HeaderKey() const override { return "forms-embassyForm-recommendedGroupHeader"; }
    bool HasHeaderAlone() const override { return true; }
    void OnJoin(bool isJoining) override;
};

/// A list of all alliances, sorted by influence. The player can search for a name.
class AlliancesDataContext : public AllianceListContext {
    VANTREL_OBJECT(AlliancesDataContext)
public:
    StringProperty SearchText{""};
    /// `ButtonClansShow` is true if there is a button that switches between all alliances and only the player's
    /// alliance. `IsOwnAllianceShown` is true while the list shows only the player's own alliance.
    BoolProperty ButtonClansShow, IsOwnAllianceShown;

    /// The screen that shows the list. Only the list in the embassy contains invitations.
    enum class Screen { Embassy, Rankings };

    explicit AlliancesDataContext(Screen screen = Screen::Embassy) : _screen(screen) {}

    void OnAllianceSearch();
    void ShowMyAllianceRating();

protected:
    void LoadPage() override;
    bool ShowsInvitations(const UserReadGuard& user) const override;
    const char* HeaderKey() const override { return "controls-embassy-alliancesListTab"; }

private:
    void LoadRanking();
    void AddPage(const Ref<RatingTop>& influence, const Ref<RatingTop>& territory);

    const Screen _screen;
    String _search = "";
    int64_t _lastId = 0;
};

/// A row for the city of an alliance.
class AllianceCityItemContext : public Context {
    VANTREL_OBJECT(AllianceCityItemContext)
public:
    Child<AllianceNoteContext> AllianceNote;
    StringProperty ClanCityName, Distance, Realm;
    IntProperty AvatarIndex, Level;
    /// True if the city belongs to the player's own alliance.
    BoolProperty IsAllianceMember;
    BoolProperty ActionsEnable, HasEffects;

    void Set(const UserReadGuard& user, const Ref<CitySearchItem>& city);
    /// Shows an alliance and its city. If there is no city, `Level` is 0. Doesn't show the influence (`Realm`), because
    /// the client only knows it for cities that the server has found in a search (`CitySearchItem`).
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

/// The tab with the cities of alliances. The player can filter them by level.
class CitiesTabContext : public RefreshableContext {
    VANTREL_OBJECT(CitiesTabContext)
public:
    Child<ContextList<AllianceCityItemContext>> CityList;
    Child<DropDownContext> Sorting, Filtering;
    BoolProperty ShowOverlay, IsEmpty;
    TriggerProperty ResetVloc;
    IntProperty LastScrollPosition;

    CitiesTabContext();

    /// Loads the cities that have the same level as the city of the player's alliance. The nearest ones are first.
    void LoadCities();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Reload();
    void LoadPage();

    GrowingList<Ref<CitySearchItem>> _cities{ShowOverlay};
    const Action<> _reload{this, &CitiesTabContext::Reload};
    const Action<> _loadPage{this, &CitiesTabContext::LoadPage};
};

/// The part of the embassy's screen where the player can find an alliance.
class AlliancesTabContext : public RefreshableContext {
    VANTREL_OBJECT(AlliancesTabContext)
public:
    BoolProperty HasUserAlliance, CitiesListEnabled;
    Child<AlliancesDataContext> AlliancesList;
    Child<EnterImmediatelyTabContext> EnterToAlliance;
    Child<CitiesTabContext> CitiesList;
    Child<TabsContext> Tabs;

    /// True while the player is joining an alliance. The player can't join another one during that time.
    static bool JoinAllianceInProgress;

    AlliancesTabContext();
    void SetTab(int32_t tabIndex) { Tabs->SetTab(tabIndex); }
    void Reload();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void LoadTab();

    bool _needsReload = true;
};

}
