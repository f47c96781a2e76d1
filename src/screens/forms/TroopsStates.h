#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPowerParams.h"
#include "model/player/UserRef.h"

/// \file
/// What the screens of troops are opened with, and how they say which troops they mean.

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

/// Why a kind of troops is looked at: it can be trained, or bought on the black market, a quest asks for it, or just
/// so.
VANTREL_ENUM(UnitSource, int32_t, Default = 0, BlackMarket = 1, Quest = 2, NonBuyingSource = 3)

/// `FormType::UnitInfoForm`
class UnitInfoState : public Object {
public:
    UnitSource Source = UnitSource::Default;
    TroopsOwnerType OwnerType = TroopsOwnerType::Own;
    Ref<const SceneObjectType> UnitType;
    // What counts for its power where it is.
    TroopsPowerParams AttackParams = {};
    TroopsPowerParams DefenceParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    TroopsPowerParams ReconParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus};

    UnitInfoState() = default;
    UnitInfoState(Ref<const SceneObjectType> unitType, UnitSource source, TroopsOwnerType ownerType)
        : Source(source), OwnerType(ownerType), UnitType(std::move(unitType)) {}
};

/// Of `FormType::UnitShopForm`, which is opened on a tab.
VANTREL_ENUM(UnitShopTab, int32_t, Infantry = 0, Armoured = 1, Artillery = 2, Aerospace = 3, Queue = 4)

/// Where troops are, and whose.
VANTREL_ENUM(TroopsFilterCategories, int32_t, AllFriendly = 0, ThisUserAll = 1, AllyUnitsAll = 2, AllyUnit = 3,
             ThisUserInBunker = 4, ThisUserInOtherSector = 5, Moving = 6, AllUnitsInEmitter = 7, AllyUnitInEmitter = 8,
             AlienTroops = 9, AllUnitsInAllianceCity = 10, AllyUnitInAllianceCity = 11, AllyUnitInExternalBuilding = 12,
             ThisUserMissilesInSector = 13, ThisUserInCooperativeAttack = 14, AllyInCooperativeAttack = 15,
             CooperativeAttackUnitMovingToTarget = 16, MovingToCooperativeAttackUnit = 17,
             MovingFromCooperativeAttackUnit = 18)

struct TroopsFilter {
    TroopsFilterCategories CategoryFilter{};
    TroopsKindId KindIdfilter{3};  // all
};

/// What a category needs to know beside itself.
struct TroopsFilterSettings {
    using Id = std::optional<int64_t>;

    Id OwnerId = {};
    Id UnitId = {};
    /// As `Unit` has it; of troops that join an attack, its initiator.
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
    /// Those of others who stay with the player.
    static TroopsFilterSettings ReturnAlly(Id ownerId, std::optional<int32_t> externalSlotId, TroopsOrderId orderId);
};

/// `FormType::TroopsInfo`
class TroopsInfoState : public Object {
public:
    TroopsFilterSettings FilterSettings;
    TroopsFilter Filter;
    /// The player chooses whose troops he sees.
    bool TurnOnDropDownFilter = false;
    /// A mine or tower where they are.
    UserRef<Location> LocationRef;
    Ref<const LocationNote> DynamicLocationNote;

    TroopsInfoState() = default;
    TroopsInfoState(TroopsFilterSettings settings, TroopsFilterCategories category)
        : FilterSettings(std::move(settings)), Filter{category} {}
};

/// The way troops are sent; a mine is occupied by those who take it.
VANTREL_ENUM(TroopsSendingFormStates, int32_t, Usual = 0, FirstState = 1)

/// A mine that troops are sent to.
class DynamicMineInfo : public Object {
public:
    UserRef<Location> LocationRef;
    Ref<const LocationNote> DynamicLocationNote;
    TroopsSendingFormStates FormState = TroopsSendingFormStates::Usual;
    /// 0 for none.
    int64_t Id = 0;
    bool IsDynamicMine = false;

    DynamicMineInfo() = default;
    /// By the note, or by the location that the player holds.
    DynamicMineInfo(const UserRef<Location>& location, const Ref<const LocationNote>& note, TroopsOrderId orderId);
};

