#pragma once

#include <optional>

#include "base/DateTime.h"
#include "screens/scene/map/GlobalMapItemContexts.h"

namespace vantrel {

class Unit;
class UnitNote;

/// What a march is there for, as its marker shows it.
VANTREL_ENUM(MapUnitType, int32_t, Robbery = 0, Intelligence = 1, Reinforcement = 2, Caravan = 3, Return = 4,
             Harvester = 5, MissileStrike = 6, GeneralMonster = 7)

/// Which vehicles show a march on the map. Those up to `Jets` show ordinary troops, whatever these consist of.
VANTREL_ENUM(MarchColumn, int32_t, Infantry = 0, ArmouredCars = 1, Tanks = 2, RocketArtillery = 3, MissileTrucks = 4,
             Helicopters = 5, Jets = 6, Scouts = 7, Caravan = 8, Harvesters = 9, Missile = 10, General = 11)

/// Something on its way over the map: the player's own, what comes to him, or what others let him see.
class GlobalMapUnitContext : public GlobalMapItemContext {
    VANTREL_OBJECT(GlobalMapUnitContext)
    MapPosProperty FromMapPos, ToMapPos;
    IntProperty UnitType;
    IntProperty Column;  // a `MarchColumn`
    /// Both ends of its way. It isn't shown before.
    BoolProperty IsLocated;
    /// Comes home.
    BoolProperty IsInversingDirection;
    BoolProperty IsMine, IsTargetYou;
    /// It comes to do the player harm.
    BoolProperty IsHostile;
    /// Those of others show their way only while they are looked at.
    BoolProperty IsShowLine;
    StringProperty OwnerName, ActionType, LeftTime;
    /// What is at the end of its way that isn't the player's.
    StringProperty OtherEnd;
    /// It shows another march from now on, or none.
    Notice<> Gone;

    void Set(const Ref<Unit>& unit);
    void Set(const Ref<const UnitNote>& note);
    /// The part of its way from the start, by the server's clock.
    float Progress() const;
    void OpenMenu() override;
    void SetSelected(bool selected);
    /// To where it goes.
    void OnShowTarget();
    /// To the end of its way that isn't the player's.
    void OnShowEnemy();
    int64_t OwnerUserId() const noexcept { return _ownerId; }
    /// Null for one that others let him see.
    const Ref<Unit>& KnownUnit() const noexcept { return _unit; }

protected:
    void OnDisabled() override { Gone.Raise(); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Show(const Unit& unit, const UserReadGuard& user);
    void Show(const UnitNote& note);
    void ShowWay(std::optional<MapPosStruct> from, std::optional<MapPosStruct> to);
    void ShowColumn(int64_t ownerId, int64_t unitId);
    void ShowEnds(int64_t ownerId, const String& name);
    void SetOut(std::optional<DateTime> departure, std::optional<DateTime> arrival, TimeSpan planned);
    float PartAt(DateTime time) const;

    Ref<Unit> _unit;
    Ref<const UnitNote> _note;
    int64_t _ownerId = 0;
    std::optional<DateTime> _departure, _arrival;
    /// Where it was then, and will be at its arrival, as parts of its way from the start.
    DateTime _since;
    float _start = 0, _end = 1;
    bool _isSelected = false;
};

}
