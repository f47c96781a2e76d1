#include "screens/troops/commandcenter/MovingUnitsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/controls/TimeControls.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(MovingUnitItemContext, RefreshableContext,
    FIELD(IsFirst), FIELD(GroupCount), FIELD(GroupTitle), FIELD(DirectionInfoText), FIELD(UnitOrderIdIndex),
    FIELD(DirectionTypeId), FIELD(IsCurrentUserTarget), FIELD(HasTroops), FIELD(IsRobberyWarning),
    FIELD(IsAboutToRob), FIELD(IsHeldOff), FIELD(Way), FIELD(CanUseAllianceHelp), FIELD(AbilityDuration),
    FIELD(HiddenFor), FIELD(TargetAvatarContext), FIELD(GeneralType), FIELD(CurrentUser), FIELD(MoveProgress),
    FIELD(TradingResources), METHOD(OpenTroopsInfo), METHOD(CreateAllianceHelpRequest))
VANTREL_TYPE(MovingUnitsContext, RefreshableContext,
    FIELD(TroopsCommonInformation), FIELD(MovingUnitsList), FIELD(IsEmpty), FIELD(IsLoading), FIELD(AttackIndex))

using Texts = TroopsLocalizationHelper;

int64_t MovingUnitItemContext::KeyOf(const State& state) { return state.Unit->UnitId; }

/// Returns the localization key of the title above a group of marches, for example of "Joint attacks".
static String GroupTitleOf(MovingUnitItemContext::MovingGroupType type) {
    using enum MovingUnitItemContext::MovingGroupType;
    switch (type) {
    case ThisUser: return "forms-commandCenter-movingUnits-groupOwn";
    case OtherUser: return "forms-commandCenter-movingUnits-groupOthers";
    case CooperativeAttack: return "forms-commandCenter-movingUnits-groupJointAttacks";
    }
    return "";
}

/// Shows one march: where it goes, who sent it, what it carries and what the player can do about it.
void MovingUnitItemContext::Set(const UserReadGuard& user, const State& state) {
    _unit = state.Unit;
    IsFirst.Set(state.IsFirst);
    GroupCount.Set(state.Count);
    GroupTitle.SetLocalizedValue(GroupTitleOf(state.GroupType));

    DirectionInfoText.Set("");
    if (_unit->TradingPayload) {
        ShowCaravan(user);
    } else {
        const bool isOwn = _unit->OwnerUserId == user.Id();
        TradingResources->Set(isOwn ? _unit->TroopsPayload->Resources : nullptr);
        ShowTroopsTarget(user, state.LoadLocations);
    }
    ShowDirection(user);
    UnitOrderIdIndex.Set(UnitHelper::GetShownOrder(*_unit));
    CurrentUser->Set(_unit->OwnerUserId);  // the player who has sent the march
    HasTroops.Set(!_unit->TradingPayload && !IsMonsterAttack());
    MoveProgress->Set(user, _unit);
    ShowThreat(user);
    const auto generals = IsMonsterAttack() ? user.Generals().GetUnitGenerals(*_unit) : nullptr;
    GeneralType.Set(generals.IsNullOrEmpty() ? 0 : static_cast<int32_t>(generals[0]->TypeId));
    ShowAbility();
    MarkAsDirtyAndResubscribe();
}

bool MovingUnitItemContext::IsMonsterAttack() const { return _unit->TargetTypeId == MapObjectTypeId::GeneralMonster; }

/// Shows the resources of a caravan, and the other player who sends or receives them. Shows no player until their data
/// is loaded.
void MovingUnitItemContext::ShowCaravan(const UserReadGuard& user) {
    TradingResources->Set(_unit->TradingPayload->Resources);
    const bool isOwn = _unit->OwnerUserId == user.Id();
    const auto partner = AppModel::UserNotes()[isOwn ? _unit->TargetUserId : _unit->OwnerUserId];
    if (!partner) return;
    TargetAvatarContext->Set(user, partner);
    SetTarget(Texts::GetTradingUnitInfoText(*_unit, isOwn), partner->SectorName);
}

