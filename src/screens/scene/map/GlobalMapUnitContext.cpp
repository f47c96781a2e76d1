#include "screens/scene/map/GlobalMapUnitContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/math/Lerp.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/Unit.h"
#include "model/army/UnitNote.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/FollowNote.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapUnitContext, GlobalMapItemContext,
             FIELD(IsLocated), FIELD(UnitType), FIELD(Column), FIELD(IsMine),
             FIELD(IsHostile), FIELD(IsShowLine), FIELD(OwnerName), FIELD(ActionType),
             FIELD(LeftTime), FIELD(OtherEnd))

/// Returns the value of `pos`, or nothing if `pos` is null.
static std::optional<MapPosStruct> PlaceOf(const Ref<MapPos>& pos) {
    return pos ? std::optional(MapPosStruct(*pos)) : std::nullopt;
}
/// Returns the position of a player's base according to its public data, or nothing if it isn't known.
static std::optional<MapPosStruct> BaseOf(int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    return note ? PlaceOf(note->MapPos) : std::nullopt;
}

/// Returns the position of a player's base, or nothing if it isn't known. The position of the player's own base comes
/// from the player's state, which is newer than the public data.
static std::optional<MapPosStruct> BaseOf(const UserReadGuard& user, int64_t userId) {
    return userId == user.Id() ? PlaceOf(user.MapPos()) : BaseOf(userId);
}

/// Returns the marker for a march. It depends on the order of the troops:
/// - Troops that were called home have the marker `Return`. Troops on their way to one of the player's outposts also
///   have this marker, because there is no marker for outposts.
/// - Troops for a dynamic mine, which exists only for a limited time, have the marker `Harvester`. They keep it when
///   they are called home.
/// - Attacks, robberies and the occupation of other places have the marker `Robbery`.
static MapUnitType KindOf(const Unit& unit) {
    if (!unit.TroopsPayload) return MapUnitType::Caravan;
    const auto location = unit.TargetIsLocation() ? AppModel::LocationNotes()[unit.TargetLocationId()] : nullptr;
    const bool isHarvester = location && location->IsDynamicMine();
    switch (unit.TroopsPayload->Order) {
    case TroopsOrderId::Occupation: return isHarvester ? MapUnitType::Harvester : MapUnitType::Robbery;
    case TroopsOrderId::Intelligence: return MapUnitType::Intelligence;
    case TroopsOrderId::Reinforcement: return MapUnitType::Reinforcement;
    case TroopsOrderId::MissileStrike: return MapUnitType::MissileStrike;
    case TroopsOrderId::Return: return isHarvester ? MapUnitType::Harvester : MapUnitType::Return;
    case TroopsOrderId::ExternalSlot: return MapUnitType::Return;
    case TroopsOrderId::GeneralMonsterAttack: return MapUnitType::GeneralMonster;
    default: return MapUnitType::Robbery;
    }
}

/// Returns the key of the localized text for a marker, for example "Scouting".
static String NameOf(MapUnitType marker) {
    if (marker == MapUnitType::MissileStrike) return "forms-common-troopsOrderIdMissileStrike";
    return Format("controls-unit-orderType-{0}", vantrel::ToString(marker).ToLower());
}

/// Returns the key of the text that names the task of a march. Several tasks share a marker, but each has its own name.
/// For example, attacks and robberies look the same on the map.
static String NameOf(const Unit& unit) {
    const auto marker = KindOf(unit);
    const auto order = unit.TroopsPayload ? unit.TroopsPayload->Order : TroopsOrderId::All;  // caravans have no order
    if (order == TroopsOrderId::Attack) return "controls-unit-orderType-attack";
    // Harvesters also occupy their target, but their marker has a name of its own.
    if (order == TroopsOrderId::Occupation && marker != MapUnitType::Harvester)
        return "controls-unit-orderType-occupation";
    // Troops that go to an outpost defend it. They have the marker `Return`, but aren't on their way home.
    return NameOf(order == TroopsOrderId::ExternalSlot ? MapUnitType::Reinforcement : marker);
}

