#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class UserNote;
class UserReadGuard;

/// The owner of a base on the map. `LandingZone` is a free place for a base.
VANTREL_ENUM(SectorOwnerType, int32_t, CurrentUser = 0, ForeignUser = 1, LandingZone = 2)
VANTREL_ENUM(SectorTeleportationState, int32_t, None = 0, InProgress = 1)
/// The default looks of bases. A player's base has the look for the player's level until the player chooses a skin. For
/// example, `Level05_15` is for the levels 5 to 14. `LandingZone` is the look of a free place for a base.
VANTREL_ENUM(SectorSkins, int32_t, DemoUser = 0, Level01_5 = 1, Level05_15 = 2, Level15_30 = 3, Level30_40 = 4,
             Level40 = 5, LandingZone = 100)

/// Functions that check the access to the world map and select the looks of bases.
class GlobalMapSectorsHelper {
    using Note = Ref<const UserNote>;

public:
    /// Returns true if the player may open the map. The player's base must have a place on the map.
    static bool IsMapAllowed();
    /// Like `IsMapAllowed`, but also informs the player if the map isn't available.
    static bool CheckIsMapAllowedWithPopup();

    static std::optional<SectorOwnerType> GetSectorOwnerType(const Note& note);
    static SectorTeleportationState GetSectorTeleportationStateId(const UserReadGuard& user, const Note& note);
    static int32_t GetSectorSkin(int32_t level);
    /// Returns the number of the base's look. `BaseLookBinding` displays it.
    static int32_t GetSectorFullSkinId(const UserReadGuard& user, const Note& note);
    /// Returns the notes of bases that are on the map. A note can be out of date, so two notes can contain the same
    /// cell. Then returns only the first one.
    static List<Note> OnePerCell(const List<Note>& notes);
};

}
