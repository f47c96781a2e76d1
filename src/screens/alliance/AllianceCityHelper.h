#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceCityTechnologyType;
class AllianceNote;
class LocationNote;
class MapPos;
class UserReadGuard;
enum class AllianceCityTab : int32_t;

/// Helper functions for screens that show the cities of alliances.
class AllianceCityHelper {
public:
    /// Returns the city of an alliance. Returns null if the alliance has no city or if the city isn't loaded yet.
    static Ref<const LocationNote> Find(const Ref<const AllianceNote>& alliance);
    /// Requests the city of the player's alliance from the server, because other members may have changed it.
    static void Reload();
    /// Requests the public data of the cities of these alliances, and then calls `whenFetched`. Ignores alliances
    /// without a city.
    static void FetchNotes(const List<int64_t>& allianceIds, const Action<>& whenFetched);
    /// Returns the index of the city's picture. It depends on the active skin or on the level of the city.
    static int32_t GetCityStateIndex(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Returns true if attacks can't reduce the city's level now, for example because the city has just lost a level
    /// and is still burning. Returns false if `city` isn't a city.
    static bool IsBurnLevel(const Ref<const LocationNote>& city);
    /// Returns the bonus that a technology of the city gives at this level, in percent.
    static double GetBonusValue(const Ref<const AllianceCityTechnologyType>& type, int32_t activeLevel);
    static bool GetIfCanUpgrade(const UserReadGuard& user);
    /// Returns true if the alliance will be dissolved soon.
    static bool IsAllianceDissolving(const UserReadGuard& user, int64_t allianceId);
    /// Returns true if the player may send troops to the city of another alliance. New cities are protected for some
    /// time. During this time, nobody can send troops to them, and their own alliance can't send troops to other
    /// cities.
    static bool CanSendTroopsTo(const UserReadGuard& user, const LocationNote& city);

    /// Opens the city of the player's alliance. If this isn't possible, shows the reason.
    static void Open(AllianceCityTab tab);
    /// Asks for a confirmation and then founds the alliance's city at this place. If `showAlertOnOk` is true, a message
    /// tells the player when the city is founded.
    static void CreateCity(const Ref<MapPos>& pos, bool showAlertOnOk);
    /// Returns the reason why the player can't move the city now, or null if the player can move it.
    static String FindTeleportObstacle(const UserReadGuard& user);
    /// Calls `useTeleport` if the player may move the city and has the required item. If only the item is missing,
    /// offers to buy it, and calls `useTeleport` after the purchase. Otherwise shows why the city can't move.
    static void UseCityTeleport(const Action<>& useTeleport);
};

}