/// Returns the position of the march's target, or nothing if it isn't known yet. In spite of its name, `TargetUserId`
/// can also be the id of a raid location or a monster. If the target is a player, the march goes to the player's base,
/// or to an outpost if `TargetExternalSlotId` is set. Returns the position of the base if the outpost isn't known.
static std::optional<MapPosStruct> TargetOf(const Unit& unit, const UserReadGuard& user) {
    if (unit.TargetTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = user.Raids().Get(unit.TargetUserId);
        return raid ? PlaceOf(raid->MapPos) : std::nullopt;
    }
    if (unit.TargetTypeId == MapObjectTypeId::GeneralMonster) {
        const auto monster = user.Generals().Monsters().Get().Get(unit.TargetUserId);
        return monster ? PlaceOf(monster->Position) : std::nullopt;
    }
    if (unit.TargetIsLocation()) {
        const auto location = AppModel::LocationNotes()[unit.TargetLocationId()];
        return location ? PlaceOf(location->MapPos) : std::nullopt;
    }
    if (unit.TargetUserId == user.Id()) {
        const auto slot =
            unit.TargetExternalSlotId ? user.ExternalBuildings().GetSlotById(*unit.TargetExternalSlotId) : nullptr;
        return PlaceOf(slot ? slot->Pos : user.MapPos());
    }
    // The target is another player, so only the public data of the outpost is known.
    Ref<const ExternalSlotNote> slot;
    if (unit.TargetExternalSlotId)
        AppModel::UserNotes().TryGet(MapId(unit.TargetUserId, *unit.TargetExternalSlotId), slot);
    return slot ? PlaceOf(slot->MapPos) : BaseOf(unit.TargetUserId);
}

/// Shows a march that concerns the player, so the client has its complete data. The map reuses the marker of an old
/// march for a new one. Then resets the marker, so that it doesn't move from the old march to the new one.
void GlobalMapUnitContext::Set(const Ref<Unit>& unit) {
    const bool isOtherMarch = !_unit || !(_unit->GetMapId() == unit->GetMapId());
    if (isOtherMarch) {
        Gone.Raise();
        IsLocated.Set(false);
        _departure.reset();
    }
    _unit = unit;
    _note = nullptr;
    MarkAsDirtyAndResubscribe();
}

/// Shows a march between other players. Only its public data is known. If the marker showed another march before,
/// resets the marker first.
void GlobalMapUnitContext::Set(const Ref<const UnitNote>& note) {
    if (_note == note) return;
    const bool isOtherMarch = !_note || _note->UnitId != note->UnitId;
    if (isOtherMarch) {
        Gone.Raise();
        IsLocated.Set(false);
        IsShowLine.Set(false);  // marches of other players show their line only while they are selected
        _departure.reset();
    }
    _note = note;
    _unit = nullptr;
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to changes of the march, its owner and its target.
void GlobalMapUnitContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    if (_note) FollowNote(Subscriber, AppModel::UserNotes(), _note->OwnerUserId);
    if (!_unit) return;
    Subscriber.Enable(user.Units().OnUnitStateChanged,
                      [id = _unit->UnitId](const Ref<Unit>& unit) { return unit->UnitId == id; });
    // Follow the public data of the owner, whose base is the start of the march, and of the target. Their positions may
    // become known later or change.
    FollowNote(Subscriber, AppModel::UserNotes(), _unit->OwnerUserId);
    if (_unit->TargetIsLocation())
        FollowNote(Subscriber, AppModel::LocationNotes(), _unit->TargetLocationId());
    else if (_unit->TargetIsUser())
        FollowNote(Subscriber, AppModel::UserNotes(), _unit->TargetUserId);
}

/// Updates the marker of a march. Either its complete data (`_unit`) or only its public data (`_note`) is known.
void GlobalMapUnitContext::Refresh(const UserReadGuard& user) {
    if (_unit)
        Show(*_unit, user);
    else if (_note)
        Show(*_note);
    SetSelected(_isSelected);  // shows or hides the line, because the route may have become known
    RefreshOnNormalized(user);
}

void GlobalMapUnitContext::SetSelected(bool selected) {
    _isSelected = selected;
    IsShowLine.Set(IsLocated && (selected || _unit));
}

void GlobalMapUnitContext::ShowRoute(std::optional<MapPosStruct> from, std::optional<MapPosStruct> to) {
    if (!from || !to) return;  // keep the last known route, for example if the target doesn't exist any more
    IsLocated.Set(true);
    FromMapPos.Set(*from);
    ToMapPos.Set(*to);
}

/// Shows the route, the task and the owner of a march whose complete data is known.
void GlobalMapUnitContext::Show(const Unit& unit, const UserReadGuard& user) {
    ShowRoute(BaseOf(user, unit.OwnerUserId), TargetOf(unit, user));
    UnitType.Set(KindOf(unit));
    const bool isOwn = unit.OwnerUserId == user.Id();
    ShowVehicles(unit.OwnerUserId, unit.UnitId, isOwn && unit.TroopsPayload ? unit.TroopsPayload->Troops : nullptr);
    IsInversingDirection.Set(unit.StateMovingBack != nullptr);
    IsTargetYou.Set(unit.TargetIsUser() && unit.TargetUserId == AppModel::UserId());
    StartMoving(unit.DepartureTime(), unit.ArrivalTime(), unit.TravelTime().value_or(TimeSpan()));
    ShowOwnerAndTask(unit.OwnerUserId, NameOf(unit));
}

