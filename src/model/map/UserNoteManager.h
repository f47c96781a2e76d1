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

/// The players of whom the client knows something, the own one among them.
class UserNoteManager : public Implements<NoteManager<int64_t, UserNote>, IMapObjectRepository<UserNote>,
                                          IMapObjectRepository<ExternalSlotNote>> {
public:
    using NoteManager::Update;

    Note GetBySocialId(const String& socialId) const;
    Note GetByMapPos(const MapPos& pos) const;
    bool TryGet(const MapId& id, Ref<const UserNote>& note) const override;
    bool TryGet(const MapId& id, Ref<const ExternalSlotNote>& slot) const override;

    /// Whom the map shows there.
    List<Note> GetByMapRect(const MapRect& rect) const;
    /// Adds the cells in `rect` that bases and external slots take. A cell may come twice.
    void ValidateOnUsers(const MapRectStruct& rect, List<MapPosStruct>& result) const;
    /// Whether neither a base nor an external slot is there.
    bool ValidatePosition(MapPosStruct pos) const;

    // False for an absent note.
    static bool IsUserUnderNoviceProtection(const Note& note);
    /// He has come back after a long time.
    static bool IsUserUnderOldPlayerProtection(const Note& note);
    static bool IsUserUnderNewPlayerProtection(const Note& note);

    static UserNoteStatus GetUserNoteStatus(const Note& note);
    static UserNoteStatus GetUserNoteStatus(const UserReadGuard& user, const Note& note);

    // Each does nothing for a player without a note.
    void Update(int64_t id, const List<Ref<EffectItem>>& effects);
    void Update(int64_t id, const List<Ref<LightEffectItem>>& effects);
    void Update(int64_t id, int32_t characterTypeId, const String& sectorAvatar);
    void Update(int64_t id, const String& sectorName, const String& sectorAvatar, const String& countryCode);
    /// The player's own, after a refresh of his state.
    void Update(const UserReadGuard& user, const UserGameData& gameData);
    void UpdateLevel(int64_t id, int32_t level);
    void UpdateRobberyDate(int64_t id, DateTime date);
    void UpdateMissileStrikeDate(int64_t id, DateTime date);
    void UpdateMapPos(int64_t id, const Ref<vantrel::MapPos>& pos);
    void UpdateExternalSlots(int64_t id, const ExternalSlotsData& data);
    void UpdateExternalSlotBuildingBroken(int64_t id, int32_t slotId, bool broken);
    /// The player went to a new place; whoever stood there is now where the player was.
    void SwapMapPos(int64_t id, const Ref<vantrel::MapPos>& oldPos, const Ref<vantrel::MapPos>& newPos);

    static bool IsDemoUser(int64_t id) noexcept { return id == 0; }

protected:
    void Complete(UserNote& note) const override;
    using NoteManager::PostUpdate;
    void PostUpdate(const List<Ref<UserNote>>& notes) override;
};

}
