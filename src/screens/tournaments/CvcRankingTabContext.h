#pragma once

#include "base/HashSet.h"
#include "screens/controls/InputControls.h"
#include "screens/tournaments/CvcRounds.h"
#include "screens/tournaments/RatingItems.h"
#include "screens/tournaments/TournamentTabContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

/// A round of an alliance, and whom it fought against.
class RoundItem : public CvcRound {
    VANTREL_OBJECT(RoundItem)
    struct Data {
        CvcRound::Data Round;
        std::optional<int64_t> AllianceId;  // the opponent's
    };
    Child<AllianceNoteContext> AllianceContext;
    BoolProperty IsAllianceDeleted;

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();
};

/// An alliance in its league.
class RankingItemContext : public SimpleContext {
    VANTREL_OBJECT(RankingItemContext)
public:
    /// Where the place leads after the tournament.
    VANTREL_NESTED_ENUM(LeagueState, int32_t, None = 0, UpLeague = 1, CurrentLeague = 2, DownLeague = 3)
    struct Data {
        RatingItemParameters Item;
        LeagueState Tier;
        Ref<const CvCTournamentTableRecord> Record;  // absent when there is none
        bool IsWinCurrentRound = false;
    };
    Child<AllianceNoteContext> AllianceContext;
    StringProperty PlaceNumber, Points;
    IntProperty TierState, TrophiesValue;
    Child<ContextList<RoundItem>> Rounds;
    /// As it looks now.
    BoolProperty IsWinCurrentRound;
    BoolProperty DisableAlliance;

    void Set(const UserReadGuard& user, const Data& data);
    void OnClick();
};

/// The alliances by leagues. The list grows as the player scrolls.
class CvcRankingTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcRankingTabContext)
public:
    Child<CvcAllianceContext> Own;
    /// Its league, and how many alliances that has.
    StringProperty TierValue;
    StringProperty PositionValue;
    /// Otherwise the player's alliance alone.
    BoolProperty ShowMyLeague{true};
    Child<DropDownContext> DropDownMenu;
    Child<ContextList<RankingItemContext>> RankingItems;
    BoolProperty ShowOverlay, ShowEmptyString;
    IntProperty LastScrollPosition;

    CvcRankingTabContext();
    void SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues);
    void SwichTable();

protected:
    void OnEnabled() override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void OnLeagueChosen();
    void Reload();
    void LoadPage();
    void Take(const GetCvCSummaryOutput& page, int32_t league);
    /// Who wins the current round, as far as it is known.
    void Predict(const Ref<GetCvCSummaryInput>& page);
    void ShowItems();
    RankingItemContext::LeagueState GetTier(int32_t league, int32_t place) const;

    GrowingList<RankingItemContext::Data> _items{ShowOverlay};
    HashSet<int64_t> _winners = HashSet<int64_t>::New();
    Ref<const QuestState> _round;
    int64_t _ownId = 0;
    int32_t _ownLeague = 1;
    int32_t _ownPlace = 0;
    Ref<const GetCvCLeaguesDistributionOutput> _leagues;
    Ref<const GetCvCLeaguesDistributionOutput> _shownLeagues;
    /// Whether the round is over, and the place of the player's alliance, when the list was loaded.
    std::pair<bool, int32_t> _standing;
    const Action<> _onLeagueChosen{this, &CvcRankingTabContext::OnLeagueChosen};
    const Action<> _loadPage{this, &CvcRankingTabContext::LoadPage};
    const Action<> _refresh{this, &CvcRankingTabContext::MarkAsDirty};
};

}