/// Shows where the march goes: away from the player's base, towards it, or back to the home of another player. For the
/// player's own march, also shows the number of troops.
void MovingUnitItemContext::ShowDirection(const UserReadGuard& user) {
    const bool isOwn = _unit->OwnerUserId == user.Id();
    const bool isOtherGoingHome = !isOwn && _unit->StateMovingBack;
    const bool isLeavingBase = UnitHelper::GetUnitDirectionType(*_unit);
    const bool isComingToBase = !isOtherGoingHome && !isLeavingBase;
    DirectionTypeId.Set(isComingToBase);
    if (isOtherGoingHome)
        Way.SetLocalizedValue("forms-commandCenter-movingUnits-home");
    else
        Way.SetLocalizedValue(isComingToBase ? "forms-commandCenter-movingUnits-back"
                                             : "forms-commandCenter-movingUnits-there");
    // The number of troops helps the player to tell several marches apart.
    const auto& payload = _unit->TroopsPayload;
    if (isOwn && payload && payload->Troops)
        Way.SetFormat("{0} · {1}", Way, Localized("forms-commandCenter-movingUnits-troops",
                                                  FormatHelper::Amount(payload->Troops->Capacity())));
}

/// Warns the player of enemies who come to rob resources (`IsAboutToRob`). If the player's shield will still be active
/// when they arrive, the row says that the shield blocks the attack (`IsHeldOff`). `IsRobberyWarning` is also true for
/// attacks on an outpost, and for enemies on their way home. The player can't see the troops of such a march.
void MovingUnitItemContext::ShowThreat(const UserReadGuard& user) {
    IsCurrentUserTarget.Set(UnitHelper::IsCurrentUserTarget(*_unit));
    const auto& payload = _unit->TroopsPayload;
    const bool isOwn = _unit->OwnerUserId == user.Id();
    const bool isEnemyRobbery = !isOwn && payload && payload->Order == TroopsOrderId::Robbery;
    const bool isEnemyAttackOnOutpost =
        !isOwn && payload && payload->Order == TroopsOrderId::Attack && _unit->TargetExternalSlotId;
    IsRobberyWarning.Set(isEnemyRobbery || isEnemyAttackOnOutpost);

    // Only a robbery takes resources. An attack on an outpost destroys the outpost instead.
    const bool willRob = isEnemyRobbery && !_unit->StateMovingBack;
    IsHeldOff.Set(willRob && UnitHelper::IsHeldOff(user, *_unit));
    IsAboutToRob.Set(willRob && !IsHeldOff);
    // Allies can help only while the robbers are still on their way to the player.
    CanUseAllianceHelp.Set(isEnemyRobbery && _unit->StateMovingForward && user.Alliance().Help().IsEnabled());
}

/// Shows the target of a march with troops: a monster, a raid location, a player, or a location such as a mine or a
/// tower. If the data of the location isn't loaded yet, calls `loadLocations` and shows no target.
void MovingUnitItemContext::ShowTroopsTarget(const UserReadGuard& user, const Action<>& loadLocations) {
    const auto order = UnitHelper::GetUnitOrderIdIndex(*_unit);
    if (IsMonsterAttack()) return ShowMonsterTarget(user, order);
    if (_unit->TargetTypeId == MapObjectTypeId::RaidLocation) return ShowRaidTarget(user, order);
    if (!_unit->TargetIsLocation()) return ShowPlayerTarget(user, order);

    const auto location = AppModel::LocationNotes()[_unit->TargetLocationId()];
    if (!location) return loadLocations.SafeInvoke();
    TargetAvatarContext->Set(user, location);
    const auto& payload = *_unit->TroopsPayload;
    String title;
    if (location->IsTower())
        title = Texts::GetTowerLocationOrderText(order, payload.HasSupport());
    else if (location->IsCity())
        title = Texts::GetAllianceCityOrderText(order, payload.HasSupport());
    else
        title = Texts::GetMineLocationOrderText(order, location->IsDynamicMine(), payload.Order);
    SetTarget(title, LocationsHelper::GetLocationName(location));
}

/// Shows the monster that a general fights. If the monster has disappeared, says that the general returns.
void MovingUnitItemContext::ShowMonsterTarget(const UserReadGuard& user, UnitOrderId order) {
    const auto monster = user.Generals().Monsters().Get(_unit->TargetUserId);
    if (!monster) return void(DirectionInfoText.SetLocalizedValue("forms-commandCenter-movingGeneral-monsterIsGone"));
    TargetAvatarContext->SetMonsterLocation(user, _unit->TargetUserId);
    const auto type = StaticData::Current()->MonsterData->MonsterTypes.GetValueOrDefault(
        static_cast<int32_t>(monster->MonsterTypeId));
    SetTarget(Texts::GetGeneralToMonsterOrderText(order), type ? LocalizedText::TextOf(type->MonsterName) : String(""));
}

