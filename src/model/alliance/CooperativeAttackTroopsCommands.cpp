#include "model/alliance/CooperativeAttackTroopsCommands.h"

#include "base/Number.h"
#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackTarget.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsPowerParams.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNote.h"
#include "model/map/MapPos.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ScheduleCooperativeAttackInput, Object,
    FIELD(TargetSectorId, "ts"),
    FIELD(ScheduledMinutes, "st"),
    FIELD(ItemId, "i"),
    FIELD(Troops, "t"),
    FIELD(BunkerTroops, "bt"),
    FIELD(Generals, "g"),
    FIELD(Comment, "c"))

VANTREL_TYPE(ScheduleCooperativeAttackOutput, Object,
    FIELD(CreatedAttackId, "i"),
    FIELD(ScheduledUnit, "u"))

VANTREL_TYPE(JoinCooperativeAttackInput, Object,
    FIELD(InitiatorUserId, "i"),
    FIELD(CooperativeAttackId, "a"),
    FIELD(OpenSlotId, "s"),
    FIELD(Troops, "t"),
    FIELD(BunkerTroops, "bt"),
    FIELD(Generals, "g"))

VANTREL_TYPE(JoinCooperativeAttackOutput, Object,
    FIELD(JoinedUnit, "u"),
    FIELD(OpenSlotPrice, "r"),
    FIELD(OpenSlotItem, "b"))

VANTREL_TYPE(ExcludeUserFromAttackInput, Object,
    FIELD(InitiatorUserId, "i"),
    FIELD(CooperativeAttackId, "a"),
    FIELD(SupporterId, "p"))

using Rules = CooperativeAttackRules;

/// Checks if the player is allowed to start a joint attack. New members can't do this during their trial period. The
/// player's rank also needs a permission for it.
static void CheckInitiator(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance() || !alliance.UserRankId())
        throw ClientLogicException(ErrorCode::CooperativeAttack_UserNotInAlliance, "User is not in alliance");
    if (alliance.UserIsTrial())
        throw ClientLogicException(ErrorCode::Alliance_CannotInitiateAttackInTrialPeriod, "User is in trial period");
    if (!alliance.Permissions().HasPermission(AlliancePermissionType::CooperativeAttackInitiation))
        throw ClientLogicException(ErrorCode::CooperativeAttack_NoPermissionsForOperation,
                                   "User has no permitions to inititate cooperative attack");
}

/// Checks if the player's alliance can attack this city of another alliance. The player's alliance must have a city
/// too. New cities are protected for some hours. An alliance can't attack others while its own city is protected.
static void CheckCity(const UserReadGuard& user, const LocationNote& target) {
    const auto& alliance = user.Alliance();
    if (alliance.DeletionInProgress()) throw ClientLogicException(ErrorCode::Alliance_Deleted, "Alliance is deleted");
    const auto& city = alliance.City();
    if (!city.HasAllianceCity())
        throw ClientLogicException(ErrorCode::AllianceCity_AllianceHasNoCity, "User alliance has no city");
    if (city.Id() == target.Id)
        throw ClientLogicException(ErrorCode::Location_InvalidOrder, "No attacks are allowed for own alliance city");
    const double protectionHours = StaticData::Current()->AllianceCityData->AllianceCityProtectionPeriodHours;
    const auto isNew = [&](DateTime created) {
        return (user.Normalization().Time() - created).TotalHours() < protectionHours;
    };
    if (isNew(target.CityInfo->TimeCreated))
        throw ClientLogicException(ErrorCode::AllianceCity_CityIsUnderProtection,
                                   "This Alliance city is under protection");
    if (isNew(*city.TimeCreated()))
        throw ClientLogicException(ErrorCode::AllianceCity_UnitsSendingIsNotAllowedForNewCity,
                                   "Your alliance city is under protection");
}

