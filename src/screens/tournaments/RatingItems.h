#pragma once

#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class UserPrize;

struct RatingItemParameters {
    int64_t EntityId;  // id of the player or alliance
    int64_t Points;
    int32_t Place;  // starts at 1
    Ref<const UserPrize> Prize;
};

/// A row of a ranking, with the rank, the points and the reward.
class RatingItemsBaseContext : public SimpleContext {
    VANTREL_OBJECT(RatingItemsBaseContext)
    StringProperty Points, PlaceNumber;
    /// The exact points if `Points` is shortened. Otherwise "".
    StringProperty Bonus;
    /// True if the alliance has active tactical effects.
    BoolProperty HasEffects;
    /// The first three ranks have the values 0, 1 and 2, and each shows a trophy. All other ranks have the value -1.
    IntProperty PlaceIndex{-1};
    Child<ContextList<TrophyItemContext>> TrophyItems;

protected:
    void Set(const UserReadGuard& user, const RatingItemParameters& params);
};

class RatingItemContext : public RatingItemsBaseContext {
    VANTREL_OBJECT(RatingItemContext)
    Child<UserNoteContext> UserNote;

    void Set(const UserReadGuard& user, const RatingItemParameters& params);
    void OnClick() { UserNote->OnAvatarClick(); }
};

/// A row with a player's rank in one of the ratings.
class OwnRatingItemContext : public RatingItemsBaseContext {
    VANTREL_OBJECT(OwnRatingItemContext)
    StringProperty RatingName;

    void Set(const UserReadGuard& user, const String& name, const RatingItemParameters& params);
};

class AllianceRatingItemContext : public RatingItemsBaseContext {
    VANTREL_OBJECT(AllianceRatingItemContext)
    Child<AllianceNoteContext> AllianceNote;

    void Set(const UserReadGuard& user, const RatingItemParameters& params);
    void OnClick();
};

}
