/*
 * Registers the rating answers for serialization and ties each field to a short key. A key is
 * unique only within its type: "a" stands for AllianceNotes in RatingOutput, for LastWeekPlace in
 * UserRating and for AttackerRating in UserRatingsOutput. Renaming a C++ field is harmless as long
 * as its key stays the same.
 */
#include "model/quests/RatingOutput.h"

#include "base/Register.h"
#include "model/alliance/AllianceNote.h"
#include "model/map/UserNote.h"
#include "model/quests/RatingWinners.h"

namespace vantrel {

VANTREL_TYPE(RatingTop, Object,
    FIELD(Items, "t"),
    FIELD(StartPosition, "p"),
    FIELD(ItemPositions, "i"))

VANTREL_TYPE(RatingOutput, Object,
    FIELD(ThisWeekRatingTime, "c"),
    FIELD(LastWeekRatingTime, "l"),
    FIELD(Tops, "t"),
    FIELD(UserNotes, "u"),
    FIELD(UserAlliances, "x"),
    FIELD(AllianceNotes, "a"),
    FIELD(AllianceOwners, "o"))

VANTREL_TYPE(UserRating, Object,
    FIELD(LastWeekPoints, "o"),
    FIELD(LastWeekPlace, "a"),
    FIELD(AllTimePoints, "n"),
    FIELD(AllTimePlace, "e"),
    FIELD(ThisWeekPoints, "p"),
    FIELD(ThisWeekPlace, "l"))

VANTREL_TYPE(UserRatingsOutput, Object,
    FIELD(AttackerRating, "a"),
    FIELD(DefenderRating, "d"),
    FIELD(RobberRating, "r"),
    FIELD(RaidsRating, "b"),
    FIELD(FutureRaidsRating, "f"))

}
