#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/TournamentStates.h"
#include "screens/tournaments/CvcRankingTabContext.h"
#include "screens/tournaments/CvcRewardsTabContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The tab with information about the round and the two alliances that compete.
class CvcInfoTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcInfoTabContext)
public:
    StringProperty Round, TournamentDescription, TimerText;
    /// The name of the tournament's own picture. "" if it has none.
    StringProperty BannerName;
    Child<CountdownTimerContext> Time;
    Child<CvcAllianceContext> Own, Opponent;
    /// True if the player's alliance doesn't take part.
    BoolProperty IsUserDismissed;

    using TournamentTabContext::Set;
    /// Shows a tournament that hasn't started yet.
    void Set(const Ref<const GlobalEvent>& event);

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowAlliances(const UserReadGuard& user, std::optional<int64_t> own, std::optional<int64_t> opponent,
                       int32_t ownPoints, int32_t opponentPoints);
    void ShowTrophies(bool isOn);

    Ref<const GlobalEvent> _event;
    const Action<> _refresh{this, &CvcInfoTabContext::MarkAsDirty};
};

/// A row for a way to earn points in a round, with the points of both alliances.
class CvcRoundObjectiveItem : public Context {
    VANTREL_OBJECT(CvcRoundObjectiveItem)
    struct Data {
        TournamentStatsType Type;
        double Value;  // points for a single action
        std::optional<double> OwnPoints;  // null if they are unknown
        std::optional<double> OpponentPoints;  // null if they are unknown or if there is no opponent
    };
    StringProperty Description;
    DoubleProperty Value;
    LongProperty OwnPoints, OpponentPoints;
    BoolProperty ShowOwnPoints, ShowOpponentPoints;

    void Set(const Data& data);
};

/// The tab with the current standing of the round.
class CvcTournamentTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcTournamentTabContext)
public:
    Child<CountdownTimerContext> TimeRemaining;
    Child<CvcAllianceContext> Own, Opponent;
    /// Compares the points of the two alliances in this round. 1: the player's alliance is ahead, -1: it is behind, 0:
    /// both have the same number, or the points aren't known yet.
    IntProperty RoundResult;
    Child<ContextList<CvcRoundObjectiveItem>> RoundObjectives;
    Child<CvcRoundsBarContext> RoundsBar;

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    using Points = Dictionary<TournamentStatsType, double>;
    Points GetPoints(const TournamentInfo& tournament, std::optional<int64_t> allianceId);
    void ShowObjectives(const TournamentInfo& tournament, const Points& own, const Points& opponent);

    const Action<> _refresh{this, &CvcTournamentTabContext::MarkAsDirty};
};

/// The screen of a tournament with several rounds. In each round, two alliances compete against each other. The code
/// calls this CvC, "clan versus clan".
class CvcTournamentContext : public FormContext<CvcTournamentState> {
    VANTREL_OBJECT(CvcTournamentContext)
public:
    Child<TabsContext> Tabs;
    /// False if the screen announces a round that hasn't started yet. Only the information tab is visible then.
    BoolProperty IsRunning;

    CvcTournamentContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Child<CvcInfoTabContext> _info;
    Child<CvcRewardsTabContext> _rewards;
    Child<CvcRankingTabContext> _ranking;
    void LoadLeagues(const UserReadGuard& user);
    void ShowHelp();
    std::optional<int32_t> _tournamentOfLeagues;  // the tournament whose leagues are loaded
    const Ref<QuietRequest> _leaguesRequest = New<QuietRequest>();
    void OnTabChanged();
    const Action<> _onTabChanged{this, &CvcTournamentContext::OnTabChanged};
    void OnRewardsTabChanged() { CurrentState->RewardsTabToOpen = CvcRewardsTab{_rewards->TabIndex.Value()}; }
    const Action<> _onRewardsTabChanged{this, &CvcTournamentContext::OnRewardsTabChanged};
};

}
