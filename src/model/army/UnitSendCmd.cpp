#include "model/army/UnitSendCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapManager.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "services/game/EventCategory.h"

namespace vantrel {

static constinit Logger Log("UnitSendCmd");

VANTREL_TYPE(UnitSendInput, Object,
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "t"),
    FIELD(TargetExternalSlotId, "s"),
    FIELD(TargetTypeId, "u"),
    FIELD(CooperativeAttackId, "a"),
    FIELD(TradingPayload, "di"),
    FIELD(TroopsPayload, "ti"),
    FIELD(BunkerTroops, "bt"),
    FIELD(BlackMarketItemIds, "b"),
    FIELD(KnownTargetMapPos, "k"),
    FIELD(IsFromUserContacts, "uc"))

bool UnitSendInput::TargetIsLocation() const noexcept {
    return TargetTypeId == MapObjectTypeId::UserOrLocation && TargetUserId < 0;
}

UnitSendCmd::UnitSendCmd(const Ref<UnitSendInput>& input) : UserEditCmd("SendUnit", input) {
    EventCategory = vantrel::EventCategory::Units;
    if (UserNoteManager::IsDemoUser(input->OwnerUserId) || UserNoteManager::IsDemoUser(input->TargetUserId))
        Log.Error("UnitSendCmd: owner or target is demo user");
}

/// Returns true if the command sends home another player's troops that are stationed in this player's base. The
/// owner of these troops is neither this player nor the target of the command.
static bool SendsGuestHome(const UserReadGuard& user, const UnitSendInput& input) {
    return input.OwnerUserId != user.Id() && input.OwnerUserId != input.TargetUserId;
}

/// Returns the other player's unit that will be sent home, or null if there is none. The unit is in the player's base
/// or, if `TargetExternalSlotId` is set, in this outpost. Troops that take part in a joint attack aren't sent home.
static Ref<Unit> FindGuestUnit(const UserReadGuard& user, const UnitSendInput& input) {
    const auto units = user.Units().Get().Where(UnitIs::WithOwner(input.OwnerUserId) &&
                                                UnitIs::WithTarget(input.TargetUserId) && UnitIs::InTargetSector);
    return input.TargetExternalSlotId
               ? units.FirstOrDefault(UnitIs::InExternalSlot(input.TargetExternalSlotId))
               : units.FirstOrDefault(!UnitIs::InExternalSlot() && !UnitIs::InCooperativeAttack());
}

/// Returns true if caravans can carry this load. The load must be a single resource, and must fit into the largest
/// number of caravans that a player can own. If the server has turned on `MovingUnitCountLimit`, it must fit into one
/// caravan.
static bool IsLoadValid(const Resources& load) {
    const auto configuration = StaticData::Current();
    const int32_t caravans = Features()->Unit->MovingUnitCountLimit ? 1 : configuration->MaxCaravanQuantity();
    const double limit = configuration->MaxCaravanCapacity() * caravans;
    if (load.IsNegative() || load.Money < 0) return false;  // IsNegative() doesn't check the money
    const bool isSingleResource = load.Capacity() == load.GetAny();  // GetAny() returns the first amount above 0
    return load.Capacity() <= limit && isSingleResource;
}

static bool CanBeTraded(const DrawingPart& part) {
    const auto type = StaticData::GetObjectType(part.TypeId);
    return type && type->DrawingInfo && !type->DrawingInfo->IsBlockedForTrade.value_or(false);
}

/// Checks if the player can send this caravan. Caravans bring resources or parts of drawings, but only to other
/// players.
static void ValidateCaravan(const UnitSendInput& input) {
    const auto& payload = *input.TradingPayload;
    if (payload.Resources && !IsLoadValid(*payload.Resources))
        throw ClientLogicException("Invalid trading unit send requested.");
    if (input.TargetTypeId != MapObjectTypeId::UserOrLocation || input.TargetIsLocation())
        throw ClientLogicException("Could not send trading unit to location or raid location");
    if (payload.DrawingPart && !CanBeTraded(*payload.DrawingPart))
        throw ClientLogicException("Drawing is blocked for trading");
}

static bool HasWrongCounts(const Ref<Troops>& troops) {
    return troops && troops->CountByType && troops->CountByType.Any([](const auto& each) { return each.Value < 1; });
}

/// Checks if these troops can join another player's attack. The player can send troops there several times, but the
/// upkeep (`Consumption`) of all of them together is limited.
static void ValidateJoiningTroops(const UserReadGuard& user, const UnitSendInput& input) {
    const auto totalConsumption = user.Units().GetUserUnitsConsumption(input.TargetUserId, *input.CooperativeAttackId);
    for (const auto& troops : {input.TroopsPayload->Troops, input.BunkerTroops})
        if (troops) totalConsumption->Add(*user.Troops().GetPureTroopsConsumption(*troops));
    const auto limit = user.Units().GetTroopsLimitConsumption(input.TargetUserId, input.TargetTypeId);
    if (limit.IsExceededBy(-totalConsumption->Money)) throw ClientLogicException("Single pvp limit overflow");
}

