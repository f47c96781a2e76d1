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

/// A row of a ranking, with the rank, the points and the reward of a player or an alliance.
class RatingItemsBaseContext : public Context {
    VANTREL_OBJECT(RatingItemsBaseContext)
    StringProperty Points, PlaceNumber;
    /// The exact points if `Points` is shortened. Otherwise "".
    StringProperty Bonus;
    /// True in the row of an alliance that has active buffs or debuffs.
    BoolProperty HasEffects;
    /// Selects the colour of the rank: 0 is gold for the first rank, 1 and 2 are the colours of the next two. All other
    /// ranks have the value -1 and the usual colour.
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

/// A row with the name of a ranking, for example "Attack", and the player's rank in it.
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
