#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/TournamentStates.h"
#include "screens/tournaments/CvcRankingTabContext.h"
#include "screens/tournaments/CvcRewardsTabContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The round, and who fights against whom.
class CvcInfoTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcInfoTabContext)
public:
    StringProperty Round, TournamentDescription, TimerText;
    /// Its picture; "" for the usual one.
    StringProperty BannerName;
    Child<CountdownTimerContext> Time;
    Child<CvcAllianceContext> Own, Opponent;
    /// The player's alliance doesn't take part.
    BoolProperty IsUserDismissed;

    using TournamentTabContext::Set;
    /// Of a tournament that hasn't begun.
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

/// What counts in a round, and what both alliances have done of it.
class CvcRoundObjectiveItem : public SimpleContext {
    VANTREL_OBJECT(CvcRoundObjectiveItem)
    struct Data {
        TournamentStatsType Type;
        double Value;  // of one deed
        std::optional<double> OwnPoints;  // absent as long as they aren't known
        std::optional<double> OpponentPoints;  // and without an opponent
    };
    StringProperty Description;
    DoubleProperty Value;
    LongProperty OwnPoints, OponentPoints;
    BoolProperty ShowOwnPoints, ShowOpponentPoints;

    void Set(const Data& data);
};

/// The alliances' fight in this round.
class CvcTournamentTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcTournamentTabContext)
public:
    Child<CountdownTimerContext> TimeRemaining;
    Child<CvcAllianceContext> Own, Opponent;
    /// -1: the player's alliance is behind, 1: ahead.
    IntProperty RoundResult;
    Child<ContextList<CvcRoundObjectiveItem>> RoundObjectives;
    Child<CvcRoundsBarContext> RoundsBar;

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    using Points = Dictionary<TournamentStatsType, double>;
    Points GetPoints(const TournamentInfo& tournament, std::optional<int64_t> allianceId);

    const Action<> _refresh{this, &CvcTournamentTabContext::MarkAsDirty};
};

/// A tournament in rounds, in each of which two alliances fight against each other.
class CvcTournamentContext : public FormContext<CvcTournamentState> {
    VANTREL_OBJECT(CvcTournamentContext)
public:
    Child<TabsContext> Tabs;
    /// False before it begins: there is nothing but information.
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
    std::optional<int32_t> _leaguesOf;  // the tournament that they are there for
    const Ref<QuietRequest> _leagues = New<QuietRequest>();
    void OnTabChanged();
    const Action<> _onTabChanged{this, &CvcTournamentContext::OnTabChanged};
    void OnRewardsTabChanged() { CurrentState->RewardsTabToOpen = CvcRewardsTab{_rewards->TabIndex.Value()}; }
    const Action<> _onRewardsTabChanged{this, &CvcTournamentContext::OnRewardsTabChanged};
};

}
