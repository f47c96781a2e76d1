#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class UserNote;
class UserReadGuard;

/// Whose base it is, or a place where one may land.
VANTREL_ENUM(SectorOwnerType, int32_t, CurrentUser = 0, ForeignUser = 1, LandingZone = 2)
VANTREL_ENUM(SectorTeleportationState, int32_t, None = 0, InProgress = 1)
/// How bases look as long as their owners haven't chosen something else.
VANTREL_ENUM(SectorSkins, int32_t, DemoUser = 0, Level01_5 = 1, Level05_15 = 2, Level15_30 = 3, Level30_40 = 4,
             Level40 = 5, LandingZone = 100)

/// Whether the player may see the world map, and how bases look on it.
class GlobalMapSectorsHelper {
    using Note = Ref<const UserNote>;

public:
    /// Not before he has a place there.
    static bool IsMapAllowed();
    /// Tells him if not.
    static bool CheckIsMapAllowedWithPoup();

    static std::optional<SectorOwnerType> GetSectorOwnerType(const Note& note);
    static SectorTeleportationState GetSectorTeleportationStateId(const UserReadGuard& user, const Note& note);
    static int32_t GetSectorSkin(int32_t level);
    /// `BaseLookBinding` shows it.
    static int32_t GetSectorFullSkinId(const UserReadGuard& user, const Note& note);
    /// Those that have a place, one for each cell.
    static List<Note> OnePerCell(const List<Note>& notes);
};

}
