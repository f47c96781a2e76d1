#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"
#include "system/Monitor.h"

namespace vantrel {

class BonusScale;
class Quest;
class QuestCompletionTournament;
class QuietRequest;
class RatingItem;
class RatingOutput;
class RatingTop;
class TournamentUserGroup;
class UserPrize;
class UserRatingsOutput;
enum class RatingPeriod : int32_t;
enum class RatingType : int64_t;

struct UserRatingEntity {
    int64_t Points = 0;
    int32_t Place = 0;
};

/// A player's place and points in each rating, for one period such as this week.
class UserRatings : public Object {
public:
    UserRatings();

    UserRatingEntity AttackerRating;
    UserRatingEntity DefenderRating;
    UserRatingEntity RobberRating;
    UserRatingEntity RaidsRating;
    UserRatingEntity FutureRaidsRating;
    const DateTime LastUpdateTime;
};

/// The prizes for the places in a tournament. The lists have an entry for each league or group.
class TournamentPrize : public Object {
    VANTREL_OBJECT(TournamentPrize)
    List<Ref<const BonusScale>> UserRatingToBonuses;
    List<Ref<const BonusScale>> AllianceRatingToBonuses;
    List<Ref<const TournamentUserGroup>> GroupRatingBonuses;
    Ref<const BonusScale> SuperleagueBonuses;
};

/// Caches ratings. Commands store received ratings here, and screens read them. Thread-safe. Returned objects never
/// change. Functions return null or an empty value if nothing is cached.
class RatingManager : public Object {
public:
    static constexpr TimeSpan UserRatingUpdateTimeout = TimeSpan(10 * TimeSpan::TicksPerMinute);
    static constexpr int32_t LeaguesCount = 6;  // of a tournament
    static constexpr int64_t MinAllianceLeagueRatingId = 2'000'000'000;

    /// Adds a part of a rating to the cached rows.
    void Update(RatingPeriod period, RatingType type, const Ref<RatingTop>& added);
    /// Adds the rows of all ratings in a response to the cached rows. If `isWhole` is true, they replace the cached
    /// rows. Also stores the public data of the players and alliances in them.
    void Update(RatingPeriod period, const RatingOutput& output, bool isWhole = false);
    void Update(int64_t userId, const UserRatingsOutput& output);
    void UpdatePrizes(RatingType type, const List<Ref<const UserPrize>>& prizes);
    void UpdateTournamentPrizes(int32_t prototypeId, const Ref<const TournamentPrize>& prize);
    void Clear();

    Ref<const RatingTop> GetRatingTop(RatingPeriod period, RatingType type) const;
    Ref<const RatingItem> GetRatingItem(RatingPeriod period, RatingType type, int64_t entityId) const;
    std::optional<int32_t> GetPosition(RatingPeriod period, RatingType type, int64_t entityId) const;
    std::optional<int64_t> GetPoints(RatingPeriod period, RatingType type, int64_t entityId) const;
    Ref<const UserRatings> GetUserRating(int64_t userId, RatingPeriod period) const;

    List<Ref<const UserPrize>> GetPrizes(RatingType type) const;
    /// Returns the prize for a place in a rating. `position` is 0 for the first place.
    Ref<const UserPrize> GetPrize(RatingType type, int32_t position) const;
    Ref<const TournamentPrize> GetTournamentPrizes(int32_t prototypeId) const;
    // GetTournamentUserPrize() and GetTournamentGroupPrize() return the prizes for the places in one league or group of
    // a tournament. `leagueId` and `groupId` start at 1.
    Ref<const BonusScale> GetTournamentUserPrize(int32_t prototypeId, int32_t leagueId) const;
    Ref<const BonusScale> GetTournamentGroupPrize(int32_t prototypeId, int32_t groupId) const;
    /// Returns the prizes for the alliances of one league in a tournament. The server can send prizes for the first
    /// leagues only. For the other leagues, returns the last prizes in the list if `lastIsDefault` is true, and
    /// otherwise null.
    Ref<const BonusScale> GetTournamentAlliancePrize(int32_t prototypeId, int32_t leagueId, bool lastIsDefault) const;
    Ref<const BonusScale> GetTournamentSuperLeaguePrize(int32_t prototypeId) const;
    /// Returns the prizes for the player's place in a tournament, or null if the player has no place yet. `completion`
    /// contains the place.
    static List<Ref<const UserPrize>> GetTournamentRatingBonuses(const Ref<const Quest>& quest,
                                                                 const Ref<QuestCompletionTournament>& completion);

    /// Returns the rating by which alliances are ranked. Depending on the server's settings, this is their influence,
    /// their territory or their level.
    static RatingType AllianceRatingType();
    /// Returns an object that can request the points of an alliance's members in a tournament. Returns null if they
    /// were requested less than 5 minutes ago. `changed` is the time of the last change that makes the loaded points
    /// obsolete, such as the end of the tournament. If it differs from the last call, the points can be requested at
    /// once.
    Ref<QuietRequest> CheckIfRatingUpdatePossible(int64_t allianceId, int32_t prototypeId, DateTime changed = {});

    // A tournament has many ratings, for example one for each league. Their types aren't in the enum `RatingType`. They
    // are calculated from the prototype id of the tournament's quest.
    static RatingType GetUserLeagueRatingId(int32_t prototypeId, int32_t leagueId) noexcept;
    static RatingType GetAllianceLeagueRatingId(int32_t prototypeId, int32_t leagueId) noexcept;
    static RatingType GetUserGroupLeagueRatingId(int32_t prototypeId, int32_t league) noexcept;
    static RatingType GetSuperLeagueRatingId(int32_t prototypeId) noexcept;
    static RatingType GetAllianceUsersRatingId(int32_t prototypeId, int64_t allianceId) noexcept;
    static List<RatingType> GetUserLeagueRatingIds(int32_t prototypeId);
    static List<RatingType> GetTournamentsAllianceRatingIds(int32_t prototypeId);

private:
    struct Period {
        Dictionary<RatingType, Ref<const RatingTop>> Tops = Dictionary<RatingType, Ref<const RatingTop>>::New();
        Dictionary<int64_t, Ref<const UserRatings>> Users = Dictionary<int64_t, Ref<const UserRatings>>::New();
    };
    Period& RatingsOf(RatingPeriod period) noexcept { return _periods[static_cast<size_t>(period)]; }
    const Period& RatingsOf(RatingPeriod period) const noexcept { return _periods[static_cast<size_t>(period)]; }

    mutable Monitor _lock;
    Period _periods[3];
    Dictionary<RatingType, List<Ref<const UserPrize>>> _prizes =
        Dictionary<RatingType, List<Ref<const UserPrize>>>::New();
    Dictionary<int32_t, Ref<const TournamentPrize>> _tournamentPrizes =
        Dictionary<int32_t, Ref<const TournamentPrize>>::New();
    /// The object that CheckIfRatingUpdatePossible() returns for an alliance, and the value of `changed` in the last
    /// call.
    using MembersRequest = std::pair<Ref<QuietRequest>, DateTime>;
    Dictionary<RatingType, MembersRequest> _membersRequests = Dictionary<RatingType, MembersRequest>::New();
};

}
