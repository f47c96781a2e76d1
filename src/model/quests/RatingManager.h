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

/// How one player stands in a period.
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

/// What the places in a tournament's ratings bring, by league or group.
class TournamentPrize : public Object {
    VANTREL_OBJECT(TournamentPrize)
    List<Ref<const BonusScale>> UserRatingToBonuses;
    List<Ref<const BonusScale>> AllianceRatingToBonuses;
    List<Ref<const TournamentUserGroup>> GroupRatingBonuses;
    Ref<const BonusScale> SuperleagueBonuses;
};

/// What the client knows of ratings. Commands store what they got here, screens read it afterwards. Any thread may use
/// it at any time; what it gave away never changes. Everything it doesn't know is absent.
class RatingManager : public Object {
public:
    static constexpr TimeSpan UserRatingUpdateTimeout = TimeSpan(10 * TimeSpan::TicksPerMinute);
    static constexpr int32_t LeaguesCount = 6;  // of a tournament
    static constexpr int64_t MinAllianceLeagueRatingId = 2'000'000'000;

    /// Adds a piece to what is known of a rating.
    void Update(RatingPeriod period, RatingType type, const Ref<RatingTop>& added);
    /// All pieces of an answer, and its notes. Those that are whole ratings replace what was known.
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
    /// Positions count from 0 here; leagues and groups from 1.
    Ref<const UserPrize> GetPrize(RatingType type, int32_t position) const;
    Ref<const TournamentPrize> GetTournamentPrizes(int32_t prototypeId) const;
    Ref<const BonusScale> GetTournamentUserPrize(int32_t prototypeId, int32_t leagueId) const;
    Ref<const BonusScale> GetTournamentGroupPrize(int32_t prototypeId, int32_t groupId) const;
    /// `lastIsDefault` gives leagues past the end the last one's.
    Ref<const BonusScale> GetTournamentAlliancePrize(int32_t prototypeId, int32_t leagueId, bool lastIsDefault) const;
    Ref<const BonusScale> GetTournamentSuperLeaguePrize(int32_t prototypeId) const;
    /// What the player's place in a tournament earns.
    static List<Ref<const UserPrize>> GetTournamentRatingBonuses(const Ref<const Quest>& quest,
                                                                 const Ref<QuestCompletionTournament>& completion);

    /// The one that ranks alliances.
    static RatingType AllianceRatingType();
    /// Asks for the members of an alliance in a tournament. Null while one is on its way, and for 5 minutes after an
    /// answer, unless all has changed since.
    Ref<QuietRequest> CheckIfRatingUpdatePossible(int64_t allianceId, int32_t prototypeId, DateTime changed = {});

    // The ratings of a tournament, by the prototype of its quest.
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
    Period& Of(RatingPeriod period) noexcept { return _periods[static_cast<size_t>(period)]; }
    const Period& Of(RatingPeriod period) const noexcept { return _periods[static_cast<size_t>(period)]; }

    mutable Monitor _lock;
    Period _periods[3];
    Dictionary<RatingType, List<Ref<const UserPrize>>> _prizes =
        Dictionary<RatingType, List<Ref<const UserPrize>>>::New();
    Dictionary<int32_t, Ref<const TournamentPrize>> _tournamentPrizes =
        Dictionary<int32_t, Ref<const TournamentPrize>>::New();
    /// With the last change before it.
    using MembersRequest = std::pair<Ref<QuietRequest>, DateTime>;
    Dictionary<RatingType, MembersRequest> _membersRequests = Dictionary<RatingType, MembersRequest>::New();
};

}
