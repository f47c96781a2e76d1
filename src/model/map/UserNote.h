#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/map/MapId.h"

namespace vantrel {

class EffectItem;
class ExternalSlotNote;
class ExternalSlotsData;
class LightEffectItem;
class MapPos;
class TournamentStatisticsItem;
class User;
class UserGameData;
enum class AllianceMemberRankId : int32_t;
enum class EffectTypeId : int32_t;
enum class MapStateId : int32_t;
enum class MapV2StateId : int32_t;

/// The relation of another player to the signed-in player. `UserNoteManager::GetUserNoteStatus` explains the values. It
/// never returns `Foe`.
VANTREL_ENUM(UserNoteStatus, int32_t, ThisUser = 0, DemoUser = 1, Ally = 2, Helper = 3, Enemy = 4, Foe = 5, Friend = 6,
             NewUser = 7, UnknownUser = 8)

/// The public data of a player.
class UserNote : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(UserNote)
    int64_t Id = 0;  // 0 for the demo player
    int32_t SegmentId = 0;  // the segment of the game server that handles requests about this player
    int64_t Revision = 0;
    String SocialId;
    String PhotoUrl;
    String FullName;
    DateTime RegistrationTime;
    std::optional<DateTime> LastReturnDate;
    int32_t Level = 0;
    String SectorName;
    String SectorAvatar;
    String CountryCode;
    Ref<vantrel::MapPos> MapPos;
    vantrel::MapStateId MapStateId{};
    vantrel::MapV2StateId MapV2StateId{};
    std::optional<int32_t> CharacterTypeId;
    std::optional<int64_t> AllianceId;
    std::optional<AllianceMemberRankId> AllianceRankId;
    int32_t MobilizersCount = 0;
    int32_t SectorSkinId = 0;  // -1 if the base has no skin
    std::optional<int32_t> ActiveVipLevel;  // null if VIP isn't active
    std::optional<DateTime> LastSectorRobberyDate;
    std::optional<DateTime> LastMissileStrikeDate;
    List<Ref<LightEffectItem>> EffectItems;
    std::optional<bool> HasVipPanelSectorName;
    List<Ref<ExternalSlotNote>> ExternalSlots;
    Dictionary<int32_t, List<Ref<TournamentStatisticsItem>>> TournamentIdToUserScores;
    bool FutureCityAvailable = false;
    std::optional<int64_t> OccupantUserId;

    UserNote() = default;
    /// Creates the public data of the signed-in player.
    UserNote(const User& user, int32_t segmentId);

    int64_t Key() const noexcept { return Id; }
    MapId GetMapId() const override { return MapId(Id); }
    bool HasEffect(EffectTypeId type, DateTime time) const;

    // The state of the player's base. The server decides which of two versions of the world map is used, and each
    // version has its own member for the state. The functions up to IsInactiveV2() read the right one. An "active" base
    // has a fixed place. An "active moving" base is on its way to another place.
    bool IsActiveOnMap() const;
    bool IsActiveMovingOnMap() const;
    bool IsActiveOrMovingOnMap() const { return IsActiveOnMap() || IsActiveMovingOnMap(); }
    bool IsInactiveFree() const;
    bool IsInactiveLocked() const;
    bool IsInactiveFreeOrLocked() const { return IsInactiveFree() || IsInactiveLocked(); }
    bool IsInactiveV2() const;

    // The following functions change this object. Use them only inside `UserNoteManager::Update`, which edits a copy of
    // the cached object.
    /// Copies data from the state of the signed-in player. Other fields stay unchanged.
    void Update(const UserGameData& gameData);
    /// Replaces all effects of this player by the active effects in the list.
    void UpdateEffects(const List<Ref<EffectItem>>& items);
    /// Adds the given effects, or updates existing ones of an equal type. Other effects stay unchanged.
    void UpdateEffects(const List<Ref<LightEffectItem>>& items);
    void UpdateExternalSlots(const ExternalSlotsData& data);
    void UpdateExternalSlot(int32_t slotId, bool broken);
};

}
