#include "model/map/UserNote.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/heroes/EffectItem.h"
#include "model/map/MapPos.h"
#include "model/map/MapStateId.h"
#include "model/quests/TournamentStatistics.h"

namespace vantrel {

VANTREL_TYPE(UserNote, Object, "Assets.Core.Model.Gameplay.Maps.UserNote",
    FIELD(Id, "i"),
    FIELD(SegmentId, "g"),
    FIELD(Revision, "v"),
    FIELD(SocialId, "s"),
    FIELD(PhotoUrl, "p"),
    FIELD(FullName, "n"),
    FIELD(RegistrationTime, "r"),
    FIELD(LastReturnDate, "lr"),
    FIELD(Level, "l"),
    FIELD(SectorName, "a"),
    FIELD(SectorAvatar, "u"),
    FIELD(CountryCode, "w"),
    FIELD(MapPos, "m"),
    FIELD(MapStateId, "ms"),
    FIELD(MapV2StateId, "mp"),
    FIELD(CharacterTypeId, "rt"),
    FIELD(AllianceId, "x"),
    FIELD(AllianceRankId, "y"),
    FIELD(MobilizersCount, "mc"),
    FIELD(SectorSkinId, "si"),
    FIELD(ActiveVipLevel, "av"),
    FIELD(LastSectorRobberyDate, "k"),
    FIELD(LastMissileStrikeDate, "b"),
    FIELD(EffectItems, "el"),
    FIELD(HasVipPanelSectorName, "np"),
    FIELD(ExternalSlots, "es"),
    FIELD(TournamentIdToUserScores, "ts"),
    FIELD(FutureCityAvailable, "fc"),
    FIELD(OccupantUserId, "o"))

}