/// Checks if joint attacks on this target are allowed. `targetId` is the id of a player, or the negative id of a
/// location.
static void CheckTarget(const UserReadGuard& user, int64_t targetId) {
    const CooperativeAttackTarget target(targetId);
    const auto& settings = Features()->Unit->CooperativeAttack;
    const bool isPlayer = targetId > 0;
    if (isPlayer && settings && settings->DisableSectorAttacks)
        throw ClientLogicException(ErrorCode::CooperativeAttack_SectorAttacksAreDisabled,
                                   "Sector attacks are disabled");
    if (const auto& location = target.Location) {
        if (location->IsMine())
            throw ClientLogicException(ErrorCode::CooperativeAttack_MinesAttackIsForbidden,
                                       "Mines attacks are forbidden");
        if (location->IsCity()) CheckCity(user, *location);
        if (location->IsTower() && location->OccupantAllianceId == user.Alliance().UserAllianceId())
            throw ClientLogicException(ErrorCode::CooperativeAttack_CannotAttackOwnTower,
                                       "Cannot attack own alliance tower");
    }
    // The position is needed to compute the travel time.
    if (!target.MapPos) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Target is not found");
}

ScheduleCooperativeAttackCmd::ScheduleCooperativeAttackCmd(const Ref<ScheduleCooperativeAttackInput>& input)
    : UserEditCmd("ScheduleCooperativeAttack", input) {}

/// Checks if the player can plan this joint attack. The player must send the first troops. Other members can join until
/// the attack departs.
void ScheduleCooperativeAttackCmd::Validate(const UserReadGuard& user,
                                            const Ref<ScheduleCooperativeAttackInput>& input) {
    const auto configuration = StaticData::Current()->CooperativeAttackData;
    const auto& attacks = user.Alliance().CooperativeAttack();
    if (!configuration->AttackSchedulingIntervals.Contains(input->ScheduledMinutes))
        throw ClientLogicException(ErrorCode::CooperativeAttack_InvalidSchedulingInterval, "Invalid time interval");
    CheckInitiator(user);
    CheckTarget(user, input->TargetSectorId);
    if (attacks.GetAvailableAttacksCount() < 1)
        throw ClientLogicException(ErrorCode::Troops_UnitSizeLimitReached, "No cooperative attacks avaliable");
    const auto ownTroops = input->Share();
    if (ownTroops.IsEmpty())
        throw ClientLogicException(ErrorCode::CooperativeAttack_CannotCreateAttackWithEmptyTroops,
                                   "Troops must be non empty");
    // The upkeep of the troops limits the size of an attack. There is one limit for all members together, and another
    // one for each member, which CheckOwnConsumption() checks.
    const double consumption = ownTroops.GetConsumption(user);  // a negative number
    if (attacks.GetLimits().AttackConsumption.IsExceededBy(RoundHalfToEven(-consumption)))
        throw ClientLogicException(ErrorCode::Troops_UnitSizeLimitReached, "Troops unit size limit reached");
    if (!input->Comment.IsNull() && Utf16::Length(input->Comment) > configuration->MaxAttackCommentLength)
        throw ClientLogicException(ErrorCode::CooperativeAttack_CommentIsTooLong, "Comment is too long");
    if (input->ItemId) {
        const auto item = Rules::GetItem(*input->ItemId);
        if (!item || !item->CoopAttackOffenceBonusData)
            throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Wrong item");
        Rules::CheckItem(user, *input->ItemId);
    }
    Rules::CheckOwnConsumption(user, consumption);
    Rules::CheckGenerals(user, input->Generals);
}

/// Sets the bonus that makes a new joint attack stronger. The player can choose an item (`item`) for this attack alone.
/// Otherwise, the player may have activated an item that strengthens all of the player's joint attacks for some time.
/// Only such a bonus can expire, so `BuffExpirationTime` stays null for the chosen item.
static void SetBonus(const UserReadGuard& user, UserCooperativeAttack& attack, std::optional<BlackMarketItemId> item) {
    constexpr auto OffenceBonus = EffectTypeId::CooperativeAttackOffenceBonus;
    attack.BuffUsed = item;
    const auto effect = item ? nullptr : user.Effect().GetActiveEffectForCurrentUser(OffenceBonus);
    if (!effect) return;
    attack.BuffUsed = effect->ActiveState->BlackMarketItemTypeId;
    attack.BuffExpirationTime = effect->ActiveState->Until;
}

/// Creates the slots of a new joint attack. Each slot has room for the troops of one member. The player's own troops
/// fill the first slot. Some further slots are open, and members must pay to open the others.
static List<Ref<CooperativeAttackSlot>> MakeSlots(const UserReadGuard& user, const Ref<SlotTroopsInfo>& ownTroops) {
    const auto configuration = StaticData::Current()->CooperativeAttackData;
    const int32_t openSlotCount =
        configuration->MinOpenedSlotsByDefault + user.Alliance().CooperativeAttack().GetLimits().AdditionalSlots;
    auto slots = List<Ref<CooperativeAttackSlot>>::New();
    for (int32_t i = 0; i < configuration->MaxOpenedSlots; ++i) {
        const auto slot = New<CooperativeAttackSlot>();
        if (i < openSlotCount) slot->OpenerId = user.Id();
        slots.Add(slot);
    }
    slots[0]->UserId = user.Id();
    slots[0]->TroopsInfo = ownTroops;
    return slots;
}

