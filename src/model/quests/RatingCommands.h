#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "model/quests/RatingOutput.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Stores received ratings in the `RatingManager`. Screens read them from there.
void StoreRatings(RatingPeriod period, const Ref<RatingOutput>& output);

/// Base class for requests that load rows of ratings. The rows are stored in the `RatingManager`.
template <class Self, class TIn>
class RatingCmd : public GameCmd<Self, TIn, RatingOutput> {
protected:
    RatingCmd(const String& method, const Held<TIn>& input, RatingPeriod period = RatingPeriod::AllTime)
        requires(!std::is_same_v<TIn, Void>)
        : RatingCmd::GameCmd(method, input), _period(period) {}
    explicit RatingCmd(const String& method)
        requires(std::is_same_v<TIn, Void>)
        : RatingCmd::GameCmd(method) {}

    void OnOk(const Ref<RatingOutput>& output) override { StoreRatings(_period, output); }

private:
    const RatingPeriod _period = RatingPeriod::AllTime;
};

class FindAllianceRatingInput : public Object {
    VANTREL_OBJECT(FindAllianceRatingInput)
    int64_t AllianceId = 0;
    int32_t Count = 0;
};
/// Loads an alliance's place in the ratings, together with the places around it.
class FindAllianceRatingCmd : public RatingCmd<FindAllianceRatingCmd, FindAllianceRatingInput> {
public:
    FindAllianceRatingCmd(int64_t allianceId, int32_t count);
};

class FindAlliancesRatingInput : public Object {
    VANTREL_OBJECT(FindAlliancesRatingInput)
    String Name;
    int32_t IndexFrom = 0;
    int32_t MaxCount = 0;
    bool WithShortNames = true;
};
/// Searches alliances by name.
class FindAlliancesRatingCmd : public RatingCmd<FindAlliancesRatingCmd, FindAlliancesRatingInput> {
public:
    FindAlliancesRatingCmd(const String& name, int32_t indexFrom, int32_t count, bool withShortNames = true);
};

class GetRatingTopInput : public Object {
    VANTREL_OBJECT(GetRatingTopInput)
    vantrel::RatingType RatingType{};
    vantrel::RatingPeriod RatingPeriod{};
    int64_t EntityId = 0;  // id in the last known row; 0 loads the top of the rating
    int64_t Points = 0;
    int32_t Move = 0;
    int32_t Count = 0;
    bool WithStartPosition = true;
};
class GetRatingTopOutput : public Object {
    VANTREL_OBJECT(GetRatingTopOutput)
    List<Ref<const RatingItem>> TopItems;
    List<Ref<const RatingItem>> AdditionalItems;  // the same alliances, with their territory as points
    int32_t StartPosition = 0;
    List<Ref<UserNote>> UserNotes;
    List<Ref<AllianceNote>> UserAlliances;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<UserNote>> AllianceOwners;
};
/// Loads a page of one rating.
class GetRatingTopCmd : public GameCmd<GetRatingTopCmd, GetRatingTopInput, GetRatingTopOutput> {
public:
    GetRatingTopCmd(RatingType type, RatingPeriod period, int64_t entityId, int64_t points, int32_t move,
                    int32_t count);

protected:
    void OnOk(const Ref<GetRatingTopOutput>& output) override;
};

/// Loads a player's place and points in each rating. Sends no request if they were loaded in the last 10 minutes.
/// `changed` is the time of the player's last battle, if it is known. The ratings are loaded again if they are older
/// than this battle.
class GetUserRatingsCmd : public GameCmd<GetUserRatingsCmd, int64_t, UserRatingsOutput> {
public:
    explicit GetUserRatingsCmd(int64_t userId, DateTime changed = {})
        : GameCmd("Rating.GetUserRatingsWithPosition", userId), _changed(changed) {}

protected:
    bool OnStarting() override;
    void OnOk(const Ref<UserRatingsOutput>& output) override;

private:
    const DateTime _changed;
};

}
