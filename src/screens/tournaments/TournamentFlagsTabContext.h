#pragma once

#include "base/HashSet.h"
#include "screens/alliance/AllianceListContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/TimeControls.h"
#include "screens/tournaments/TournamentTabContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

/// A kind of flags with a number. In the list of all kinds, this is the number of points for one flag. In a row for an
/// alliance, it is the number of such flags in the alliance's city.
class FlagPointsWeightItemContext : public Context {
    VANTREL_OBJECT(FlagPointsWeightItemContext)
    struct Params {
        int32_t FlagWeightCategoryId;
        int32_t Value;
    };
    StringProperty Name, Value;
    void Set(const Params& params);
};

/// A row for an alliance in the tournament for flags. It shows the alliance's points and the flags in its city.
class AllianceFlagsItemContext : public Context {
    VANTREL_OBJECT(AllianceFlagsItemContext)
public:
    struct Params {
        int64_t AllianceId = 0;
        std::optional<int32_t> League = {};
        /// The points for the alliance's flag, if the player's alliance has captured it. If this is null, the points
        /// are derived from the league.
        std::optional<int32_t> FlagPoints = {};
        int32_t TournamentId = 0;
        /// The points of the alliance in the ranking. Null if the alliance is the result of a search.
        std::optional<int64_t> RatingPoints = {};
        /// True if the player's alliance has captured the flag of this alliance and can still return it.
        bool CanReturn = false;
        /// Called after the flag has been returned.
        Action<> OnReturned = nullptr;
    };
    Child<AllianceCityItemContext> AllianceCityInfo;
    /// The points of the alliance in the tournament.
    StringProperty EarnedPointsValue;
    /// The points that the alliance's own flag brings to the alliance that holds it.
    StringProperty FlagPointsWeight;
    /// The flags that the alliance's city holds, grouped by type.
    Child<ContextList<FlagPointsWeightItemContext>> CapturedFlagsList;
    /// The time until the player's alliance may attack the city again.
    Child<CountdownTimerContext> CooloffTime;
    /// True if the row has a button that gives the captured flag back to its alliance.
    BoolProperty CanReturn;

    static int64_t KeyOf(const Params& params) { return params.AllianceId; }
    void Set(const UserReadGuard& user, const Params& params);
    void OnReturnFlagClick();

private:
    Params _params;
};

/// The tab that shows which alliance holds which flags. It has two parts: a list of all alliances, and a page about the
/// flags of the player's alliance.
class TournamentFlagsTabContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentFlagsTabContext)
public:
    IntProperty TabIndex;  // contains a `TournamentFlagsTab`
    /// `CapturedFlags` contains the alliances whose flags the player's alliance has captured. `OwnFlag` contains only
    /// the alliance that now holds the flag of the player's alliance.
    Child<ContextList<AllianceFlagsItemContext>> Alliances, CapturedFlags, OwnFlag;
    /// In the first list, the player selects their own league or all leagues. In the second one, the player selects the
    /// sort order.
    Child<DropDownContext> AlliancesLeagueDropDown, AlliancesOrderDropDown;
    Child<TextSearchControlContext> TestSearch;
    BoolProperty IsLoading;
    IntProperty LastScrollPosition;
    /// True if the player's alliance hasn't captured any flag yet.
    BoolProperty HasNoCaptured;

    TournamentFlagsTabContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    using Rows = List<AllianceFlagsItemContext::Params>;
    static constexpr int32_t PageSize = 53;

    void ShowOwn(const UserReadGuard& user, const QuestState& tournament);
    void ShowOthers(const UserReadGuard& user);
    bool ShowsOwnLeagueOnly() const { return AlliancesLeagueDropDown->Index() == 0; }
    void Reload();
    void LoadPage();
    void OnSearchByName(const String& name);
    void Find();
    /// Requests the names and other public data of alliances and their cities, and then shows the alliances.
    void LoadNotes(const List<int64_t>& allianceIds);
    /// Like `LoadNotes`, but requests the data of each alliance only once while the tab is open.
    void LoadNotesOnce(const List<int64_t>& allianceIds);

    GrowingList<AllianceFlagsItemContext::Params> _alliances{IsLoading};
    int32_t _league = 0;  // the league of the next page, or 0 before the first page
    std::optional<int32_t> _lastAllianceId;  // the last loaded alliance of this league, or null at its beginning
    int32_t _ownLeague = 1;
    int32_t _tournamentId = 0;
    String _searchedName = "";
    HashSet<int64_t> _requestedNotes = HashSet<int64_t>::New();  // ids of alliances whose notes were already requested
    const Action<> _loadPage{this, &TournamentFlagsTabContext::LoadPage};
    const Action<> _reload{this, &TournamentFlagsTabContext::Reload};
    const Action<> _onOrder{this, &TournamentFlagsTabContext::MarkAsDirty};
    const Action<const String&> _onSearch{this, &TournamentFlagsTabContext::OnSearchByName};
};

}