/// Calculates the power and the upkeep of the troops that the player sends to a joint attack. Generals make the troops
/// stronger, and the first general decides the element of the troops. All members can see these values on the screen of
/// the attack.
static Ref<SlotTroopsInfo> GetTroopsInfo(const UserReadGuard& user, const CooperativeAttackShare& share) {
    const auto info = New<SlotTroopsInfo>();
    const auto& squad = share.Payload->GeneralsSquad;
    const TroopsPowerParams powerParams{.UnitGenerals = squad ? user.Generals().Get(squad->GeneralIds) : nullptr};
    if (!powerParams.UnitGenerals.IsNullOrEmpty()) info->Element = powerParams.UnitGenerals[0]->Element;
    for (const auto& each : share.Payload->Troops->CountByType) {
        const auto type = StaticData::GetObjectType(each.Key);
        if (!type) continue;
        const auto count = static_cast<double>(each.Value);
        info->AttackPower += user.Troops().GetAttackPower(*type, powerParams) * count;
        info->DefencePower += user.Troops().GetAverageDefenderPower(*type, powerParams) * count;
    }
    info->AttackPower = RoundHalfToEven(info->AttackPower);
    info->DefencePower = RoundHalfToEven(info->DefencePower);
    info->MoneyConsumption = share.GetConsumption(user);
    return info;
}

/// Called before the server has answered. Adds the planned attack to the player's attacks, and uses up the chosen item.
/// Also creates an empty unit for the player's troops. When the server has accepted the attack, Edit() fills this unit
/// and adds it to the player's units.
void ScheduleCooperativeAttackCmd::PreEdit(UserEditGuard& user, const Ref<ScheduleCooperativeAttackInput>& input) {
    auto& attacks = user.Alliance().CooperativeAttack();
    const CooperativeAttackTarget target(input->TargetSectorId);
    const auto ownTroops = input->Share();
    _attack = New<UserCooperativeAttack>();
    _attack->Id = attacks.NextAttackId();
    _attack->TargetSectorId = input->TargetSectorId;
    _attack->TargetTypeId = target.TypeId;
    _attack->DepartureTime = user.Normalization().Time().AddMinutes(input->ScheduledMinutes);
    // Troops from the bunker usually need extra time for a journey. This doesn't apply when a joint attack travels to
    // its target.
    _attack->MovingToTargetTime =
        ownTroops.GetTravelTime(user, input->TargetSectorId, *target.MapPos, /*withBunkerTroops=*/false);
    _attack->Slots = MakeSlots(user, GetTroopsInfo(user, ownTroops));
    if (const auto consumptionLimit = attacks.GetLimits().AttackConsumption)
        _attack->MaxConsumption = *consumptionLimit;
    _attack->Comment = input->Comment;
    SetBonus(user, *_attack, input->ItemId);
    attacks.AddCooperativeAttack(_attack);
    AddUndo([attack = _attack](UserEditGuard& user) {
        user.Alliance().CooperativeAttack().UndoAddCooperativeAttack(attack);
        user.Alliance().CooperativeAttack().OnChanged.Enqueue();
    });
    _unit = user.Units().CreateUnit(user.Id(), input->TargetSectorId, MapObjectTypeId::UserOrLocation,
                                    /*externalSlotId=*/{}, _attack->Id);
    AddUndo([unit = _unit](UserEditGuard& user) { user.Units().UndoAdd(unit); });  // also makes its id free again
    if (input->ItemId) AddUndo(user.BlackMarket().UseItem(*input->ItemId));
    attacks.OnChanged.Enqueue();
}

/// The server has accepted the planned attack. Replaces the temporary ids from PreEdit() by those of the server. The
/// troops no longer belong to the army in the player's base. They wait there as a separate unit until the departure.
void ScheduleCooperativeAttackCmd::Edit(UserEditGuard& user, const Ref<ScheduleCooperativeAttackInput>& input,
                                        const Ref<ScheduleCooperativeAttackOutput>& output) {
    _attack->Id = output->CreatedAttackId;
    _unit->Update(user, output->ScheduledUnit);
    user.Units().Add(_unit);
    input->Share().RemoveFromBase(user, *_unit);
    user.Alliance().CooperativeAttack().OnChanged.Enqueue();
}

