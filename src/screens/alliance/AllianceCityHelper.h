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

/// What screens say of alliances' cities.
class AllianceCityHelper {
public:
    /// The city of an alliance, as far as it is known. Null for none.
    static Ref<const LocationNote> Find(const Ref<const AllianceNote>& alliance);
    /// Fetches the player's own again, as others may have changed it.
    static void Reload();
    /// What isn't known of alliances, and their cities anew.
    static void FetchNotes(const List<int64_t>& allianceIds, const Action<>& whenFetched);
    /// Which picture shows the city: by its level, or that of its skin.
    static int32_t GetCityStateIndex(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Attacks can't bring it down now. False for what isn't a city.
    static bool IsBurnLevel(const Ref<const LocationNote>& city);
    /// What a level of a technology gives, in percent.
    static double GetBonusValue(const Ref<const AllianceCityTechnologyType>& type, int32_t activeLevel);
    /// Whether the player may improve the city.
    static bool GetIfCanUpgrade(const UserReadGuard& user);
    /// The alliance is about to be no more.
    static bool IsAllianceDissolve(const UserReadGuard& user, int64_t allianceId);
    /// The player may march on other cities, and neither his own nor that one is too new for it.
    static bool CanSendTo(const UserReadGuard& user, const LocationNote& city);

    /// The city of the player's alliance, or what he lacks for it.
    static void Open(AllianceCityTab tab);
    /// Asks first.
    static void CreateCity(const Ref<MapPos>& pos, bool showAlertOnOk);
    /// Why the player can't move the city now; null if he can.
    static String FindTeleportObstacle(const UserReadGuard& user);
    /// Runs `useTeleport` if the player may move the city and has an item for it. Otherwise he is told what he lacks,
    /// and may buy the item.
    static void UseCityTeleport(const Action<>& useTeleport);
};

}
