/*
 * Registers the members of an alliance's public data with the short keys that stand for them in
 * serialized form. A key often isn't the initial of its member: "a" is Name, while "n" is
 * Language.
 */
#include "model/alliance/AllianceNote.h"

#include "base/Register.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTacticsData.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

// A new field needs a key that isn't in this list yet.
VANTREL_TYPE(AllianceNote, Object,
    FIELD(Id, "i"),
    FIELD(SegmentId, "g"),
    FIELD(Revision, "v"),
    FIELD(OwnerUserId, "o"),
    FIELD(Name, "a"),
    FIELD(Logo, "f"),
    FIELD(MembersCount, "m"),
    FIELD(MembersLimit, "l"),
    FIELD(AcademyData, "y"),
    FIELD(Language, "n"),
    FIELD(MobilizersAddedCount, "z"),
    FIELD(MembersAddedByMobilizersCount, "x"),
    FIELD(RequiredMemberLevel, "r"),
    FIELD(CompletedAchievementLevels, "c"),
    FIELD(TowersCount, "e"),
    FIELD(ChallengesCount, "w"),
    FIELD(CreationTime, "b"),
    FIELD(DeletionTime, "h"),
    FIELD(ShortName, "s"),
    FIELD(AllianceCityId, "ac"),
    FIELD(ActiveTacticsEffects, "te"),
    FIELD(ActiveTacticsBonuses, "tb"),
    FIELD(TimeZone, "tz"))

}