/// Shows the raid location that the troops attack or defend. If it has disappeared, says that the troops return.
void MovingUnitItemContext::ShowRaidTarget(const UserReadGuard& user, UnitOrderId order) {
    const auto raid = user.Raids().Get(_unit->TargetUserId);
    const auto type = raid ? raid->Type() : nullptr;
    if (!type) return void(DirectionInfoText.SetLocalizedValue("forms-commandCenter-movingUnits-raidIsGone"));
    TargetAvatarContext->SetRaidLocation(user, _unit->TargetUserId);
    SetTarget(Texts::GetRaidLocationOrderText(order, type->IsFutureLocation()), LocalizedText::TextOf(type->Name));
}

/// Returns the name that the text about a march between players contains, for example "Northport" in "Attack on
/// Northport":
/// - If the target is an outpost (`building`), returns its name.
/// - The player can put an outpost into storage while troops are on their way to it. `building` is then null, and this
///   function returns "your outpost".
/// - Otherwise returns the name of a player's base.
static String GetTargetName(const UserReadGuard& user, UnitOrderId order, const Texts::UserTarget& target,
                            const Ref<const ExternalBuildingType>& building, const UserNote& other) {
    if (building) {
        const auto buildingName = LocalizedText::TextOf(building->Name);
        const bool belongsToOther = target.IsOwner && !target.IsTarget;
        return belongsToOther
                   ? Localized("forms-commandCenter-movingUnits-externalBuildingTroops-buildingNameAndSectorName",
                               buildingName, other.SectorName)
                   : Localized("forms-commandCenter-movingUnits-externalBuildingTroops-yourBuildingName", buildingName);
    }
    if (target.IsTarget && target.IsExternalSlot)
        return Localized("forms-commandCenter-movingUnits-externalBuildingTroops-yourExternalBuilding");
    // Texts about enemy scouts and missiles name their target, which is the player's own base. All other texts name the
    // other player's base.
    const bool isAgainstUser =
        !target.IsOwner && (order == UnitOrderId::Intelligence || order == UnitOrderId::Missile);
    const auto self = isAgainstUser ? AppModel::UserNotes()[user.Id()] : nullptr;
    return self ? self->SectorName : other.SectorName;
}

/// Shows the target of a march between players, which is a base or an outpost. Shows nothing until the other player's
/// data is loaded.
void MovingUnitItemContext::ShowPlayerTarget(const UserReadGuard& user, UnitOrderId order) {
    const bool isOwner = _unit->OwnerUserId == user.Id();
    // Some reinforcements for the player have no target, so their `TargetUserId` is 0. They also go to the player.
    const bool isTarget = _unit->TargetUserId == user.Id() || _unit->TargetUserId == 0;
    // For the player's own march, the other player is the target. Otherwise it is the player who has sent the march.
    const int64_t otherId = isOwner && _unit->TargetUserId ? _unit->TargetUserId : _unit->OwnerUserId;
    const auto other = AppModel::UserNotes()[otherId];
    if (!other) return;
    const auto slotId = _unit->TargetExternalSlotId;
    std::optional<Outpost> outpost;
    if (slotId) outpost = Outpost::Find(user, isTarget ? user.Id() : other->Id, *slotId);
    const auto type =
        outpost ? StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(outpost->TypeId) : nullptr;

    const Texts::UserTarget target{.IsOwner = isOwner,
                                   .IsTarget = isTarget,
                                   .IsExternalSlot = slotId.has_value(),
                                   .IsCooperativeAttack = UnitIs::InCooperativeAttack()(_unit)};
    SetTarget(Texts::GetUserOrderText(order, target), GetTargetName(user, order, target, type, *other));
    // If the target is an outpost of the other player, show a picture of the outpost. Otherwise show the other player.
    if (type && !isTarget)
        TargetAvatarContext->Set(static_cast<int32_t>(outpost->TypeId), outpost->Level, _unit->TargetUserId);
    else
        TargetAvatarContext->Set(user, other);
}

void MovingUnitItemContext::Subscribe(const UserReadGuard& user) {
    const bool isHiddenFromTarget = _unit && _unit->HideTravelTime() && _unit->LeftTime();
    if (isHiddenFromTarget) Subscriber.EnableOnNormalized(user);
}

/// Updates the time for which the march stays hidden from its target.
void MovingUnitItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    ShowAbility();
    if (!_unit->HideTravelTime() || !_unit->LeftTime()) Subscriber.DisableOnNormalized();
}

/// Shows how long a special ability hides the march from its target. Shows "" if the march isn't hidden.
void MovingUnitItemContext::ShowAbility() {
    const auto hiddenTime = _unit->HideTravelTime();
    const auto travelTime = _unit->LeftTime();
    const bool isHidden = hiddenTime && travelTime;
    const auto remainingTime = isHidden ? std::optional(std::min(*hiddenTime, *travelTime)) : std::nullopt;
    SetTimeTexts(AbilityDuration, HiddenFor, remainingTime, DateFormatModes::Full);
}

