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

/// One of the next rewards for points, and how far the player is.
class TournamentTrophyStepContext : public SimpleContext {
    VANTREL_OBJECT(TournamentTrophyStepContext)
    struct Params {
        Ref<const UserPrize> Prize;  // beyond the one before
        double Multiplier;
        int64_t Collected, Required;  // since that one
    };
    Child<ContextList<TrophyItemContext>> Trophies;
    StringProperty CollectedPointsAmount;
    FloatProperty CollectedPointsPercent;
    /// What the multiplier adds; "" for nothing.
    StringProperty BonusBenefit;

    void Set(const UserReadGuard& user, const Params& params);
};

/// A way through the rewards for points: what has been reached, and the next steps.
class TournamentTrophyItemContext : public SimpleContext {
    VANTREL_OBJECT(TournamentTrophyItemContext)
    struct Params {
        TournamentRewardHelper::Steps Steps;
        int64_t Points;
        double Multiplier;
        bool IsAlternative;  // to the one above
    };
    Child<ContextList<TrophyItemContext>> Trophies;
    Child<ContextList<TournamentTrophyStepContext>> TrophyStepsList;
    StringProperty StepsText;
    /// What the multiplier adds to what is reached; "" for nothing.
    StringProperty BonusBenefit;
    BoolProperty EarnedAnyBonus;
    BoolProperty ShowOrLabel;

    void Set(const UserReadGuard& user, const Params& params);
};

/// What a place in a rating brings.
class TournamentRatingsTrophyGroupContext : public SimpleContext {
    VANTREL_OBJECT(TournamentRatingsTrophyGroupContext)
    struct Params {
        int32_t Place;
        Ref<const UserPrize> Prize;
        String Description;
    };
    IntProperty PlaceInRating;
    StringProperty Description;
    Child<ContextList<TrophyItemContext>> PrizeList;
    /// How many curses can still reach the alliance; "" where the prize doesn't protect it.
    StringProperty Protection;

    void Set(const UserReadGuard& user, const Params& params);
    /// Of the places that the player and his alliance have. Absent prizes are none.
    static List<Params> GetOwn(const UserReadGuard& user, const TournamentInfo& tournament);
};

/// What a running tournament may bring.
class TournamentRewardContext : public SimpleContext {
    VANTREL_OBJECT(TournamentRewardContext)
public:
    using Ways = Child<ContextList<TournamentTrophyItemContext>>;
    Ways Rewards, AllianceRewards;
    /// The best places of a tournament that rewards nothing else.
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    LongProperty PersonalContributionValue, AllianceContributionValue;
    StringProperty Description;
    Child<AllianceNoteContext> OwnAlliance;
    DoubleProperty BonusScaleCoef;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);

private:
    void Fill(const UserReadGuard& user, Ways& ways, const TournamentRewardHelper::Scales& scales, int64_t points);
};

/// The end of a tournament: what it brought, to be chosen from and taken.
class TournamentCompletedInfoContext : public SimpleContext {
    VANTREL_OBJECT(TournamentCompletedInfoContext)
public:
    using Choices = ContextList<SelectableTrophyItemGroupContext>;
    Child<Choices> Rewards;
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    LongProperty UserCollectedPoints, AllianceCollectedPoints;
    StringProperty Text, MultipierDescriptionText, ButtonText;
    /// The player lost troops that he can have back.
    BoolProperty MassacreLoosesExistance;
    /// Until the effects end that his alliance has won.
    Child<CountdownTimerContext> RewardExistenceDeadline;
    Child<ShareStoryContext> Sharing;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnClick();
    void OpenHospital();

    /// The `BonusesId`s of what the player takes, each once for him, who earned the first `personal` rewards, and once
    /// for his alliance. Absent, and he is told, while he hasn't chosen everywhere.
    static std::optional<List<int32_t>> GetSelectedReward(const Choices& rewards, int32_t personal);

private:
    void TakeReward(const List<int32_t>& selected, Action<> onClosed);

    UserRef<QuestState> _tournament;
    int32_t _personalRewards = 0;
};

}
