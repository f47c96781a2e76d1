#pragma once

#include "base/HashSet.h"
#include "screens/alliance/AllianceListContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/TimeControls.h"
#include "screens/tournaments/TournamentTabContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

/// A kind of flags: what one is worth, or how many there are.
class FlagPointsWeightItemContext : public SimpleContext {
    VANTREL_OBJECT(FlagPointsWeightItemContext)
    struct Params {
        int32_t FlagWeightCategoryId;
        int32_t Value;
    };
    StringProperty Name, Value;
    void Set(const Params& params);
};

/// An alliance that holds flags, or the owner of one.
class AllianceFlagsItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceFlagsItemContext)
public:
    struct Params {
        int64_t AllianceId = 0;
        std::optional<int32_t> League = {};
        /// Of its flag, where another alliance holds it.
        std::optional<int32_t> FlagPoints = {};
        int32_t TournamentId = 0;
        /// Absent for those that were searched for.
        std::optional<int64_t> RatingPoints = {};
        /// The player's alliance has captured this alliance's flag and can still return it.
        bool CanReturn = false;
        /// Called after the flag has been returned.
        Action<> OnReturned = nullptr;
    };
    Child<AllianceCityItemContext> AllianceCityInfo;
    /// Of the alliance in the tournament.
    StringProperty EarnedPointsValue;
    /// What its flag is worth.
    StringProperty FlagPointsWeight;
    /// All that its city holds, by their kinds.
    Child<ContextList<FlagPointsWeightItemContext>> CapturedFlagsList;
    /// Until the player's alliance may attack the city again.
    Child<CountdownTimerContext> CooloffTime;
    /// Shows the button that returns the captured flag.
    BoolProperty CanReturn;

    static int64_t KeyOf(const Params& params) { return params.AllianceId; }
    void Set(const UserReadGuard& user, const Params& params);
    void OnReturnFlagClick();

private:
    Params _params;
};

/// Where the flags are: those that the player's alliance holds, where its own is, and all other alliances by leagues.
class TournamentFlagsTabContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentFlagsTabContext)
public:
    IntProperty TabIndex;  // a `TournamentFlagsTab`
    Child<ContextList<AllianceFlagsItemContext>> Alliances, CapturedFlags, OwnFlag;
    /// Those of the own league or all, and their order.
    Child<DropDownContext> AlliancesLeagueDropDown, AlliancesOrderDropDown;
    Child<TextSearchControllContext> TestSearch;
    BoolProperty IsLoading;
    IntProperty LastScrollPosition;
    /// The player's alliance has taken no flag yet.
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
    /// Fetches what isn't known of alliances and their cities, then shows them.
    void LoadNotes(const List<int64_t>& allianceIds);

    GrowingList<AllianceFlagsItemContext::Params> _alliances{IsLoading};
    int32_t _league = 0;  // whose alliances come next
    std::optional<int32_t> _last;  // of this league that came
    int32_t _ownLeague = 1;
    int32_t _tournamentId = 0;
    String _name = "";  // that he searches for
    HashSet<int64_t> _asked = HashSet<int64_t>::New();  // for the notes of alliances with flags on the own side
    const Action<> _loadPage{this, &TournamentFlagsTabContext::LoadPage};
    const Action<> _reload{this, &TournamentFlagsTabContext::Reload};
    const Action<> _onOrder{this, &TournamentFlagsTabContext::MarkAsDirty};
    const Action<const String&> _onSearch{this, &TournamentFlagsTabContext::OnSearchByName};
};

}
