#pragma once

#include "screens/tournaments/CvcRounds.h"
#include "screens/tournaments/TournamentRewardContexts.h"
#include "screens/tournaments/TournamentTabContext.h"

namespace vantrel {

class BonusScale;
class RoundVictoryPointsScale;

/// A row with the reward for a number of points or for a place in the league.
class CvcPrizeItemContext : public Context {
    VANTREL_OBJECT(CvcPrizeItemContext)
    struct Data {
        String Text;
        List<Ref<const UserPrize>> Prizes;
        bool IsAchieved = false;
    };
    StringProperty Text;
    BoolProperty IsAchieved;
    Child<ContextList<TrophyItemContext>> Prize;

    void Set(const UserReadGuard& user, const Data& data);
};

/// A mark on the progress bar. It shows the number of points at which the player gets the next reward.
class CvcContributionProgressItemContext : public Context {
    VANTREL_OBJECT(CvcContributionProgressItemContext)
    StringProperty RangeValue;
    void Set(int64_t points);
};

/// The tab with the rewards for the round and for the whole tournament. The player collects them here.
class CvcRewardsTabContext : public TournamentTabContext {
    VANTREL_OBJECT(CvcRewardsTabContext)
public:
    IntProperty TabIndex;  // contains a `CvcRewardsTab`
    Child<CvcAllianceContext> Alliance;
    StringProperty Tier, Position;  // in the alliance's league
    Child<CvcRoundsBarContext> RoundsBar;
    BoolProperty IsRoundOver;
    StringProperty RoundEndedText, RequiredContributionPointsText, ButtonText;
    /// Reasons why the player gets no share of the reward for a victory. In spite of its name, `IsNewAllianceMember` is
    /// true for two reasons: the player has joined the alliance too late (`IsMember` is true) or has left it
    /// (`IsMember` is false). `LacksContributionPoints` is true if the player has collected too few points.
    BoolProperty IsMember, IsNewAllianceMember, LacksContributionPoints;
    /// The reward for a victory. The first list is for the alliance and the second one is for each member.
    Child<ContextList<TrophyItemContext>> LeagueRewardsForWinningRound, OwnRewardsForWinningRound;
    Child<ContextList<SelectableTrophyItemGroupContext>> RewardsForOwnContribution;
    LongProperty ContributionPoints;
    DoubleProperty ProgressValue;
    /// The marks on the progress bar. The distance between two marks is always the same, even if some rewards need many
    /// more points than the previous one.
    Child<ContextList<CvcContributionProgressItemContext>> RangeList;
    Child<ContextList<CvcPrizeItemContext>> Milestones;
    BoolProperty HidesReachedRewards;
    BoolProperty IsTableTypeSelectorAvailable;
    /// The rewards for the final places in the league. The first list is for alliances with `MaxPoints` victories,
    /// which is the highest number that brings a reward. The second list is for one victory less (`MinPoints`).
    Child<ContextList<CvcPrizeItemContext>> MaxPointsRewards, MinPointsRewards;
    IntProperty MaxPoints, MinPoints;
    BoolProperty HasNoPrizes;
    /// The reward for the alliance's final place in the league. Only shown after the last round.
    Child<ContextList<TrophyItemContext>> LeagueDuelTournamentRewards;
    BoolProperty AllianceCitySkinReceived;

    /// Call this when the server has sent the leagues. Before that, the tab can't show the rewards for final places.
    void SetLeagues(const Ref<const GetCvCLeaguesDistributionOutput>& leagues);
    void OnClick();
    void ToggleTableMode();

protected:
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowRound(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowVictoryReward(const UserReadGuard& user);
    void ShowRoundResult(const UserReadGuard& user, const TournamentInfo& tournament, int32_t result);
    void ShowContribution(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowTournamentPrizes(const UserReadGuard& user, const TournamentInfo& tournament);
    void ShowTournamentResult(const UserReadGuard& user, const TournamentInfo& tournament);
    Ref<const RoundVictoryPointsScale> GetLeaguePrizes(const TournamentInfo& tournament) const;

    Ref<const GetCvCLeaguesDistributionOutput> _leagues;
    Ref<const UserPrize> _victoryReward;  // null if the player gets no share
    // The reward for the alliance's final place. Null before the end of the last round, or if there is no reward.
    Ref<const UserPrize> _placePrize;
    Child<CvcAllianceContext> _opponent;
    const Action<> _refresh{this, &CvcRewardsTabContext::MarkAsDirty};
};

}
