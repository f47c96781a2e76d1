#pragma once

#include <optional>

#include "base/DateTime.h"
#include "screens/scene/map/GlobalMapItemContexts.h"

namespace vantrel {

class Troops;
class Unit;
class UnitNote;

/// The purpose of a march, as shown by its marker.
VANTREL_ENUM(MapUnitType, int32_t, Robbery = 0, Intelligence = 1, Reinforcement = 2, Caravan = 3, Return = 4,
             Harvester = 5, MissileStrike = 6, GeneralMonster = 7)

/// The vehicles that represent a march on the map. The vehicles up to `Jets` represent ordinary troops. Those of other
/// players don't depend on the types of their troops.
VANTREL_ENUM(MarchColumn, int32_t, Infantry = 0, ArmouredCars = 1, Tanks = 2, RocketArtillery = 3, MissileTrucks = 4,
             Helicopters = 5, Jets = 6, Scouts = 7, Caravan = 8, Harvesters = 9, Missile = 10, General = 11)

/// A march on the map. The client has the complete data of the player's own marches and of marches to the player. For
/// marches between other players, it only has public data, for example the route.
class GlobalMapUnitContext : public GlobalMapItemContext {
    VANTREL_OBJECT(GlobalMapUnitContext)
    MapPosProperty FromMapPos, ToMapPos;
    IntProperty UnitType;
    IntProperty Column;  // contains a `MarchColumn`
    /// True if the start and the target are known. The march isn't shown before.
    BoolProperty IsLocated;
    /// True if the march returns home.
    BoolProperty IsInversingDirection;
    BoolProperty IsMine, IsTargetYou;
    /// True if the march will attack the player.
    BoolProperty IsHostile;
    /// True if the line of the march is shown. Marches of other players show it only while they are selected.
    BoolProperty IsShowLine;
    StringProperty OwnerName, ActionType, LeftTime;
    /// The text of the button that calls `OnShowEnemy`, for example "Go to origin" or "Go to attacker".
    StringProperty OtherEnd;
    /// Sent when this marker stops showing the march.
    Notice<> Gone;

    void Set(const Ref<Unit>& unit);
    void Set(const Ref<const UnitNote>& note);
    /// Returns the progress of the march, from 0 to 1. Uses the server's time.
    float Progress() const;
    void OpenMenu() override;
    void SetSelected(bool selected);
    /// Moves the camera to the target of the march.
    void OnShowTarget();
    /// Moves the camera to the place where the march has started. If another player has sent the march to this player,
    /// always moves the camera to the other player's base, even if the march is on its way home.
    void OnShowEnemy();
    int64_t OwnerUserId() const noexcept { return _ownerId; }
    /// Returns the march. Returns null if only the public data of the march is known, because it belongs to another
    /// player.
    const Ref<Unit>& KnownUnit() const noexcept { return _unit; }

protected:
    void OnDisabled() override { Gone.Raise(); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Show(const Unit& unit, const UserReadGuard& user);
    void Show(const UnitNote& note);
    void ShowRoute(std::optional<MapPosStruct> from, std::optional<MapPosStruct> to);
    void ShowVehicles(int64_t ownerId, int64_t unitId, const Ref<Troops>& ownTroops);
    void ShowOwnerAndTask(int64_t ownerId, const String& taskKey);
    void StartMoving(std::optional<DateTime> departure, std::optional<DateTime> arrival, TimeSpan fullRouteTime);
    float PositionAt(DateTime time) const;

    Ref<Unit> _unit;
    Ref<const UnitNote> _note;
    int64_t _ownerId = 0;
    std::optional<DateTime> _departure, _arrival;
    /// Positions on the route are from 0 (the owner's base) to 1 (the target). A march home goes from 1 to 0. The march
    /// was at the position `_startPosition` at the time `_startTime`. It will arrive at the position `_endPosition`.
    DateTime _startTime;
    float _startPosition = 0, _endPosition = 1;
    bool _isSelected = false;
};

}