JoinCooperativeAttackCmd::JoinCooperativeAttackCmd(const Ref<JoinCooperativeAttackInput>& input)
    : UserEditCmd("JoinCooperativeAttack", input) {}

/// Checks if the player can pay to open this slot, or has the item that opens all slots.
static void CheckSlotOpening(const UserReadGuard& user, int32_t slotId) {
    if (slotId == Rules::AllSlots)
        Rules::CheckItem(user, BlackMarketItemId::CooperativeAttackAllSlotsOpener);
    else
        Rules::CheckSlotPrice(user, slotId);
}

/// Checks if the player can send troops to the joint attack of another member. The troops need a free slot. If
/// `OpenSlotId` is null, one of the open slots must be free. Otherwise, the player pays to open the closed slot with
/// this id.
void JoinCooperativeAttackCmd::Validate(const UserReadGuard& user, const Ref<JoinCooperativeAttackInput>& input) {
    if (input->InitiatorUserId == user.Id())
        throw ClientLogicException(ErrorCode::CooperativeAttack_CannotJoinOwnAttack, "Cannot join own attack");
    const auto sentTroops = input->Share();
    if (sentTroops.IsEmpty()) throw ClientLogicException("Troops not found");
    if (input->OpenSlotId) Rules::CheckSlot(*input->OpenSlotId);
    Rules::CheckMember(user);
    const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(input->InitiatorUserId,
                                                                                          input->CooperativeAttackId);
    if (!attack) throw ClientLogicException(ErrorCode::CooperativeAttack_AttackNotFound, "Cannot find attack");
    if (input->OpenSlotId)
        CheckSlotOpening(user, *input->OpenSlotId);
    else if (!attack->Slots || !attack->Slots.Any([](const auto& slot) { return slot->OpenerId && !slot->UserId; }))
        throw ClientLogicException(ErrorCode::CooperativeAttack_TroopsSlotIsBusy, "Slot is busy");
    // The upkeep of all troops that the player sends to this attack is limited. So include the troops that were sent
    // before.
    const double alreadySentConsumption =
        user.Units().GetUserUnitsConsumption(input->InitiatorUserId, input->CooperativeAttackId)->Money;
    Rules::CheckOwnConsumption(user, alreadySentConsumption + sentTroops.GetConsumption(user));
    Rules::CheckGenerals(user, input->Generals);
}

/// Called before the server has answered. Creates a unit that is on its way to the member who has planned the attack,
/// so that the player sees it at once. The unit has no troops until the server has answered. So its travel time is
/// calculated from the troops in `input`.
void JoinCooperativeAttackCmd::PreEdit(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>& input) {
    _unit = user.Units().CreateUnit(user.Id(), input->InitiatorUserId, MapObjectTypeId::UserOrLocation,
                                    /*externalSlotId=*/{}, input->CooperativeAttackId);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Reinforcement;
    payload->Troops = New<Troops>();
    _unit->SetPayload(payload);
    _unit->OpenCooperativeAttackSlotId = input->OpenSlotId;
    const auto sentTroops = input->Share();
    sentTroops.Payload->Order = payload->Order;
    const auto initiator = AppModel::UserNotes()[input->InitiatorUserId];
    if (initiator && initiator->MapPos) {
        const bool withBunkerTroops = input->BunkerTroops != nullptr;
        _unit->MoveForward(
            user.Normalization().Time(),
            sentTroops.GetTravelTime(user, input->InitiatorUserId, *initiator->MapPos, withBunkerTroops));
    }
    user.Units().Add(_unit);
    AddUndo([unit = _unit](UserEditGuard& user) {
        user.Units().UndoAdd(unit);
        user.Alliance().CooperativeAttack().OnChanged.Enqueue();
    });
    user.Alliance().CooperativeAttack().OnChanged.Enqueue();
}

