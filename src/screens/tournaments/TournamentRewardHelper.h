#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class BonusScale;
class QuestCompletionTournament;
class SelectableTrophyItemsHolder;
class UserPrize;
class UserReadGuard;
struct TournamentInfo;

/// The rankings of a tournament that bring rewards.
VANTREL_ENUM(TournamentRatingType, int32_t,
    PersonalRating = 0, AllianceRating = 1, GroupRating = 2, SuperLeagueRating = 3)

struct TournamentRewardStep {
    int64_t Points;
    Ref<const UserPrize> Prize;
};

/// Finds the rewards of tournaments. There are rewards for points and for places in the rankings. A reward for points
/// grows in steps: more points bring more. It can have several options, from which the player chooses one at the end.
class TournamentRewardHelper {
public:
    using Scales = List<Ref<const BonusScale>>;
    using Steps = List<TournamentRewardStep>;

    /// Returns the steps of each option from which the player can choose. The reward of a step includes the rewards of
    /// the steps before it.
    static List<Steps> GetOptions(const BonusScale& scale);
    /// Returns the reward of the last step that the player has reached with these points. Returns null if there is
    /// none.
    static Ref<const UserPrize> GetReachedPrize(const Steps& steps, int64_t points);
    /// A scale contains the rewards for each number of points. Leaves out a scale if the player can't use one of its
    /// rewards. `scales` can be null.
    static Scales GetUsefulScales(const UserReadGuard& user, const Scales& scales);
    /// Returns the rewards for this number of points. Use the result for a
    /// `ContextList<SelectableTrophyItemGroupContext>`.
    static List<Ref<SelectableTrophyItemsHolder>> GetEarnedRewards(const UserReadGuard& user, const Scales& scales,
                                                                   int64_t points, double multiplier);
    /// Returns the sum of the rewards that the player gets. If the player can choose between rewards, `selected`
    /// contains the `BonusesId` of each chosen one.
    static Ref<UserPrize> GetChosenRewards(const UserReadGuard& user, const Scales& scales, int64_t points,
                                           double multiplier, const List<int32_t>& selected);
    /// Returns true if the player would get a reward if the tournament ended now.
    static bool HasReward(const UserReadGuard& user, const TournamentInfo& tournament);
    /// Returns true if the player gets a share of the reward when the alliance wins a round of an alliance war.
    static bool GetsShareOfVictory(const UserReadGuard& user, const QuestCompletionTournament& standing);
    /// Returns 1 if the alliance is winning the round of an alliance war, 0 for a draw and -1 if it is losing. If there
    /// is no opponent, the alliance wins.
    static int32_t GetRoundResult(const QuestCompletionTournament& standing);
    /// Returns true if the alliance is winning the round of an alliance war, and the player gets a share of the reward
    /// and has earned enough points for it.
    static bool HasPrizeOfVictory(const UserReadGuard& user, const TournamentInfo& tournament);

    /// Returns the rewards for the places in a ranking. Places start at 1. Returns null if there are no rewards, or
    /// until `GetTournamentRatingBonusesCmd` has loaded them.
    static Ref<const BonusScale> GetRatingPrizes(const TournamentInfo& tournament, TournamentRatingType type);
    /// Returns the sum of the rewards for a place in a ranking, or null if there are none. Places start at 1.
    static Ref<const UserPrize> GetPrizeOfPlace(const Ref<const BonusScale>& prizes, int32_t place);
    /// Returns the number of places that bring a reward.
    static int32_t GetTopCount(const Ref<const BonusScale>& prizes);
};

}
