#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPowerParams.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of troops, and filters that select troops.

namespace vantrel {

class AllianceCooperativeAttack;
class CooperativeAttackSlot;
class Location;
class LocationNote;
class MapPos;
class SceneObjectType;
class TowerUnitSlot;
class Troops;
class TroopsPayload;
class Unit;
class UserCooperativeAttack;
enum class TroopsKindId : int32_t;

VANTREL_ENUM(TroopsOwnerType, int32_t, Own = 0, Foreign = 1)

/// The way in which the player can get the troops that a screen shows. `Default` and `Quest`: by training.
/// `BlackMarket`: by buying them on the black market. `NonBuyingSource`: the screen offers neither.
VANTREL_ENUM(UnitSource, int32_t, Default = 0, BlackMarket = 1, Quest = 2, NonBuyingSource = 3)

/// Opens the screen that shows all information about a troop type.
class UnitInfoState : public StateFor<FormType::UnitInfoForm> {
public:
    UnitSource Source = UnitSource::Default;
    TroopsOwnerType OwnerType = TroopsOwnerType::Own;
    Ref<const SceneObjectType> UnitType;
    // Conditions for calculating the power of the troops, for example which bonuses are added.
    TroopsPowerParams AttackParams = {};
    TroopsPowerParams DefenceParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    TroopsPowerParams ReconParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus};

    UnitInfoState() = default;
    UnitInfoState(Ref<const SceneObjectType> unitType, UnitSource source, TroopsOwnerType ownerType)
        : Source(source), OwnerType(ownerType), UnitType(std::move(unitType)) {}
};

/// Tabs of `FormType::UnitShopForm`.
VANTREL_ENUM(UnitShopTab, int32_t, Infantry = 0, Armoured = 1, Artillery = 2, Aerospace = 3, Queue = 4)

/// Filters troops by their place and their owner.
VANTREL_ENUM(TroopsFilterCategories, int32_t, AllFriendly = 0, ThisUserAll = 1, AllyUnitsAll = 2, AllyUnit = 3,
             ThisUserInBunker = 4, ThisUserInOtherSector = 5, Moving = 6, AllUnitsInTower = 7, AllyUnitInTower = 8,
             AlienTroops = 9, AllUnitsInAllianceCity = 10, AllyUnitInAllianceCity = 11, AllyUnitInExternalBuilding = 12,
             ThisUserMissilesInSector = 13, ThisUserInCooperativeAttack = 14, AllyInCooperativeAttack = 15,
             CooperativeAttackUnitMovingToTarget = 16, MovingToCooperativeAttackUnit = 17,
             MovingFromCooperativeAttackUnit = 18)

struct TroopsFilter {
    TroopsFilterCategories CategoryFilter{};
    TroopsKindId KindIdFilter{3};  // 3 means all kinds
};

/// Additional conditions for some categories of `TroopsFilterCategories`. For example, `AllyUnit` needs the ally's
/// `OwnerId`.
struct TroopsFilterSettings {
    using Id = std::optional<int64_t>;

    Id OwnerId = {};
    Id UnitId = {};
    /// The id of the player to whom the troops go, or the negative id of a location. If the player joins a joint
    /// attack, this is the player who has started the attack, because all troops first gather there.
    Id TargetId = {};
    std::optional<int32_t> TowerUnitSlotId = {};
    std::optional<int32_t> ExternalSlotId = {};
    MapObjectTypeId MapObjTypeId{};
    Ref<MapPos> TargetPosition = {};
    TroopsOrderId OrderId{};
    Id CooperativeAttackId = {};
    std::optional<int32_t> CooperativeAttackSlotIndex = {};
    bool IsCooperativeAttack = false;

