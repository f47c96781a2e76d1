#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class BonusScale;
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

/// Finds the rewards of tournaments. There are rewards for points and for ranks. For some numbers of points, the player
/// can choose between several rewards.
class TournamentRewardHelper {
public:
    using Scales = List<Ref<const BonusScale>>;
    using Steps = List<TournamentRewardStep>;

    /// Returns one list of rewards for each option that the player can choose. Each reward in a list includes the
    /// previous ones.
    static List<Steps> GetOptions(const BonusScale& scale);
    /// Returns the reward of the last step that the player has reached with these points. Returns null if there is
    /// none.
    static Ref<const UserPrize> GetReachedPrize(const Steps& steps, int64_t points);
    /// Returns only the scales whose rewards the player can use. A scale contains the rewards for each number of
    /// points. `scales` can be null.
    static Scales GetUsefulScales(const UserReadGuard& user, const Scales& scales);
    /// Returns the rewards for this number of points. Use the result for a
    /// `ContextList<SelectableTrophyItemGroupContext>`.
    static List<Ref<SelectableTrophyItemsHolder>> GetEarnedRewards(const UserReadGuard& user, const Scales& scales,
                                                                   int64_t points, double multiplier);
    /// Returns the sum of the rewards that the player gets. If the player can choose between rewards, `selected`
    /// contains the `BonusesId` of each chosen one.
    static Ref<UserPrize> GetChosenRewards(const UserReadGuard& user, const Scales& scales, int64_t points,
                                           double multiplier, const List<int32_t>& selected);
    /// Returns true if the player gets any reward in this tournament so far.
    static bool HasReward(const UserReadGuard& user, const TournamentInfo& tournament);

    /// Returns the rewards for the places in a ranking. Places start at 1. Returns null if there are no rewards, or
    /// until `GetTournamentRatingBonusesCmd` has loaded them.
    static Ref<const BonusScale> GetRatingPrizes(const TournamentInfo& tournament, TournamentRatingType type);
    /// Returns the reward for a place in a ranking. Returns null if the place brings none.
    static Ref<const UserPrize> GetPrizeOfPlace(const Ref<const BonusScale>& prizes, int32_t place);
    /// Returns the number of places that bring a reward.
    static int32_t GetTopCount(const Ref<const BonusScale>& prizes);
};

}