/// Checks if the player can send these troops. Only players with the effect `PriotirisedRobberyResource` can choose
/// which resource is robbed first.
static void ValidateTroops(const UserReadGuard& user, const UnitSendInput& input) {
    const auto& payload = *input.TroopsPayload;
    if (HasWrongCounts(payload.Troops) || HasWrongCounts(input.BunkerTroops))
        throw ClientLogicException("Invalid troops payload.");
    if (!IsDefined(payload.Order)) throw ClientLogicException("Invalid troops order");
    // `BunkerTroops` are in the player's bunker. So they can't be sent there, and can't return home from elsewhere.
    if (input.BunkerTroops && (payload.Order == TroopsOrderId::Bunker || payload.Order == TroopsOrderId::Return))
        throw ClientLogicException("Can not send unit with order Bunker to bunker");
    const bool joinsAttack = input.CooperativeAttackId && payload.Order == TroopsOrderId::Reinforcement;
    if (joinsAttack) ValidateJoiningTroops(user, input);
    if (payload.PrioritizedRobberyResourceType &&
        user.Effect().GetPowerEffect(EffectTypeId::PriotirisedRobberyResource) < 1)
        throw ClientLogicException(ErrorCode::Troops_PrioritizedRobberyResourceEffectNotActive,
                                   "Prioritized resource cannot be set since effect isn't active.");
}

/// Returns true if there is nobody to send: no general, and no troops from the base or the bunker.
static bool IsEmpty(const TroopsPayload& payload, const Ref<Troops>& bunkerTroops, int64_t playerId) {
    if (payload.HasNonSupportGenerals() || payload.HasSupportGenerals(playerId)) return false;
    return !payload.HasOwnerTroops() && (!bunkerTroops || bunkerTroops->IsEmpty());
}

/// Checks if the player can send these troops, generals or goods. The command can also send home the troops of another
/// player that stay in this player's base.
void UnitSendCmd::Validate(const UserReadGuard& user, const Ref<UnitSendInput>& input) {
    const auto& troops = input->TroopsPayload;
    const bool hasTroops = troops != nullptr, hasGoods = input->TradingPayload != nullptr;
    if (hasTroops == hasGoods) throw ClientLogicException("Only troops or trading payloads should be set");
    if (troops && IsEmpty(*troops, input->BunkerTroops, user.Id())) throw ClientLogicException("Troops should be set");
    if (input->OwnerUserId != user.Id() && input->TargetUserId != user.Id())
        throw ClientLogicException("The user is not owner and not target user of the unit.");
    if (troops)
        ValidateTroops(user, *input);
    else
        ValidateCaravan(*input);
    if (SendsGuestHome(user, *input) && !FindGuestUnit(user, *input))
        throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "Unit not found");
}

/// Creates the unit before the server has answered, so that the player sees it at once. The troops are still in the
/// base, so the new unit contains no troops until the answer arrives. If the command sends another player's troops
/// home, they already have a unit. This unit is only marked as waiting for the server.
void UnitSendCmd::PreEdit(UserEditGuard& user, const Ref<UnitSendInput>& input) {
    _isGuest = SendsGuestHome(user, *input);
    if (_isGuest) {
        _unit = FindGuestUnit(user, *input);
    } else {
        _unit = user.Units().CreateUnit(input->OwnerUserId, input->TargetUserId, input->TargetTypeId,
                                        input->TargetExternalSlotId, input->CooperativeAttackId);
        _unit->TradingPayload = input->TradingPayload;
        if (input->TroopsPayload) {
            _unit->TroopsPayload = input->TroopsPayload->ShallowCopy();
            _unit->TroopsPayload->Troops = New<Troops>();
        }
        user.Units().Add(_unit);
    }
    AddUndo([this](UserEditGuard& user) { UndoPreEdit(user); });
    _unit->WaitArrival();  // for the server's answer
    user.Units().OnUnitStateChanged.Enqueue(_unit);
}

void UnitSendCmd::UndoPreEdit(UserEditGuard& user) const {
    if (!_isGuest) return user.Units().UndoAdd(_unit);
    _unit->StayInSector();
    user.Units().OnUnitStateChanged.Enqueue(_unit);
}

