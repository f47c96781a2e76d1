#pragma once

#include "base/HashSet.h"
#include "model/quests/TournamentRatingCommands.h"
#include "screens/tournaments/TournamentContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class BonusScale;
class RoundVictoryPointsScale;

/// One of two alliances that fight against each other.
class CvcAllianceContext : public SimpleContext {
    VANTREL_OBJECT(CvcAllianceContext)
    Child<AllianceNoteContext> AllianceNote;
    IntProperty VictoryPoints;
    LongProperty Points;  // of the round
    /// Not before the first round.
    BoolProperty ShowTrophies{true};
    BoolProperty IsKnown;
    BoolProperty IsDeleted;

    /// Absent for none. One that isn't known yet is asked for, and `onLoaded` called.
    void Set(const UserReadGuard& user, std::optional<int64_t> allianceId, const Action<>& onLoaded);
    void OnClick() { AllianceNote->Emblem->OnOpenAllianceInfo(); }

private:
    int64_t _asked = 0;
};

/// The round, and who fights against whom.
class CvcInfoTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcInfoTabContext)
public:
    StringProperty Round, TournamentDescription, TimerText;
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
    void ShowAlliances(const UserReadGuard& user, std::optional<int64_t> opponent, int32_t ownPoints, int32_t opponentPoints);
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
        double OwnPoints, OpponentPoints;
    };
    StringProperty Description;
    DoubleProperty Value;
    LongProperty OwnPoints, OponentPoints;

    void Set(const Data& data);
};

/// How a round ended for an alliance.
class CvcRound : public SimpleContext {
    VANTREL_OBJECT(CvcRound)
public:
    VANTREL_NESTED_ENUM(State, int32_t, NotStarted = 0, Current = 1, Draw = 2, Won = 3, Defeated = 4)
    struct Data {
        int32_t Number;
        State RoundState;
    };
    StringProperty Number;
    IntProperty RoundState;

    void Set(const Data& data);
    static State GetState(CvCResult result);
};

/// All rounds, and how they ended for the player's alliance.
class CvcRoundsBarContext : public SimpleContext {
    VANTREL_OBJECT(CvcRoundsBarContext)
public:
    Child<ContextList<CvcRound>> Rounds;

    void Set(const TournamentInfo& tournament);

private:
    void Fill(const Ref<const CvCTournamentTableRecord>& record);

    std::optional<std::pair<int32_t, QuestStateId>> _shown;  // the tournament, and how far its round was
    int32_t _count = 0;
    int32_t _current = 0;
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

/// What a number of points, or a place, brings.
class CvcPrizeItemContext : public SimpleContext {
    VANTREL_OBJECT(CvcPrizeItemContext)
    struct Data {
        String Text;
        List<Ref<const UserPrize>> Prizes;
        bool IsAchieved = false;
    };
    StringProperty Text;
    BoolProperty IsAchived;
    Child<ContextList<TrophyItemContext>> Prize;

    void Set(const UserReadGuard& user, const Data& data);
};

/// A number of points that brings something, on the bar of the player's own ones.
class CvcContributionProgressItemContext : public SimpleContext {
    VANTREL_OBJECT(CvcContributionProgressItemContext)
    StringProperty RangeValue;
    void Set(int64_t points);
};

/// What the round and the whole tournament bring, and the player's way to take it.
class CvcRewardsTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcRewardsTabContext)
public:
    IntProperty TabIndex;  // a `CvcRewardsTab`
    Child<CvcAllianceContext> Alliance;
    StringProperty Tier, Position;  // in its league
    Child<CvcRoundsBarContext> RoundsBar;
    BoolProperty IsRoundOver;
    StringProperty RoundEndedText, RequiredContributionPointsText, ButtonText;
    /// Why the player has no share in the victory.
    BoolProperty IsNewAllianceMember, LacksContributionPoints;
    /// For the alliance's victory, what it gets itself and what each member does.
    Child<ContextList<TrophyItemContext>> LeagueRewardsForWinningRound, OwnRewardsForWinningRound;
    Child<ContextList<SelectableTrophyItemGroupContext>> RewardsForOwnContribution;
    LongProperty ContributionPoints;
    DoubleProperty ProgressValue;
    /// Each takes an equal part of the bar.
    Child<ContextList<CvcContributionProgressItemContext>> RangeList;
    Child<ContextList<CvcPrizeItemContext>> Milestones;
    /// Without those that the player has reached.
    BoolProperty ShowOnlyNearestReward;
    BoolProperty IsTableTypeSelectorAvailable;
    /// By places, with as many victories as an alliance can have, and with one less.
    Child<ContextList<CvcPrizeItemContext>> MaxPointsRewards, MinPointsRewards;
    IntProperty MaxPoints, MinPoints;
    /// What the alliance's place brought after the last round.
    Child<ContextList<TrophyItemContext>> LeagueDuelTournamentRewards;
    BoolProperty AllianceCitySkinReceived;

    /// Null until they are known.
    void SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues);
    void OnClick();
    void TogleTableMode();

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowRound(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowContribution(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowTournamentPrizes(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowTournamentResult(const UserReadGuard& user, const TournamentInfo& tournament);
    Ref<const RoundVictoryPointsScale> GetLeaguePrizes(const TournamentInfo& tournament) const;

    Ref<const GetCvCLeaguesDistributionOutput> _leagues;
    const Action<> _refresh{this, &CvcRewardsTabContext::MarkAsDirty};
};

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
    const Action<> _onLeagueChosen{this, &CvcRankingTabContext::OnLeagueChosen};
    const Action<> _loadPage{this, &CvcRankingTabContext::LoadPage};
    const Action<> _refresh{this, &CvcRankingTabContext::MarkAsDirty};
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
    void Refresh(const UserReadGuard& user) override;

private:
    Child<CvcInfoTabContext> _info;
    Child<CvcRewardsTabContext> _rewards;
    Child<CvcRankingTabContext> _ranking;
    void LoadLeagues();
    void ShowHelp();
    std::optional<int32_t> _leaguesOf;  // the tournament that they are there for, or on their way
    void OnTabChanged();
    const Action<> _onTabChanged{this, &CvcTournamentContext::OnTabChanged};
    void OnRewardsTabChanged() { CurrentState->RewardsTabToOpen = CvcRewardsTab{_rewards->TabIndex.Value()}; }
    const Action<> _onRewardsTabChanged{this, &CvcTournamentContext::OnRewardsTabChanged};
};

}
