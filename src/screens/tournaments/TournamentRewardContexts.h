#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "screens/tournaments/TournamentRewardHelper.h"

namespace vantrel {

class QuestState;
struct TournamentInfo;

/// The reward of a tournament grows in steps, because more points bring more. Shows what one of the next steps adds,
/// and how many points the player still needs for it.
class TournamentTrophyStepContext : public Context {
    VANTREL_OBJECT(TournamentTrophyStepContext)
    struct Params {
        Ref<const UserPrize> Prize;  // the difference to the previous reward
        double Multiplier;
        int64_t Collected, Required;  // points since the previous reward
    };
    Child<ContextList<TrophyItemContext>> Trophies;
    StringProperty CollectedPointsAmount;
    FloatProperty CollectedPointsPercent;
    /// Says by how much the tournament multiplies the reward. "" if this adds nothing.
    StringProperty BonusBenefit;

    void Set(const UserReadGuard& user, const Params& params);
};

/// A reward that grows with the player's or the alliance's points. Shows the reward for the current points, and what
/// the next steps add.
class TournamentTrophyItemContext : public Context {
    VANTREL_OBJECT(TournamentTrophyItemContext)
    struct Params {
        TournamentRewardHelper::Steps Steps;
        int64_t Points;
        double Multiplier;
        bool IsAlternative;  // true if the player must choose between this reward and the one above
    };
    Child<ContextList<TrophyItemContext>> Trophies;
    Child<ContextList<TournamentTrophyStepContext>> TrophyStepsList;
    StringProperty StepsText;
    /// Says by how much the tournament multiplies the reward for the current points. "" if this adds nothing.
    StringProperty BonusBenefit;
    BoolProperty EarnedAnyBonus;
    BoolProperty ShowOrLabel;

    void Set(const UserReadGuard& user, const Params& params);
};

/// A row with the reward for a place in a ranking.
class TournamentRatingsTrophyGroupContext : public Context {
    VANTREL_OBJECT(TournamentRatingsTrophyGroupContext)
    struct Params {
        int32_t Place;
        Ref<const UserPrize> Prize;
        String Description;
    };
    IntProperty PlaceInRating;
    StringProperty Description;
    Child<ContextList<TrophyItemContext>> PrizeList;
    /// Says how many debuffs the alliance can have at most while it has the reward. "" if the reward has no such limit.
    StringProperty Protection;

    void Set(const UserReadGuard& user, const Params& params);
    /// Returns the rewards for the places of the player and of the alliance in the rankings. The list is empty if there
    /// are none.
    static List<Params> GetOwn(const UserReadGuard& user, const TournamentInfo& tournament);
};

/// Shows the possible rewards of a running tournament.
class TournamentRewardContext : public Context {
    VANTREL_OBJECT(TournamentRewardContext)
public:
    using RewardList = Child<ContextList<TournamentTrophyItemContext>>;
    RewardList Rewards, AllianceRewards;
    /// The rewards for the three best players. Empty unless the tournament has only rewards for ranks.
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    LongProperty PersonalContributionValue, AllianceContributionValue;
    StringProperty Description;
    Child<AllianceNoteContext> OwnAlliance;
    DoubleProperty BonusScaleFactor;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);

private:
    void Fill(const UserReadGuard& user, RewardList& list, const TournamentRewardHelper::Scales& scales,
              int64_t points);
};

/// Shows the result of a finished tournament. The player selects and collects the rewards here.
class TournamentCompletedInfoContext : public Context {
    VANTREL_OBJECT(TournamentCompletedInfoContext)
public:
    using Choices = ContextList<SelectableTrophyItemGroupContext>;
    Child<Choices> Rewards;
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    LongProperty UserCollectedPoints, AllianceCollectedPoints;
    StringProperty Text, MultiplierDescriptionText, ButtonText;
    /// True if the player has lost troops in fights for towers that the hospital can still revive.
    BoolProperty HasMassacreLosses;
    /// The time until the buffs and debuffs that the alliance has won expire.
    Child<CountdownTimerContext> RewardExistenceDeadline;
    Child<ShareStoryContext> Sharing;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnClick();
    void OpenHospital();

    /// Returns the `BonusesId` of each reward that the player takes. If the player still has to choose a reward, shows
    /// a message and returns null. The first `personalCount` rewards are for the player's points, and the others are
    /// for the alliance's points.
    static std::optional<List<int32_t>> GetSelectedReward(const Choices& rewards, int32_t personalCount);

private:
    void TakeReward(const List<int32_t>& selected, Action<> onClosed);

    UserRef<QuestState> _tournament;
    int32_t _personalRewards = 0;
};

}
