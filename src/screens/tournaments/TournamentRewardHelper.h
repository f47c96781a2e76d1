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

/// The ratings of a tournament whose places bring prizes.
VANTREL_ENUM(TournamentRatingType, int32_t,
    PersonalRating = 0, AllianceRating = 1, GroupRating = 2, SuperLeagueRating = 3)

struct TournamentRewardStep {
    int64_t Points;
    Ref<const UserPrize> Prize;
};

/// What tournaments bring: by points, where some numbers of points leave the player a choice, and by places.
class TournamentRewardHelper {
public:
    using Scales = List<Ref<const BonusScale>>;
    using Steps = List<TournamentRewardStep>;

    /// The ways through a scale, of which the player gets one in the end. Each prize has those before it in it.
    static List<Steps> GetOptions(const BonusScale& scale);
    /// Without those that the player couldn't use. Absent scales are none.
    static Scales GetUsefulScales(const UserReadGuard& user, const Scales& scales);
    /// What so many points have brought, for a `ContextList<SelectableTrophyItemGroupContext>`.
    static List<Ref<SelectableTrophyItemsHolder>> GetEarned(const UserReadGuard& user, const Scales& scales,
                                                            int64_t points, double multiplier);
    /// Of these, what the player takes: where he has a choice, what has one of the `BonusesId`s.
    static Ref<UserPrize> GetTaken(const UserReadGuard& user, const Scales& scales, int64_t points, double multiplier,
                                   const List<int32_t>& selected);
    /// Whether there is anything for the player already.
    static bool HasReward(const UserReadGuard& user, const TournamentInfo& tournament);

    /// By places from 1 on. Null for none, and until `GetTournamentRatingBonusesCmd` has told them.
    static Ref<const BonusScale> GetRatingPrizes(const TournamentInfo& tournament, TournamentRatingType type);
    /// Null for nothing.
    static Ref<const UserPrize> GetPrizeOfPlace(const Ref<const BonusScale>& prizes, int32_t place);
    /// How many places bring anything.
    static int32_t GetTopCount(const Ref<const BonusScale>& prizes);
};

}
