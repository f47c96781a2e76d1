#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ExternalSlotNote;
class LightEffectItem;
class MapPos;
class TournamentStatisticsItem;
enum class AllianceMemberRankId : int32_t;
enum class MapStateId : int32_t;
enum class MapV2StateId : int32_t;

/// What everybody may know of a player.
class UserNote : public Object {
    VANTREL_OBJECT(UserNote)
    int64_t Id = 0;  // 0: the demo player
    int32_t SegmentId = 0;  // of the game servers: requests about the player go there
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
    int32_t SectorSkinId = 0;  // -1: none
    std::optional<int32_t> ActiveVipLevel;  // while VIP is active
    std::optional<DateTime> LastSectorRobberyDate;
    std::optional<DateTime> LastMissileStrikeDate;
    List<Ref<LightEffectItem>> EffectItems;
    std::optional<bool> HasVipPanelSectorName;
    List<Ref<ExternalSlotNote>> ExternalSlots;
    Dictionary<int32_t, List<Ref<TournamentStatisticsItem>>> TournamentIdToUserScores;
    bool FutureCityAvailable = false;
    std::optional<int64_t> OccupantUserId;

    int64_t Key() const noexcept { return Id; }
};

}
