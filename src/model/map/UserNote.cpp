/*
 * Builds and refreshes the short public record of a player that the map works with. The
 * constructor takes the identity from the user and hands the rest to Update, which copies from the
 * full game data and passes effects and outpost slots to their own methods. Parts that the game
 * data lacks mostly leave the earlier values standing, so a note can be refreshed from incomplete
 * data. The state queries choose between the two map versions by a setting that is read at each
 * call.
 */
#include "model/map/UserNote.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/UserAllianceData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/UserFutureCityData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/MapPos.h"
#include "model/map/MapStateId.h"
#include "model/map/UserWorldData.h"
#include "model/market/UserVipData.h"
#include "model/market/UserVipSupportData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/quests/TournamentStatistics.h"
#include "model/sector/Sector.h"
#include "model/sector/UserCharacterData.h"
#include "model/settings/FeatureSettings.h"
#include "services/accounts/UserSocialData.h"

namespace vantrel {

// A new field needs a key that isn't in this list, and existing keys have to stay as they are, or
// notes written earlier would no longer be read correctly.
VANTREL_TYPE(UserNote, Object,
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

namespace {

bool IsMapV2() {
    const auto features = Features();
    // As long as there are no settings, the first version of the map counts.
    return features && features->MapV2Enabled;
}

}

// The user must have both social data and game data. Id is set before Update runs, because the
// slot notes made there copy it.
UserNote::UserNote(const User& user, int32_t segmentId)
    : Id(user.Id),
      SegmentId(segmentId),
      SocialId(user.SocialData->SocialId),
      PhotoUrl(user.SocialData->PhotoUrl),
      SectorSkinId(-1) {  // no skin
    Update(*user.GameData);
}

// Takes the time from the caller, since an effect may stay in the list after it has run out. A
// note without a list has no effects.
bool UserNote::HasEffect(EffectTypeId type, DateTime time) const {
    return EffectItems &&
           EffectItems.Any([&](const auto& item) { return item->TypeId == type && item->IsActive(time); });
}

// The two map versions keep their states in separate members, and the one not in use may hold an
// old value. Ask these methods instead of comparing a member directly.
bool UserNote::IsActiveOnMap() const {
    return IsMapV2() ? MapV2StateId == vantrel::MapV2StateId::Active : MapStateId == vantrel::MapStateId::Active;
}

bool UserNote::IsActiveMovingOnMap() const {
    return IsMapV2() ? MapV2StateId == vantrel::MapV2StateId::ActiveMoving
                     : MapStateId == vantrel::MapStateId::ActiveMoving;
}

// The first map version has two inactive states and the second has one, so at most one of these
// three methods is true.
bool UserNote::IsInactiveFree() const { return !IsMapV2() && MapStateId == vantrel::MapStateId::InactiveFree; }
bool UserNote::IsInactiveLocked() const { return !IsMapV2() && MapStateId == vantrel::MapStateId::InactiveLocked; }
bool UserNote::IsInactiveV2() const { return IsMapV2() && MapV2StateId == vantrel::MapV2StateId::Inactive; }

/// The client then doesn't have to request this data from the server.
void UserNote::Update(const UserGameData& gameData) {
    // Account, sector, common, alliance and world data have to be present; the parts tested
    // further down are optional.
    Revision = gameData.Revision;
    RegistrationTime = gameData.CommonData->RegistrationTime;
    Level = gameData.Account->Level;
    SectorName = gameData.Sector->Name;
    SectorAvatar = gameData.Sector->Avatar;
    CountryCode = gameData.Sector->CountryCode;
    MapPos = gameData.MapPos;
    MapStateId = gameData.MapStateId;
    AllianceId = gameData.AllianceData->AllianceId;
    AllianceRankId = gameData.AllianceData->RankId;
    MobilizersCount = gameData.AllianceData->MobilizersCount;
    LastSectorRobberyDate = gameData.WorldData->LastSectorRobberyDate;
    LastMissileStrikeDate = gameData.WorldData->LastMissileStrikeDate;
    // Absent data sets this to false, unlike the optional parts below, which then keep their old
    // value.
    FutureCityAvailable = gameData.FutureCityData && gameData.FutureCityData->FutureCityAvailable;
    // VIP data without an active state clears the level, so a lapsed level 5 isn't shown any more.
    // Without VIP data the last known level stays.
    if (const auto& vip = gameData.VipData)
        ActiveVipLevel = vip->ActiveState ? std::optional(vip->VipLevel) : std::nullopt;
    if (gameData.CharacterData) CharacterTypeId = gameData.CharacterData->TypeId;
    if (gameData.EffectData) UpdateEffects(gameData.EffectData->EffectItems);
    if (gameData.ExternalSlotsData) UpdateExternalSlots(*gameData.ExternalSlotsData);
    if (gameData.VipSupportData) HasVipPanelSectorName = gameData.VipSupportData->HasVipPanelSectorName;
}

// Replaces the whole list with the active effects, while the other overload merges into it. An
// empty list changes nothing here, so old entries can remain and have to be judged by their time.
void UserNote::UpdateEffects(const List<Ref<EffectItem>>& items) {
    if (!items.IsNullOrEmpty()) EffectItems = LightEffectItem::FromActive(items);
}

// Merges by type: a known effect is overwritten in place, a new one is added, and effects that
// aren't mentioned stay. If a type occurs twice in the items, one entry remains with the values of
// the later one.
void UserNote::UpdateEffects(const List<Ref<LightEffectItem>>& items) {
    if (items.IsNullOrEmpty()) return;
    if (!EffectItems) EffectItems = List<Ref<LightEffectItem>>::New();
    for (const auto& item : items) {
        const auto knownEffect =
            EffectItems.FirstOrDefault([&](const auto& each) { return each->TypeId == item->TypeId; });
        if (!knownEffect) {
            EffectItems.Add(item);
            continue;
        }
        knownEffect->OwnerUserId = item->OwnerUserId;
        knownEffect->Power = item->Power;
        knownEffect->Until = item->Until;
        knownEffect->Source = item->Source;
        knownEffect->SourceItemId = item->SourceItemId;
    }
}

/// Updates the public data of the player's outpost slots. Each slot is a place on the map, and can contain a building
/// that other players see.
void UserNote::UpdateExternalSlots(const ExternalSlotsData& data) {
    // Without building data it can't be told which slots are built on, so the earlier notes are
    // kept.
    if (!data.BuildingsData) return;
    // Starts afresh, so slots that are gone disappear. If there are no slots the list ends up
    // empty, not null.
    ExternalSlots = List<Ref<ExternalSlotNote>>::New();
    if (!data.Slots) return;
    const auto& buildings = data.BuildingsData->Buildings;
    for (const auto& slot : data.Slots) {
        auto note = New<ExternalSlotNote>();
        note->SlotId = slot->Id;
        note->MapPos = slot->Pos;
        note->KindId = slot->KindId;
        note->UserId = Id;
        const auto building =
            buildings ? buildings.FirstOrDefault([&](const auto& each) { return each->SlotId == slot->Id; }) : nullptr;
        // A slot without a building still gets a note, just with no building info.
        if (building)
            note->BuildingInfo = New<ExternalBuildingInfo>(building->TypeId, building->ConstructionInfo->Level,
                                                           building->IsBroken, building->IsDeploying);
        ExternalSlots.Add(note);
    }
}

// Changes only the broken flag, without the full slot data. An unknown slot or one without a
// building is ignored.
void UserNote::UpdateExternalSlot(int32_t slotId, bool broken) {
    if (!ExternalSlots) return;
    const auto slot = ExternalSlots.FirstOrDefault([&](const auto& each) { return each->SlotId == slotId; });
    if (slot && slot->BuildingInfo) slot->BuildingInfo->IsBroken = broken;
}

}
