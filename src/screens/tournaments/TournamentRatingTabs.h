#pragma once

#include "screens/alliance/AllianceMissionContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/tournaments/RatingItems.h"
#include "screens/tournaments/TournamentTabContext.h"

namespace vantrel {

class BonusScale;
class RatingTop;
enum class RatingType : int64_t;

/// A tab with a ranking of a tournament. The ranking is requested each time the tab opens or another league is
/// selected.
class TournamentRatingTabContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentRatingTabContext)
public:
    StringProperty PlaceInRating;  // "0" if there is no rank
    BoolProperty HasPlace;
    /// The name of the player's league, or "" if the tournament has groups. In the ranking of alliances, this is the
    /// alliance's league, or "" if the player has no alliance.
    StringProperty LeagueName;
    BoolProperty IsLoading;
    /// True if nobody has any points yet.
    BoolProperty NoRatingsYet;
    /// The index of the row to scroll to.
    IntProperty SelectedIndex;

protected:
    /// Returns the ranking, or null while it is being loaded. `make` creates the command that requests it.
    template <class Make>
    Ref<const RatingTop> GetRating(RatingType type, Make make);
    /// Shows the rank of the player or the alliance. `position` starts at 0. If the rank has changed, GetRating()
    /// requests the ranking again.
    void ShowPlace(int32_t position, int64_t points);
    void SetPlace(int32_t place);
    static List<RatingItemParameters> GetRows(const RatingTop& rating, const Ref<const BonusScale>& prizes);
    static void FillLeagues(DropDownContext& leagues, int32_t league);

    void Subscribe(const UserReadGuard& user) override;

    const Action<> _refresh{this, &TournamentRatingTabContext::MarkAsDirty};

private:
    RatingType _type{};  // type of the last request
    Ref<QuietRequest> _request;
};

/// The tab with the ranking of players. Players are divided into leagues. Some tournaments have groups instead, and a
/// super league with the best players of all groups.
class TournamentPersonalRatingsContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentPersonalRatingsContext)
public:
    Child<ContextList<RatingItemContext>> RatingList;
    Child<DropDownContext> LeagueDropDown;
    BoolProperty IsNewTournamentRatings;  // true if there are groups and a super league
    BoolProperty IsSuperLeague;

    TournamentPersonalRatingsContext() { LeagueDropDown->OnItemSelected.Subscribe(_refresh); }
    void ShowPersonalRating() { ShowLeague(/*isSuper=*/false); }
    void ShowSuperRating() { ShowLeague(/*isSuper=*/true); }
    void ShowUserInRating();
    void OnClickShowTop() { ShowRow(0); }

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    struct Ranking {
        Ref<const RatingTop> Rating;  // null until it is loaded
        Ref<const BonusScale> Prizes;
    };
    Ranking GetSelectedRanking(const TournamentInfo& tournament);
    void ShowLeague(bool isSuper);
    void ShowRow(int32_t index);

    bool _mustScrollToPlayer = false;
};

class TournamentAllianceRatingsContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentAllianceRatingsContext)
public:
    Child<ContextList<AllianceRatingItemContext>> RatingList;
    Child<DropDownContext> LeagueDropDown;
    Child<TextSearchControlContext> Search;
    /// True in a tournament for flags. The tab then shows only the league of the player's alliance. In other
    /// tournaments, the player can select a league in `LeagueDropDown`.
    BoolProperty IsOwnLeagueOnly;
    BoolProperty ShowMyAllianceButton, IsOwnAllianceShown;

    TournamentAllianceRatingsContext();
    void ShowMyAllianceRating();

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void OnLeague();
    void OnSearch(const String& name);

    String _searchedName = "";
    const Action<> _onLeague{this, &TournamentAllianceRatingsContext::OnLeague};
    const Action<const String&> _onSearch{this, &TournamentAllianceRatingsContext::OnSearch};
};

/// The tab with the points that each member of the player's alliance has earned.
class TournamentAllianceMembersRatingContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentAllianceMembersRatingContext)
public:
    Child<ContextList<AllianceMissionRatingItemContext>> Members;
    Child<DropDownContext> MembersDropDown;
    /// True if there is a button that switches between the player's own row and all rows.
    BoolProperty ShowMyButtonVisibility;
    StringProperty ButtonText;

    TournamentAllianceMembersRatingContext();
    void OnShowUser();

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    bool _showsOnlyUser = false;
};

}