/// Shows the route, the task and the owner of a march whose public data is known. This data doesn't say whether the
/// march is on its way home. So a march counts as returning if its destination is the owner's base.
void GlobalMapUnitContext::Show(const UnitNote& note) {
    const auto from = PlaceOf(note.From), to = PlaceOf(note.To);
    IsInversingDirection.Set(to && to == BaseOf(note.OwnerUserId));
    // A route always starts at the owner's base. Marches that return follow it backwards.
    if (IsInversingDirection)
        ShowRoute(to, from);
    else
        ShowRoute(from, to);
    // The public data only distinguishes caravans, reinforcements and attacks.
    const auto getMarker = [&] {
        if (note.Kind == UnitKind::Caravan) return MapUnitType::Caravan;
        return note.Kind == UnitKind::Troops_Reinforcement ? MapUnitType::Reinforcement : MapUnitType::Robbery;
    };
    UnitType.Set(getMarker());
    ShowVehicles(note.OwnerUserId, note.UnitId, nullptr);
    IsTargetYou.Set(note.TargetUserId == AppModel::UserId());
    StartMoving(note.Departure, note.Arrival, TimeSpan());
    ShowOwnerAndTask(note.OwnerUserId, NameOf(MapUnitType{UnitType.Value()}));
}

/// Returns a number from 0 to `limit` - 1 that looks random. The same seed always results in the same number.
static int32_t GetPseudoRandom(int64_t seed, int32_t limit) {
    const auto mixed = static_cast<uint32_t>(seed) * 1103515245u + 12345u;
    return static_cast<int32_t>((mixed >> 16) % static_cast<uint32_t>(limit));
}

/// Returns the vehicles for the most numerous type of these troops.
static MarchColumn GetColumn(const Troops& troops) {
    using enum TroopsGroupId;
    const auto mostNumerous = troops.CountByType.FindMax([](const auto& entry) { return entry.Value; });
    switch (TroopsTypeIdExtensions::GetGroupId(mostNumerous.Key).value_or(Infantry)) {
    case Armoured:
    case Armoured2:
    case FutureArmoured: return MarchColumn::Tanks;
    case Artillery:
    case Artillery2:
    case FutureArtillery: return MarchColumn::RocketArtillery;
    case Aerospace:
    case Aerospace2:
    case FutureAerospace: return MarchColumn::Jets;
    default: return MarchColumn::Infantry;
    }
}

/// Selects the vehicles that represent the march on the map. Special tasks have their own vehicles. Otherwise,
/// `ownTroops` determine the vehicles. This is null for other players. For them, the ids of the march and its owner
/// determine the vehicles. So the choice looks random, but a march always has the same vehicles.
void GlobalMapUnitContext::ShowVehicles(int64_t ownerId, int64_t unitId, const Ref<Troops>& ownTroops) {
    static constexpr int32_t OrdinaryCount = static_cast<int32_t>(MarchColumn::Jets) + 1;  // `Jets` is the last of them
    const auto column = [&] {
        switch (MapUnitType{UnitType.Value()}) {
        case MapUnitType::Intelligence: return MarchColumn::Scouts;
        case MapUnitType::Caravan: return MarchColumn::Caravan;
        case MapUnitType::Harvester: return MarchColumn::Harvesters;
        case MapUnitType::MissileStrike: return MarchColumn::Missile;
        case MapUnitType::GeneralMonster: return MarchColumn::General;
        default:
            if (ownTroops && !ownTroops->IsEmpty()) return GetColumn(*ownTroops);
            return MarchColumn{(GetPseudoRandom(ownerId, OrdinaryCount) + GetPseudoRandom(unitId, OrdinaryCount)) %
                               OrdinaryCount};
        }
    };
    Column.Set(column());
}

