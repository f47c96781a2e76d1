#pragma once

#include "screens/tournaments/CvcRounds.h"
#include "screens/tournaments/TournamentRewardContexts.h"
#include "screens/tournaments/TournamentTabContext.h"

namespace vantrel {

class BonusScale;
class RoundVictoryPointsScale;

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
    BoolProperty IsMember, IsNewAllianceMember, LacksContributionPoints;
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
    BoolProperty HasNoPrizes;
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
    Ref<const UserPrize> _victory;  // null where the player has no share in one
    Ref<const UserPrize> _placePrize;  // after the last round; null for none
    Child<CvcAllianceContext> _opponent;
    const Action<> _refresh{this, &CvcRewardsTabContext::MarkAsDirty};
};

}
