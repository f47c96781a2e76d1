#pragma once

#include "base/HashSet.h"
#include "screens/controls/InputControls.h"
#include "screens/tournaments/CvcRounds.h"
#include "screens/tournaments/RatingItems.h"
#include "screens/tournaments/TournamentTabContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

/// A round of an alliance, with its result and the opponent.
class RoundItem : public CvcRound {
    VANTREL_OBJECT(RoundItem)
    struct Data {
        CvcRound::Data Round;
        std::optional<int64_t> AllianceId;  // the opponent, or null
    };
    Child<AllianceNoteContext> AllianceContext;
    BoolProperty IsAllianceDeleted;

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();
};

/// A row for an alliance in the ranking of its league.
class RankingItemContext : public Context {
    VANTREL_OBJECT(RankingItemContext)
public:
    /// The league in which the alliance will play after the tournament: a higher one, the current one or a lower one.
    VANTREL_NESTED_ENUM(LeagueState, int32_t, None = 0, UpLeague = 1, CurrentLeague = 2, DownLeague = 3)
    struct Data {
        RatingItemParameters Item;
        LeagueState Tier;
        Ref<const CvCTournamentTableRecord> Record;  // results of the rounds; null if the alliance hasn't played yet
        bool IsWinCurrentRound = false;
    };
    Child<AllianceNoteContext> AllianceContext;
    StringProperty PlaceNumber, Points;
    IntProperty TierState, TrophiesValue;
    Child<ContextList<RoundItem>> Rounds;
    /// True if the server expects that the alliance wins the current round.
    BoolProperty IsWinCurrentRound;
    BoolProperty DisableAlliance;  // true if the alliance has been disbanded

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();
};

/// The tab with the ranking of the alliances in each league. More rows are loaded when the player scrolls.
class CvcRankingTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcRankingTabContext)
public:
    Child<CvcAllianceContext> Own;
    /// The league of the player's alliance and the number of alliances in it.
    StringProperty TierValue;
    StringProperty PositionValue;
    /// If true, the list contains all alliances of the selected league. If false, only the player's alliance.
    BoolProperty ShowMyLeague{true};
    Child<DropDownContext> DropDownMenu;
    Child<ContextList<RankingItemContext>> RankingItems;
    BoolProperty ShowOverlay, ShowEmptyString;
    IntProperty LastScrollPosition;

    CvcRankingTabContext();
    void SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues);
    void SwitchTable();

protected:
    void OnEnabled() override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowLeagues(int32_t ownLeague);
    void OnLeagueChosen();
    void Reload();
    void LoadPage();
    void AddAlliances(const GetCvCSummaryOutput& page, int32_t league);
    /// Requests which alliances are winning the current round, and marks them in the list.
    void LoadLeadersOfRound(const Ref<GetCvCSummaryInput>& pageRequest);
    void ShowItems();
    RankingItemContext::LeagueState GetLeagueState(int32_t league, int32_t place) const;

    GrowingList<RankingItemContext::Data> _items{ShowOverlay};
    HashSet<int64_t> _leadersOfRound = HashSet<int64_t>::New();  // alliances that are winning the current round
    Ref<const QuestState> _round;
    int64_t _ownId = 0;
    int32_t _ownLeague = 1;
    int32_t _ownPlace = 0;
    Ref<const GetCvCLeaguesDistributionOutput> _leagues;
    Ref<const GetCvCLeaguesDistributionOutput> _shownLeagues;
    /// The end of the round and a new place of the player's alliance make the loaded ranking out of date. These values
    /// are from the time when the ranking was loaded. If one of them changes, the ranking is loaded again.
    struct LoadedFor {
        bool IsRoundOver = false;
        int32_t OwnPlace = 0;
        bool operator==(const LoadedFor&) const = default;
    };
    LoadedFor _loadedFor;
    const Action<> _onLeagueChosen{this, &CvcRankingTabContext::OnLeagueChosen};
    const Action<> _loadPage{this, &CvcRankingTabContext::LoadPage};
    const Action<> _refresh{this, &CvcRankingTabContext::MarkAsDirty};
};

}