    static TroopsFilterSettings Owner(int64_t ownerId) { return {.OwnerId = ownerId}; }
    static TroopsFilterSettings ThisUserOnSectorOrLocation(Id targetId, Id unitId, TroopsOrderId orderId);
    static TroopsFilterSettings OnRaidLocation(int64_t targetId, TroopsOrderId orderId);
    static TroopsFilterSettings ComplexSetting(Id ownerId, Id targetId, Id unitId, MapObjectTypeId type,
                                               TroopsOrderId orderId) {
        return {.OwnerId = ownerId, .UnitId = unitId, .TargetId = targetId, .MapObjTypeId = type, .OrderId = orderId};
    }
    static TroopsFilterSettings CooperativeAttack(Id ownerId, Id targetId, Id unitId, Id attackId,
                                                  TroopsOrderId orderId, std::optional<int32_t> slotIndex = {}) {
        return {.OwnerId = ownerId,
                .UnitId = unitId,
                .TargetId = targetId,
                .OrderId = orderId,
                .CooperativeAttackId = attackId,
                .CooperativeAttackSlotIndex = slotIndex,
                .IsCooperativeAttack = true};
    }
    static TroopsFilterSettings TowerSlot(Id ownerId, Id targetId, std::optional<int32_t> slotId, Id unitId,
                                          TroopsOrderId orderId) {
        return {
            .OwnerId = ownerId, .UnitId = unitId, .TargetId = targetId, .TowerUnitSlotId = slotId, .OrderId = orderId};
    }
    static TroopsFilterSettings ExternalBuildingSlot(Id ownerId, Id targetId, std::optional<int32_t> slotId,
                                                     const Ref<MapPos>& pos, TroopsOrderId orderId, Id unitId);
    /// Returns a filter for an ally's troops in the player's base or outpost, so that the player can send them home.
    static TroopsFilterSettings ReturnAlly(Id ownerId, std::optional<int32_t> externalSlotId, TroopsOrderId orderId);
};

/// Opens the screen that shows the troops in one location or march.
class TroopsInfoState : public StateFor<FormType::TroopsInfo> {
public:
    TroopsFilterSettings FilterSettings;
    TroopsFilter Filter;
    /// True if the player can choose whose troops are shown.
    bool TurnOnDropDownFilter = false;
    // The mine or tower where the troops are. `LocationRef` is only set if the player or the alliance holds it.
    // `DynamicLocationNote` contains its public data.
    UserRef<Location> LocationRef;
    Ref<const LocationNote> DynamicLocationNote;

    TroopsInfoState() = default;
    TroopsInfoState(TroopsFilterSettings settings, TroopsFilterCategories category)
        : FilterSettings(std::move(settings)), Filter{category} {}
};

/// Adapts the screen for sending troops to the target. `FirstState` is for troops that occupy a mine: the screen then
/// has other texts, and the player can't select scouts. `Usual` is for all other targets.
VANTREL_ENUM(TroopsSendingFormStates, int32_t, Usual = 0, FirstState = 1)

/// Information about the mine that is the target of a march.
class DynamicMineInfo : public Object {
public:
    UserRef<Location> LocationRef;
    Ref<const LocationNote> DynamicLocationNote;
    TroopsSendingFormStates FormState = TroopsSendingFormStates::Usual;
    /// 0 if the target isn't a mine.
    int64_t Id = 0;
    bool IsDynamicMine = false;

    DynamicMineInfo() = default;
    /// Describes the mine in `note`, or in `location` if `note` is null. If both are null, the target isn't a mine.
    DynamicMineInfo(const UserRef<Location>& location, const Ref<const LocationNote>& note, TroopsOrderId orderId);
};

/// Parameters for opening `FormType::TroopsSendingForm`, where the player selects troops and sends them to a target.
/// The screen stores the player's selection here.
class TroopsSendingState : public Object {
public:
    TroopsFilterSettings FilterSettings;
    /// Determines which troops the player can select.
    TroopsFilter Filter;
    Ref<TroopsPayload> SelectedSectorTroopsPayload;
    Ref<Troops> SelectedBunkerTroops;
    bool FromGlobalMap = false;
    bool FromUserContacts = false;
    /// If true, the list scrolls to its start at the next refresh.
    bool ResetCamera = false;
    Ref<DynamicMineInfo> MineInfo = New<DynamicMineInfo>();

    TroopsSendingState() = default;
    TroopsSendingState(TroopsFilterSettings settings, TroopsFilterCategories category)
        : FilterSettings(std::move(settings)), Filter{category} {}
};

