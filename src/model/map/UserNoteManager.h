#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/String.h"
#include "model/map/UserNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

class ExternalSlotsData;
class MapPos;
class MapRect;
class UserReadGuard;
struct MapPosStruct;
struct MapRectStruct;

/// The cache of the public data of players. It includes the signed-in player.
class UserNoteManager : public Implements<NoteManager<int64_t, UserNote>, IMapObjectRepository<UserNote>,
                                          IMapObjectRepository<ExternalSlotNote>> {
public:
    using NoteManager::Update;

    Note GetBySocialId(const String& socialId) const;
    Note GetByMapPos(const MapPos& pos) const;
    bool TryGet(const MapId& id, Ref<const UserNote>& note) const override;
    bool TryGet(const MapId& id, Ref<const ExternalSlotNote>& slot) const override;

    /// Returns the players whose bases the map shows in this rectangle.
    List<Note> GetByMapRect(const MapRect& rect) const;
    /// Adds the cells in `rect` that are occupied by bases and outposts to `result`. The result can contain duplicates.
    void ValidateOnUsers(const MapRectStruct& rect, List<MapPosStruct>& result) const;
    /// Returns true if there is neither a base nor an outpost on this cell.
    bool ValidatePosition(MapPosStruct pos) const;

    // The following functions say if a player is protected from attacks. They return false if the player's data is
    // null.

    /// Returns true if the player is protected as a beginner. A shield replaces the protection, so the result is false
    /// while the player has a shield.
    static bool IsUserUnderNoviceProtection(const Note& note);
    /// Returns true if the player is protected after a long break from the game.
    static bool IsUserUnderOldPlayerProtection(const Note& note);
    /// Like IsUserUnderNoviceProtection(), but uses the limits `SkilledUserLevel` and `SkilledUserDays`. A shield
    /// doesn't change the result.
    static bool IsUserUnderNewPlayerProtection(const Note& note);

    static UserNoteStatus GetUserNoteStatus(const Note& note);
    static UserNoteStatus GetUserNoteStatus(const UserReadGuard& user, const Note& note);

    // The following functions change the cached public data of a player. They do nothing if it isn't cached.
    void Update(int64_t id, const List<Ref<EffectItem>>& effects);
    void Update(int64_t id, const List<Ref<LightEffectItem>>& effects);
    void Update(int64_t id, int32_t characterTypeId, const String& sectorAvatar);
    void Update(int64_t id, const String& sectorName, const String& sectorAvatar, const String& countryCode);
    /// Updates the cached public data of the signed-in player. Call this after each refresh of the player's state.
    void Update(const UserReadGuard& user, const UserGameData& gameData);
    void UpdateLevel(int64_t id, int32_t level);
    void UpdateRobberyDate(int64_t id, DateTime date);
    void UpdateMissileStrikeDate(int64_t id, DateTime date);
    void UpdateMapPos(int64_t id, const Ref<vantrel::MapPos>& pos);
    void UpdateExternalSlots(int64_t id, const ExternalSlotsData& data);
    void UpdateExternalSlotBuildingBroken(int64_t id, int32_t slotId, bool broken);
    /// Moves a player's base to a new position. If another player's base is there, the two bases change places.
    void SwapMapPos(int64_t id, const Ref<vantrel::MapPos>& oldPos, const Ref<vantrel::MapPos>& newPos);

    static bool IsDemoUser(int64_t id) noexcept { return id == 0; }

protected:
    void Complete(UserNote& note) const override;
    using NoteManager::PostUpdate;
    void PostUpdate(const List<Ref<UserNote>>& notes) override;
};

}
