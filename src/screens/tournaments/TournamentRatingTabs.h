#pragma once

#include "screens/alliance/AllianceMissionContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/tournaments/RatingItems.h"
#include "screens/tournaments/TournamentTabContext.h"

namespace vantrel {

class BonusScale;
class RatingTop;
enum class RatingType : int64_t;

/// One of the ratings of a tournament. It is asked for each time the tab appears, and for another league.
class TournamentRatingTabContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentRatingTabContext)
public:
    StringProperty PlaceInRating;  // "0" for none
    BoolProperty HasPlace;
    /// In which the player or his alliance has that place; "" where there are none.
    StringProperty LeagueName;
    BoolProperty IsLoading;
    /// Nobody has done anything.
    BoolProperty NoRatingsYet;
    /// The row to show.
    IntProperty SelectedIndex;

protected:
    /// Null while it isn't there. `make` makes the command that asks for it.
    template <class Make>
    Ref<const RatingTop> GetRating(RatingType type, Make make);
    /// The player's or his alliance's, counted from 0. When it has changed the list comes anew.
    void ShowPlace(int32_t position, int64_t points);
    void SetPlace(int32_t place);
    static List<RatingItemParameters> GetRows(const RatingTop& rating, const Ref<const BonusScale>& prizes);
    static void FillLeagues(DropDownContext& leagues, int32_t league);

    void Subscribe(const UserReadGuard& user) override;

    const Action<> _refresh{this, &TournamentRatingTabContext::MarkAsDirty};

private:
    RatingType _type{};  // that was asked for last
    Ref<QuietRequest> _request;
};

/// Players by leagues, or by groups of them and the super league above.
class TournamentPersonalRatingsContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentPersonalRatingsContext)
public:
    Child<ContextList<RatingItemContext>> RatingList;
    Child<DropDownContext> LeagueDropDown;
    BoolProperty IsNewTournamentRatings;  // by groups
    BoolProperty IsSuperLeague;

    TournamentPersonalRatingsContext() { LeagueDropDown->OnItemSelected.Subscribe(_refresh); }
    void ShowPersonalRating() { ShowLeague(false); }
    void ShowSuperRating() { ShowLeague(true); }
    void ShowUserInRating();
    void OnClickShowTop() { ShowRow(0); }

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowLeague(bool isSuper);
    void ShowRow(int32_t index);

    bool _findsPlayer = false;
};

class TournamentAllianceRatingsContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentAllianceRatingsContext)
public:
    Child<ContextList<AllianceRatingItemContext>> RatingList;
    Child<DropDownContext> LeagueDropDown;
    Child<TextSearchControllContext> Search;
    /// There is only that of the player's alliance.
    BoolProperty IsOwnLeagueOnly;
    BoolProperty ShowMyAllianceButton, IsOwnAllianceShown;

    TournamentAllianceRatingsContext();
    void ShowMyAllianceRating();

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void OnLeague();
    void OnSearch(const String& name);

    String _name = "";
    const Action<> _onLeague{this, &TournamentAllianceRatingsContext::OnLeague};
    const Action<const String&> _onSearch{this, &TournamentAllianceRatingsContext::OnSearch};
};

/// What each member of the player's alliance has done for it.
class TournamentAllianceMembersRatingContext : public TournamentRatingTabContext {
    VANTREL_OBJECT(TournamentAllianceMembersRatingContext)
public:
    Child<ContextList<AllianceMissionRatingItemContext>> Members;
    Child<DropDownContext> MembersDropDown;
    /// Shows the player alone, or all again.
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