/// The server has accepted the player's troops. Removes them from the player's army. If the player has opened a slot
/// for them, also takes the item or the resources that this has cost.
void JoinCooperativeAttackCmd::Edit(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>& input,
                                    const Ref<JoinCooperativeAttackOutput>& output) {
    _unit->Update(user, output->JoinedUnit);
    input->Share().RemoveFromBase(user, *_unit);
    // Some servers send no troops if a general travels alone.
    if (const auto& troops = _unit->TroopsPayload->Troops) user.Stats().ReinforcementSent(*troops);
    if (output->OpenSlotItem) {
        user.BlackMarket().RemoveActiveItem(static_cast<int32_t>(*output->OpenSlotItem), 1);
        user.Notifications().Enqueue(New<BlackMarketItemActivatedNotification>(Rules::GetItem(*output->OpenSlotItem)));
    } else if (output->OpenSlotPrice) {
        user.Resources().Subtract(*output->OpenSlotPrice);
    }
}

void JoinCooperativeAttackCmd::Finish(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>&,
                                      const Ref<JoinCooperativeAttackOutput>&) {
    user.Alliance().CooperativeAttack().OnChanged.Enqueue();
}

/// Creates the command that sends the troops of one member home, so that they no longer take part in a joint attack.
/// `supporterId` is the id of this member.
ExcludeUserFromAttackCmd::ExcludeUserFromAttackCmd(int64_t initiatorId, int64_t cooperativeAttackId,
                                                   int64_t supporterId)
    : UserEditCmd("ExcludeUserFromAttack", MakeInput<ExcludeUserFromAttackInput>([&](auto& input) {
                      input.InitiatorUserId = initiatorId;
                      input.CooperativeAttackId = cooperativeAttackId;
                      input.SupporterId = supporterId;
                  })) {}

/// Returns the slot with the troops of this member, or null if the member doesn't take part in the attack.
static Ref<CooperativeAttackSlot> FindSlot(const UserCooperativeAttack& attack, int64_t userId) {
    if (!attack.Slots) return nullptr;
    return attack.Slots.FirstOrDefault([&](const auto& slot) { return slot->UserId == userId; });
}

/// Checks if the player can remove the troops of the member `SupporterId` from a joint attack. The player who has
/// planned the attack can exclude each participant. All others can only withdraw their own troops.
void ExcludeUserFromAttackCmd::Validate(const UserReadGuard& user, const Ref<ExcludeUserFromAttackInput>& input) {
    if (user.Id() != input->InitiatorUserId) {
        // Players can withdraw their own troops. The server checks if they take part in the attack.
        if (user.Id() == input->SupporterId) return;
        throw ClientLogicException(ErrorCode::CooperativeAttack_CannotExcludeOtherUserUnit,
                                   "Cannot exclude other users unit");
    }
    const auto attack = user.Alliance().CooperativeAttack().FindUserCooperativeAttack(input->CooperativeAttackId);
    if (!attack) throw ClientLogicException(ErrorCode::CooperativeAttack_AttackNotFound, "No attack with such sender");
    if (!FindSlot(*attack, input->SupporterId))
        throw ClientLogicException(ErrorCode::CooperativeAttack_UserIsNotParticipantOfAttack, "User is not supporter");
}

/// Called before the server has answered. If the player has planned the attack, removes the units of the excluded
/// member and frees the member's slot. For the attack of another member, the client waits for the server's data.
void ExcludeUserFromAttackCmd::PreEdit(UserEditGuard& user, const Ref<ExcludeUserFromAttackInput>& input) {
    if (user.Id() != input->InitiatorUserId) return;
    const auto excludedUnits = user.Units().Get().Where(UnitIs::InCooperativeAttack(input->CooperativeAttackId) &&
                                                UnitIs::WithOwner(input->SupporterId) && UnitIs::WithTarget(user.Id()));
    const auto slot = FindSlot(
        *user.Alliance().CooperativeAttack().FindUserCooperativeAttack(input->CooperativeAttackId), input->SupporterId);
    AddUndo([=, oldUserId = slot->UserId, oldTroops = slot->TroopsInfo](UserEditGuard& user) {
        for (const auto& unit : excludedUnits) user.Units().Add(unit);
        slot->UserId = oldUserId;
        slot->TroopsInfo = oldTroops;
        user.Alliance().CooperativeAttack().OnChanged.Enqueue();
    });
    for (const auto& unit : excludedUnits) user.Units().Remove(unit);
    slot->UserId.reset();
    slot->TroopsInfo = nullptr;
    user.Alliance().CooperativeAttack().OnChanged.Enqueue();
}

}
