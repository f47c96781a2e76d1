#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Ref.h"
#include "base/String.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/RatingCommands.h"
#include "model/quests/RatingOutput.h"
#include "model/quests/TournamentRatingCommands.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about quests and ratings that no screen sends.

namespace vantrel {

/// The texts and the picture that screens show for a global mission, which is a quest for the players of the whole
/// server.
class GlobalMissionUiData : public Object {
    VANTREL_OBJECT(GlobalMissionUiData)
    String ObjectName;
    String ObjectDescription;
    String ObjectPictureUrl;
};

/// Asks the server to start the event quests that the player can now take part in. The server's answer is empty. The
/// new quests come with the next refresh of the player's state.
class TryOpenGlobalEventQuestsCmd : public UserEditCmd<TryOpenGlobalEventQuestsCmd, Void, Void> {
public:
    TryOpenGlobalEventQuestsCmd() : UserEditCmd("TryOpenGlobalEventQuests") {}
};

/// Loads texts and pictures for global missions, which are quests that all players can take part in. `prototypeIds`
/// contains the `PrototypeId` of each mission's quest.
class GetGlobalMissionClientDataCmd
    : public GameCmd<GetGlobalMissionClientDataCmd, List<int32_t>, Dictionary<int32_t, Ref<GlobalMissionUiData>>> {
public:
    explicit GetGlobalMissionClientDataCmd(const List<int32_t>& prototypeIds)
        : GameCmd("GetGlobalMissionClientData", prototypeIds) {}
};

/// Reports that the player has opened the window of a quest.
class ProcessQuestWindowOpeningCmd : public UserEditCmd<ProcessQuestWindowOpeningCmd, int32_t, Void> {
public:
    explicit ProcessQuestWindowOpeningCmd(int32_t questId) : UserEditCmd("ProcessQuestWindowOpening", questId) {}

protected:
    void PreEdit(UserEditGuard& user, const int32_t& questId) override;
};

class GetRatingInput : public Object {
    VANTREL_OBJECT(GetRatingInput)
    vantrel::RatingPeriod RatingPeriod{};
    int32_t Count = 0;

    GetRatingInput() = default;
    GetRatingInput(vantrel::RatingPeriod period, int32_t count) noexcept : RatingPeriod(period), Count(count) {}
};

/// Loads the best `count` players of each rating.
class GetRatingCmd : public RatingCmd<GetRatingCmd, GetRatingInput> {
public:
    GetRatingCmd(RatingPeriod period, int32_t count)
        : RatingCmd("Rating.Get", New<GetRatingInput>(period, count), period) {}
};

/// Loads the best `count` alliances of each rating.
class GetAlliancesRatingCmd : public RatingCmd<GetAlliancesRatingCmd, GetRatingInput> {
public:
    GetAlliancesRatingCmd(RatingPeriod period, int32_t count)
        : RatingCmd("Rating.GetAlliances", New<GetRatingInput>(period, count), period) {}
};

class FindUserRatingInput : public Object {
    VANTREL_OBJECT(FindUserRatingInput)
    vantrel::RatingPeriod RatingPeriod{};
    int64_t UserId = 0;
    int32_t Count = 0;
};

/// Loads a player's place in the ratings, together with the places around it.
class FindUserRatingCmd : public RatingCmd<FindUserRatingCmd, FindUserRatingInput> {
public:
    FindUserRatingCmd(int64_t userId, int32_t count, RatingPeriod period);
};

class GetFriendRatingInput : public Object {
    VANTREL_OBJECT(GetFriendRatingInput)
    vantrel::RatingPeriod RatingPeriod{};
    List<int64_t> FriendUserIds;
};

class GetFriendRatingCmd : public RatingCmd<GetFriendRatingCmd, GetFriendRatingInput> {
public:
    GetFriendRatingCmd(RatingPeriod period, const List<int64_t>& friendUserIds);
};

/// Selects the rating of one league in a global mission or a PvP event. `PrototypeId` is the prototype id of the
/// event's quest. If it is null, the current event is used.
class GetLeagueRatingInput : public Object {
    VANTREL_OBJECT(GetLeagueRatingInput)
    std::optional<int32_t> PrototypeId;
    int32_t League = 0;
    int32_t Count = 0;