/// Sends home troops of another player that have protected this player's base. `guest` is their unit in the base.
/// `returningUnit` contains the troops that return. Troops that don't return stay in `guest`.
static void SendGuestHome(UserEditGuard& user, const Ref<Unit>& guest, const Ref<Unit>& returningUnit) {
    const bool hadGenerals = guest->TroopsPayload->HasNonSupportGenerals();
    guest->StayInSector();  // PreEdit() has marked it as waiting for the server's answer
    user.Units().OnUnitStateChanged.Enqueue(guest);
    user.Units().Leave(guest, *returningUnit->TroopsPayload);
    user.Units().Add(returningUnit);
    // The client stores the data of other players' generals for each unit. The generals may now be in the new unit, so
    // load their data for it.
    if (hadGenerals) user.Generals().TryUpdateGenerals();
}

/// Troops of other players in the player's base can support the player's attacks. Removes them from the base after they
/// have left it together with the player's unit.
static void RemoveSupportTroops(UserEditGuard& user, const TroopsPayload& payload) {
    if (!payload.SupportTroops) return;
    for (const auto& support : payload.SupportTroops) {
        const auto guest =
            user.Units().Get().FirstOrDefault(UnitIs::WithOwner(support->OwnerUserId) && UnitIs::InThisUserSector &&
                                              !UnitIs::InCooperativeAttack() && !UnitIs::InExternalSlot());
        if (guest) user.Units().RemoveTroops(guest, *support->Troops);
    }
}

/// Uses one of the player's robberies, and stores which resource the player has chosen to rob first. Does nothing if
/// the player's troops already occupy the target, because robberies there don't count.
static void StartRobbery(UserEditGuard& user, const Unit& unit, const TroopsPayload& sent) {
    const auto& units = user.Units().Get();
    if (units.Any(UnitIs::Occupant && UnitIs::WithTarget(unit.TargetUserId) && UnitIs::InTargetSector)) return;
    user.Units().DecRobberyCounter();
    user.Effect().HandleRobberyBonus();  // an effect can increase the loot of a limited number of robberies
    if (sent.PrioritizedRobberyResourceType)
        user.Units().SetPrioritizedResourceTypeId(*sent.PrioritizedRobberyResourceType);
}

static void RemoveFromBunker(UserEditGuard& user, const Ref<Troops>& troops) {
    const auto bunker = user.Units().FindInBunkerUnit();
    if (bunker && troops) user.Units().RemoveTroops(bunker, *troops);
}

/// Notifies the player that troops have moved between the base and the bunker. `hasLeftBase` is true if they have moved
/// into the bunker. If they have left the bunker, also removes them from it.
static void HandleBunkerOrder(UserEditGuard& user, const Unit& unit, bool hasLeftBase) {
    if (hasLeftBase) {
        user.Notifications().Enqueue(New<UnitArrivedToBunkerNotification>());
    } else if (unit.StateMovingBack) {
        RemoveFromBunker(user, unit.TroopsPayload->Troops);
        user.Notifications().Enqueue(New<UnitReturnedFromBunkerNotification>());
    }
}

/// Returns true if the unit's troops or goods come from the player's base. Returns false for troops that return to the
/// base from another place (`Return`) or from the bunker.
static bool HasLeftBase(const UnitSendInput& input, const Unit& unit) {
    if (unit.StateMovingForward || !input.TroopsPayload) return true;
    const auto order = input.TroopsPayload->Order;
    const bool leavesBunker = order == TroopsOrderId::Bunker && unit.StateMovingBack;
    return order != TroopsOrderId::Return && !leavesBunker;
}

/// Uses up one of the player's robberies or missile strikes if the troops were sent for this. Counts reinforcements in
/// the statistics. Notifies the player of troops that enter or leave the bunker.
static void UpdateByOrder(UserEditGuard& user, const Unit& unit, const TroopsPayload& sent, bool hasLeftBase) {
    const auto& troops = unit.TroopsPayload->Troops;
    switch (unit.TroopsPayload->Order) {
    case TroopsOrderId::Robbery:
        if (hasLeftBase && unit.TargetTypeId == MapObjectTypeId::UserOrLocation) StartRobbery(user, unit, sent);
        return;
    case TroopsOrderId::Reinforcement:
        if (hasLeftBase && unit.TargetIsUser() && troops) user.Stats().ReinforcementSent(*troops);
        return;
    case TroopsOrderId::MissileStrike: return user.Units().DecMissileStrikeCounter();
    case TroopsOrderId::Bunker: return HandleBunkerOrder(user, unit, hasLeftBase);
    default: return;
    }
}

/// If the troops return home from an outpost, removes them from this outpost.
static void RemoveFromExternalSlot(UserEditGuard& user, const UnitSendInput& input,
                                   const TroopsPayload& departingTroops) {
    const auto stationedUnit = user.Units().Get().FirstOrDefault(UnitIs::WithOwner(input.OwnerUserId) &&
                                                                 UnitIs::WithTarget(input.TargetUserId) &&
                                                                 UnitIs::InExternalSlot(input.TargetExternalSlotId));
    if (stationedUnit && stationedUnit->TroopsPayload) user.Units().Leave(stationedUnit, departingTroops);
}

