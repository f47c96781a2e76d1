#pragma once

#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class UserPrize;

struct RatingItemParameters {
    int64_t EntityId;  // the player or alliance
    int64_t Points;
    int32_t Place;  // from 1
    Ref<const UserPrize> Prize;
};

/// A row of a rating: the place, the points, and what they bring.
class RatingItemsBaseContext : public SimpleContext {
    VANTREL_OBJECT(RatingItemsBaseContext)
    StringProperty Points, PlaceNumber;
    /// The points in full, where `Points` shortens them; "" elsewhere.
    StringProperty Bonus;
    /// Something works on the alliance.
    BoolProperty HasEffects;
    /// 0, 1 and 2 have a cup; -1 for others.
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

/// How a player stands in one of the ratings.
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