    GetLeagueRatingInput() = default;
    GetLeagueRatingInput(int32_t count, int32_t league, std::optional<int32_t> prototypeId) noexcept
        : PrototypeId(prototypeId), League(league), Count(count) {}
};

class GetGlobalMissionRatingCmd : public RatingCmd<GetGlobalMissionRatingCmd, GetLeagueRatingInput> {
public:
    GetGlobalMissionRatingCmd(int32_t count, int32_t league, std::optional<int32_t> prototypeId = {})
        : RatingCmd("Rating.GetGlobalMissionRating", New<GetLeagueRatingInput>(count, league, prototypeId)) {}
};

class GetPvPRatingCmd : public RatingCmd<GetPvPRatingCmd, GetLeagueRatingInput> {
public:
    GetPvPRatingCmd(int32_t count, int32_t league, std::optional<int32_t> prototypeId = {})
        : RatingCmd("Rating.GetPvPRating", New<GetLeagueRatingInput>(count, league, prototypeId)) {}
};

class GetGlobalMissionUserTopRatingCmd : public RatingCmd<GetGlobalMissionUserTopRatingCmd, Void> {
public:
    GetGlobalMissionUserTopRatingCmd() : RatingCmd("Rating.GetGlobalMissionUserTopRating") {}
};

class GetPvPUserTopRatingCmd : public RatingCmd<GetPvPUserTopRatingCmd, Void> {
public:
    GetPvPUserTopRatingCmd() : RatingCmd("Rating.GetPvPUserTopRating") {}
};

class RatingPrizes : public Object {
    VANTREL_OBJECT(RatingPrizes)
    vantrel::RatingType RatingType{};
    List<Ref<const UserPrize>> Prizes;
};

/// Loads the prizes for the places of a rating. Uses the cached prizes if there are any.
class GetRatingPrizesCmd : public GameCmd<GetRatingPrizesCmd, RatingType, RatingPrizes> {
public:
    explicit GetRatingPrizesCmd(RatingType type) : GameCmd("Rating.GetPrizes", type) {}

protected:
    bool OnStarting() override;
    void OnOk(const Ref<RatingPrizes>& output) override;
};

/// Loads the prizes of several ratings. Read the prizes from the `RatingManager` and not from the command's output. The
/// output is empty if all prizes were already cached.
class GetRatingsPrizesCmd : public GameCmd<GetRatingsPrizesCmd, List<RatingType>, List<Ref<RatingPrizes>>> {
public:
    explicit GetRatingsPrizesCmd(const List<RatingType>& types) : GameCmd("Rating.GetPrizes2", types) {}

protected:
    bool OnStarting() override;
    void OnOk(const List<Ref<RatingPrizes>>& output) override;
};

class GetAllianceInTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetAllianceInTournamentRatingCmd(int32_t prototypeId, int64_t allianceId);
};

/// Base class for requests that load the player's own place in a tournament. The result isn't cached, so only the
/// caller gets it.
template <class Self>
class UserInTournamentRatingCmd : public GameCmd<Self, int32_t, RatingOutput> {
protected:
    using UserInTournamentRatingCmd::GameCmd::GameCmd;
};

class GetUserInTournamentRatingCmd : public UserInTournamentRatingCmd<GetUserInTournamentRatingCmd> {
public:
    explicit GetUserInTournamentRatingCmd(int32_t prototypeId)
        : UserInTournamentRatingCmd("Rating.GetUserInTournamentRating", prototypeId) {}
};

class GetUserInGroupLeagueTournamentRating : public UserInTournamentRatingCmd<GetUserInGroupLeagueTournamentRating> {
public:
    explicit GetUserInGroupLeagueTournamentRating(int32_t prototypeId)
        : UserInTournamentRatingCmd("Rating.GetUserInGroupLeagueTournamentRating", prototypeId) {}
};

using GetUserInGroupsTournamentRatingCmd = GetUserInGroupLeagueTournamentRating;

class GetUserInSuperLeagueTournamentRatingCmd
    : public UserInTournamentRatingCmd<GetUserInSuperLeagueTournamentRatingCmd> {
public:
    explicit GetUserInSuperLeagueTournamentRatingCmd(int32_t prototypeId)
        : UserInTournamentRatingCmd("Rating.GetUserInSuperLeagueTournamentRating", prototypeId) {}
};

class GlobalEventInfo : public Object {
    VANTREL_OBJECT(GlobalEventInfo)
    int64_t GlobalEventId = 0;
    List<int32_t> PrototypeIds;
};

class GetLastCvCInfoInput : public Object {
    VANTREL_OBJECT(GetLastCvCInfoInput)
    std::optional<int64_t> AllianceId;
};

class GetLastCvCInfoOutput : public Object {
    VANTREL_OBJECT(GetLastCvCInfoOutput)
    Ref<GlobalEventInfo> GlobalEvent;
    std::optional<int32_t> AllianceLeague;
};

/// Loads the last tournament between alliances that was played in rounds, and the league of the given alliance in it.
class GetLastCvCInfoCmd : public GameCmd<GetLastCvCInfoCmd, GetLastCvCInfoInput, GetLastCvCInfoOutput> {
public:
    explicit GetLastCvCInfoCmd(std::optional<int64_t> allianceId = {});
};

}