/// Opens the list of the troops in this march. The player can't see the troops of robbers, so shows a message for them.
void MovingUnitItemContext::OpenTroopsInfo() {
    if (!HasTroops) return;
    if (IsRobberyWarning)
        return ShowMessage(_unit->StateMovingBack ? "forms-commandCenter-movingUnitsTab-robberyFromUserSectorWarning"
                                                  : "forms-commandCenter-movingUnitsTab-robberyToUserSectorWarning");
    const auto& unit = *_unit;
    // The order determines which bonuses the list adds to the troops' power. On their way home, they get no bonuses for
    // their target.
    const bool isReturning = UnitOrderIdIndex == UnitOrderId::Return;
    const auto order = isReturning ? TroopsOrderId::Return : unit.TroopsPayload->Order;
    auto settings = UnitIs::InCooperativeAttack()(_unit)
                        ? TroopsFilterSettings::CooperativeAttack(unit.OwnerUserId, unit.TargetUserId, unit.UnitId,
                                                                  unit.CooperativeAttackId, order)
                        : TroopsFilterSettings::ComplexSetting(unit.OwnerUserId, unit.TargetUserId, unit.UnitId,
                                                               unit.TargetTypeId, order);
    settings.ExternalSlotId = unit.TargetExternalSlotId;
    AppViewModel::Forms()->Open(New<TroopsInfoState>(settings, GetCategory()));
}

/// Returns the category by which the list of troops finds the troops of this march. A joint attack consists of three
/// marches, and each has its own category:
/// - The troops of each member march to the player who has started the attack.
/// - All these troops march to the target together.
/// - The troops of each member return home.
TroopsFilterCategories MovingUnitItemContext::GetCategory() const {
    const bool isOwnInJointAttack =
        UnitIs::InCooperativeAttack()(_unit) && _unit->OwnerUserId == AppModel::UserId();
    const bool hasTroopsOfSeveralPlayers = _unit->TroopsPayload->HasSupport();
    if (isOwnInJointAttack && _unit->StateMovingForward && !hasTroopsOfSeveralPlayers)
        return TroopsFilterCategories::MovingToCooperativeAttackUnit;
    if (isOwnInJointAttack && _unit->StateMovingBack) return TroopsFilterCategories::MovingFromCooperativeAttackUnit;
    if (hasTroopsOfSeveralPlayers && _unit->StateMovingForward)
        return TroopsFilterCategories::CooperativeAttackUnitMovingToTarget;
    return TroopsFilterCategories::Moving;
}

void MovingUnitItemContext::CreateAllianceHelpRequest() {
    AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(AllianceHelpRequestTypeId::Reinforcement, {});
}

void MovingUnitsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    // The server may send the data of players and locations after the marches. Refresh the list then.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Lists all marches in three groups: the player's own, joint attacks with the player's troops, and marches of other
/// players to the player's base and back. In each group, the march that arrives first is on top.
void MovingUnitsContext::Refresh(const UserReadGuard& user) {
    using Row = MovingUnitItemContext;
    const Ref held(this);
    const Action<> loadLocations = [held] { LocationsHelper::LoadNotes(held, held->IsLoading); };
    auto rows = List<Row::State>::New();
    auto units = List<Ref<Unit>>::New();
    const auto addGroup = [&](Row::MovingGroupType type, auto condition) {
        const auto group = user.Units().Get().Where(UnitIs::Moving && condition).OrderBy(&Unit::LeftTime);
        for (const auto& unit : group)
            rows.Add({.Unit = unit,
                      .GroupType = type,
                      .IsFirst = unit == group[0],
                      .Count = group.Count(),
                      .LoadLocations = loadLocations});
        units.AddRange(group);
    };
    const auto hasOwnTroops = UnitIs::ThisUser || UnitIs::SupportedBy(user.Id());
    addGroup(Row::MovingGroupType::ThisUser, hasOwnTroops && !UnitIs::InCooperativeAttack());
    addGroup(Row::MovingGroupType::CooperativeAttack, hasOwnTroops && UnitIs::InCooperativeAttack());
    addGroup(Row::MovingGroupType::OtherUser, (UnitIs::Ally || UnitIs::Enemy) && !UnitIs::InCooperativeAttack());

    MovingUnitsList->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    TroopsCommonInformation->Set(user, units);
    // Other changes of the index would move the list while the player reads.
    const int32_t attack = units.FindIndex([&](const auto& unit) { return UnitHelper::IsThreat(user, unit); });
    if (AttackIndex < 0 || attack < 0) AttackIndex.Set(attack);
}

}