/// `FormType::TroopsSendingForm`. The screen keeps what the player has chosen here.
class TroopsSendingState : public Object {
public:
    TroopsFilterSettings FilterSettings;
    /// Which troops can be sent.
    TroopsFilter Filter;
    Ref<TroopsPayload> SelectedSectorTroopsPayload;
    Ref<Troops> SelectedBunkerTroops;
    bool FromGlobalMap = false;
    bool FromUserContacts = false;
    /// The next refresh shows the list from its start.
    bool ResetCamera = false;
    Ref<DynamicMineInfo> MineInfo = New<DynamicMineInfo>();

    TroopsSendingState() = default;
    TroopsSendingState(TroopsFilterSettings settings, TroopsFilterCategories category)
        : FilterSettings(std::move(settings)), Filter{category} {}
};

/// `FormType::SendGeneralSelectForm`: a general for a march, or against a monster.
class SendGeneralSelectState : public Object {
public:
    /// The monster, and then there is no march.
    int64_t MonsterId = 0;
    bool FromGlobalMap = false;
    Ref<TroopsSendingState> Sending;
    /// Marches whose generals come home; may be absent.
    List<Ref<Unit>> Units;
    Action<std::optional<int64_t>> SelectCallback;
    SendGeneralSelectState(Ref<TroopsSendingState> sending, List<Ref<Unit>> units,
                           Action<std::optional<int64_t>> select)
        : Sending(std::move(sending)), Units(std::move(units)), SelectCallback(std::move(select)) {}
    SendGeneralSelectState(int64_t monsterId, bool fromGlobalMap)
        : MonsterId(monsterId), FromGlobalMap(fromGlobalMap) {}
};

/// `FormType::JointAttackDetailsForm`: an attack of the player, or of another member of his alliance.
class JointAttackDetailsState : public Object {
public:
    UserRef<AllianceCooperativeAttack> AllianceAttack;
    UserRef<UserCooperativeAttack> UserAttack;

    JointAttackDetailsState() = default;
    explicit JointAttackDetailsState(UserRef<AllianceCooperativeAttack> attack) : AllianceAttack(std::move(attack)) {}
    explicit JointAttackDetailsState(UserRef<UserCooperativeAttack> attack) : UserAttack(std::move(attack)) {}
};

/// A place in a joint attack. `PopupType::CooperativeAttackSlotOpenPopup` is opened with a closed one.
class JointAttackSlotState : public Object {
public:
    Ref<CooperativeAttackSlot> Slot;
    int32_t Index = 0;
    int64_t AttackId = 0;
    int64_t AttackInitiatorId = 0;
    /// Of the closed ones, only the first can be bought.
    bool Buyable = false;
    /// In percent.
    double OffenceBonus = 0;
};

/// A row in lists of troops: all troops of a kind of place, those of one march, or a notice.
struct TroopInSectorItemParams {
    VANTREL_NESTED_ENUM(UsageType, int32_t,
        GeneralInfo = 0, UnitInfo = 1, EmptyUnitInfo = 2, WarningMessage = 3, FreeUnitSlotAvailable = 4,
        FreeUnitSlotUnavailable = 5, NotFreeUnitSlot = 6, PaidNotBoughtUnitSlot = 7, PaidNotBoughtUnitSlotLocked = 8)
    /// Either may be absent.
    struct GeneralTroopsParameters {
        TroopsOwnerType Owner = TroopsOwnerType::Own;
        Dictionary<int32_t, int64_t> Troops = {};
        List<Ref<Unit>> Units = {};
    };

    int64_t TargetId = 0;
    bool IsFirstInList = false;
    bool IsUnclickable = false;
    std::optional<GeneralTroopsParameters> TroopsParameters = {};
    Ref<Unit> CurrnentUnit = {};
    TroopsFilterCategories Filter{};
    UsageType ItemUsageType = UsageType::GeneralInfo;
    /// Of a tower.
    Ref<TowerUnitSlot> UnitsSlot = {};
    /// Asks for the notes of locations that aren't known.
    Action<> LoadLocations = {};
    std::optional<int64_t> CooperativeAttackId = {};
};

}