/// Removes the unit's troops and goods from the place where they were: the base, the bunker or an outpost. Also updates
/// the statistics and notifies the player.
static void Depart(UserEditGuard& user, const UnitSendInput& input, Unit& unit) {
    const auto& payload = unit.TroopsPayload;
    const bool hasLeftBase = HasLeftBase(input, unit);
    if (hasLeftBase) {
        user.Units().Load(unit, input.BunkerTroops);
        if (payload) RemoveSupportTroops(user, *payload);
        // A unit that isn't on its way has already reached its target. Only the server knows what happened there, so
        // request the player's whole state.
        if (!unit.StateMovingForward) AppModel::ServerRequestResponse().SetFullRefresh();
    }
    if (unit.TradingPayload) {
        user.Stats().CaravanSent();
        user.Notifications().Enqueue(New<TradingUnitSentNotification>());
    }
    RemoveFromBunker(user, input.BunkerTroops);
    if (!payload) return;
    UpdateByOrder(user, unit, *input.TroopsPayload, hasLeftBase);
    if (unit.StateMovingBack && input.TargetExternalSlotId) RemoveFromExternalSlot(user, input, *payload);
}

/// Completes the departure after the server has created the unit. Copies the server's unit into the empty one from
/// PreEdit(), and removes the troops from the base. If the server hasn't created a unit, takes back what PreEdit() did.
void UnitSendCmd::Edit(UserEditGuard& user, const Ref<UnitSendInput>& input, const Ref<Unit>& unit) {
    if (!unit) return UndoPreEdit(user);
    try {
        if (unit->OwnerUserId == user.Id()) {
            _unit->Update(user, unit);
            Depart(user, *input, *unit);
            user.Units().Sent(*unit);
        } else {
            SendGuestHome(user, _unit, unit);
        }
    } catch (const ClientLogicException&) {
        // The unit contains more troops or goods than the player has according to the client. The server is right, so
        // load the player's complete state again.
        Log.Error("The unit has more with it than there was", ExceptionRef::Current());
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
    user.Locations().RemoveUnusedLocations();
    user.KnownUsers().UpdateOnUnitSent(*unit);
    user.Contacts().UpdateOnUnitSent(*unit);
    user.Effect().Sent(*unit);
}

/// Returns the id of the location to which the unit is sent. `TargetUserId` contains this id as a negative number.
static int64_t GetLocationId(const UnitSendInput& input) { return -input.TargetUserId; }

/// Loads the public data of the target, which is a player or a location.
static void LoadNotes(const UnitSendInput& input) {
    const auto none = List<int64_t>::New();
    const bool isLocation = input.TargetIsLocation();
    const auto userIds = isLocation ? none : List<int64_t>{input.TargetUserId};
    const auto locationIds = isLocation ? List<int64_t>{GetLocationId(input)} : none;
    const auto& allianceIds = none;
    New<GetNotesCmd>(userIds, allianceIds, locationIds)->DisableErrorPopup()->Execute();
}

/// Corrects the client's data of the map after the server has refused to send the unit. The error says what has changed
/// at the target since the client loaded the map.
void UnitSendCmd::HandleError(const Ref<FaultDto>& fault) {
    const auto& input = *Request()->Value;
    const int64_t locationId = GetLocationId(input);
    switch (fault->ErrorCode()) {
    case ErrorCode::DynamicResourceMine_MineIsClosed: AppModel::LocationNotes().FinalizeLocation(locationId); break;
    case ErrorCode::DynamicResourceMine_CouldNotAttackEmptyMine:
    case ErrorCode::DynamicResourceMine_CouldNotReconEmptyMine:
        // The map still shows an occupant who has left the mine in the meantime, so remove the occupant.
        AppModel::LocationNotes().RemoveDynamicMineOccupant(locationId, AppModel::ServerTime().UtcNow());
        break;
    case ErrorCode::DynamicResourceMine_MineIsOccupiedByAllianceMate:
        // The client doesn't know the new occupant, so this block of the map must be loaded again.
        if (const auto note = AppModel::LocationNotes()[locationId]; note && note->MapPos)
            AppModel::Map().RemoveAppropriateMapBlock(*note->MapPos, MapCacheTypeId::Map);
        break;
    case ErrorCode::Unit_TargetHasChangedPosition: LoadNotes(input); break;
    default: break;
    }
    AppModel::ReadUser().Locations().LocationsChanged.Enqueue();
    UserEditCmd::HandleError(fault);
}

}