/// Opens the screen where the player selects a general for a march or for a fight against a monster.
class SendGeneralSelectState : public StateFor<FormType::SendGeneralSelectForm> {
public:
    /// The monster to fight, or 0 if the general leads a march.
    int64_t MonsterId = 0;
    bool FromGlobalMap = false;
    Ref<TroopsSendingState> Sending;
    /// Marches of allies who help the player. If set, the player selects one of the generals in these marches, and
    /// sends this general home.
    List<Ref<Unit>> Units;
    Action<std::optional<int64_t>> SelectCallback;
    SendGeneralSelectState(Ref<TroopsSendingState> sending, List<Ref<Unit>> units,
                           Action<std::optional<int64_t>> select)
        : Sending(std::move(sending)), Units(std::move(units)), SelectCallback(std::move(select)) {}
    SendGeneralSelectState(int64_t monsterId, bool fromGlobalMap)
        : MonsterId(monsterId), FromGlobalMap(fromGlobalMap) {}
};

/// Opens the screen of a joint attack. Exactly one field is set: `AllianceAttack` for an attack from the alliance's
/// list, or `UserAttack` for one that the player has just created.
class JointAttackDetailsState : public StateFor<FormType::JointAttackDetailsForm> {
public:
    UserRef<AllianceCooperativeAttack> AllianceAttack;
    UserRef<UserCooperativeAttack> UserAttack;

    JointAttackDetailsState() = default;
    explicit JointAttackDetailsState(UserRef<AllianceCooperativeAttack> attack) : AllianceAttack(std::move(attack)) {}
    explicit JointAttackDetailsState(UserRef<UserCooperativeAttack> attack) : UserAttack(std::move(attack)) {}
};

/// A slot for troops in a joint attack. `PopupType::CooperativeAttackSlotOpenPopup` uses this for slots that aren't
/// unlocked yet.
class JointAttackSlotState : public StateFor<PopupType::CooperativeAttackSlotOpenPopup> {
public:
    Ref<CooperativeAttackSlot> Slot;
    int32_t Index = 0;
    int64_t AttackId = 0;
    int64_t AttackInitiatorId = 0;
    /// False if there are already enough slots for all members who can join.
    bool IsNeeded = false;
    /// True for the first locked slot if it is needed. The player can only buy the slots in order.
    bool Buyable = false;
    /// The attack bonus of this slot, in percent.
    double OffenceBonus = 0;
};

/// Parameters for a row in a list of troops. Most rows show the troops of one march. Other rows show a total (for
/// example of all troops in a tower), a slot for further troops, or a message. `ItemUsageType` selects the kind of row.
struct TroopInSectorItemParams {
    VANTREL_NESTED_ENUM(UsageType, int32_t,
        GeneralInfo = 0, UnitInfo = 1, EmptyUnitInfo = 2, WarningMessage = 3, FreeUnitSlotAvailable = 4,
        FreeUnitSlotUnavailable = 5, NotFreeUnitSlot = 6, PaidNotBoughtUnitSlot = 7, PaidNotBoughtUnitSlotLocked = 8)
    /// The troops whose total number and power the row shows. Set `Units` to add up whole marches. Otherwise set
    /// `Troops`, the number of troops by type.
    struct GeneralTroopsParameters {
        TroopsOwnerType Owner = TroopsOwnerType::Own;
        Dictionary<int32_t, int64_t> Troops = {};
        List<Ref<Unit>> Units = {};
    };

    int64_t TargetId = 0;
    bool IsFirstInList = false;
    bool IsUnclickable = false;
    std::optional<GeneralTroopsParameters> TroopsParameters = {};
    Ref<Unit> CurrentUnit = {};
    TroopsFilterCategories Filter{};
    UsageType ItemUsageType = UsageType::GeneralInfo;
    /// The slot of a tower, if the row shows one.
    Ref<TowerUnitSlot> UnitsSlot = {};
    /// Called if the row needs a location that the client doesn't know yet. Requests the location's data from the
    /// server.
    Action<> LoadLocations = {};
    std::optional<int64_t> CooperativeAttackId = {};
};

}