/// Sets the times and the positions between which the marker moves along the route. Call this after each change of the
/// march. A marker that is already moving continues from its current position, so it doesn't jump. `fullRouteTime` is
/// the travel time from the base to the target, or 0 if it isn't known.
void GlobalMapUnitContext::StartMoving(std::optional<DateTime> departure, std::optional<DateTime> arrival,
                                       TimeSpan fullRouteTime) {
    // Positions on the route are from 0 (the owner's base) to 1 (the target).
    const float end = IsInversingDirection ? 0 : 1;
    const bool hasChanged = departure != _departure || arrival != _arrival || end != _endPosition;
    if (!hasChanged) return;
    const bool isAlreadyMoving = _departure && departure;
    if (isAlreadyMoving) {
        // If the departure is still the same, the march has just been sped up. It continues from its position now.
        // Otherwise the march has departed again, for example because the player has called it back. It continues from
        // its position at the new departure.
        const auto newStartTime = departure == _departure ? AppModel::ServerTime().UtcNow() : *departure;
        _startPosition = PositionAt(newStartTime);
        _startTime = newStartTime;
    } else if (departure && arrival) {
        _startPosition = IsInversingDirection ? 1 : 0;
        // If the way home takes less time than the whole route, the march has turned around before the target. For
        // example, with half of the time it starts in the middle of the route.
        const auto duration = *arrival - *departure;
        if (IsInversingDirection && fullRouteTime > duration)
            _startPosition = static_cast<float>(duration.TotalSeconds() / fullRouteTime.TotalSeconds());
        _startTime = *departure;
    }
    _departure = departure;
    _arrival = arrival;
    _endPosition = end;
}

/// Shows the owner and the task of the march, and whether it will attack the player. Also selects the text of the
/// button that calls `OnShowEnemy`. `taskKey` is the key of the localized text for the task.
void GlobalMapUnitContext::ShowOwnerAndTask(int64_t ownerId, const String& taskKey) {
    _ownerId = ownerId;
    Position.Set(FromMapPos.Value());  // only the start, because the view moves the marker along the route
    IsMine.Set(ownerId == AppModel::UserId());
    const MapUnitType marker{UnitType.Value()};
    const bool isFriendly = marker == MapUnitType::Caravan || marker == MapUnitType::Reinforcement;
    IsHostile.Set(!IsMine && IsTargetYou && !IsInversingDirection && !isFriendly);
    const auto owner = AppModel::UserNotes()[ownerId];
    OwnerName.Set(owner ? owner->SectorName : String(""));
    ActionType.SetLocalizedValue(IsInversingDirection ? NameOf(MapUnitType::Return) : taskKey);
    if (IsMine || !IsTargetYou)
        OtherEnd.SetLocalizedValue("controls-globalMapUnitInfo-showTarget");  // the English text is "Go to origin"
    else
        OtherEnd.SetLocalizedValue(isFriendly ? "controls-globalMapUnitInfo-showAttackerCaravan"
                                              : "controls-globalMapUnitInfo-showAttaker");
}

/// Returns the position on the route at this time, from 0 (the owner's base) to 1 (the target).
float GlobalMapUnitContext::PositionAt(DateTime time) const {
    if (!_departure || !_arrival || *_arrival <= _startTime) return _endPosition;
    const double gone = (time - _startTime).TotalSeconds() / (*_arrival - _startTime).TotalSeconds();
    return Lerp(_startPosition, _endPosition, std::clamp(static_cast<float>(gone), 0.0f, 1.0f));
}

float GlobalMapUnitContext::Progress() const {
    const auto now = AppModel::ServerTime().UtcNow();
    // Long marches move slowly, so ten steps per second are enough. All of them move at the same moments, so that the
    // map is redrawn less often.
    const bool isLong = _departure && _arrival && *_arrival - *_departure > TimeSpan::FromMinutes(1);
    return PositionAt(now - TimeSpan(isLong ? now.Ticks() % (TimeSpan::TicksPerSecond / 10) : 0));
}

/// Updates the time until the march arrives. Also removes marches of other players when they arrive.
void GlobalMapUnitContext::RefreshOnNormalized(const UserReadGuard&) {
    const auto remainingTime = _arrival ? *_arrival - AppModel::ServerTime().UtcNow() : TimeSpan();
    LeftTime.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Full));
    // The server doesn't report when the marches of other players arrive, so hide them when their time is over.
    if (!_note || !IsLocated || remainingTime > TimeSpan()) return;
    IsLocated.Set(false);
    IsShowLine.Set(false);
    Gone.Raise();
}

static MainSceneManager& Scene() { return *Service<MainSceneManager>(); }

void GlobalMapUnitContext::OpenMenu() {
    const auto& map = Scene().Context()->GlobalMap;
    map->MapPosInput->OnHide();  // the keypad would cover the information about the march
    map->UnitInfo->Show(Ref(this));
}

void GlobalMapUnitContext::OnShowTarget() { Scene().OpenMap(IsInversingDirection ? FromMapPos : ToMapPos); }

void GlobalMapUnitContext::OnShowEnemy() {
    // `FromMapPos` is always the owner's base. A march that returns has started at its target, `ToMapPos`.
    const bool isFromOtherPlayer = IsTargetYou && !IsMine;
    Scene().OpenMap(IsInversingDirection && !isFromOtherPlayer ? ToMapPos : FromMapPos);
}

}
