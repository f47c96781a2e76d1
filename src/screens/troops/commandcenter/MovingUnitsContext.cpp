#include "screens/troops/commandcenter/MovingUnitsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/controls/ShowMessage.h"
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
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MovingUnitItemContext, RefreshableContext, nullptr,
    FIELD(IsFirst), FIELD(GroupCount), FIELD(GroupTitle), FIELD(DirectionInfoText), FIELD(UnitOrderIdIndex),
    FIELD(DirectionTypeId), FIELD(IsCurrentUserATartget), FIELD(HasTroops), FIELD(IsRobberyWarning),
    FIELD(IsAboutToRob), FIELD(IsHeldOff), FIELD(Way), FIELD(CanUseAllianceHelp), FIELD(AbilityDuration),
    FIELD(TargetAvatarContext), FIELD(GeneralType), FIELD(CurrUser), FIELD(MoveProgress), FIELD(TradingResources),
    METHOD(OpenTroopsInfo), METHOD(CreateAllianceHelpRequest))
VANTREL_TYPE(MovingUnitsContext, RefreshableContext, nullptr,
    FIELD(TroopsCommonInformation), FIELD(MovingUnitsList), FIELD(IsEmpty), FIELD(IsLoading))

using Texts = TroopsLocalizationHelper;

int64_t MovingUnitItemContext::KeyOf(const State& state) { return state.Unit->UnitId; }

/// Shows one march: where it goes, who sent it, what it carries and what the player can do about it.
void MovingUnitItemContext::Set(const UserReadGuard& user, const State& state) {
    _unit = state.Unit;
    IsFirst.Set(state.IsFirst);
    GroupCount.Set(state.Count);
    static constexpr const char* Titles[] = {"forms-commandCenter-movingUnits-groupOwn",
                                             "forms-commandCenter-movingUnits-groupOthers",
                                             "forms-commandCenter-movingUnits-groupJointAttacks"};
    GroupTitle.SetLocalizedValue(Titles[static_cast<int32_t>(state.GroupType)]);

    const bool isOwn = _unit->OwnerUserId == user.Id();
    const auto& payload = _unit->TroopsPayload;
    DirectionInfoText.Set("");
    TradingResources->Set(_unit->TradingPayload ? _unit->TradingPayload->Resources
                          : isOwn               ? payload->Resources
                                                : nullptr);
    if (_unit->TradingPayload) {
        if (const auto note = AppModel::UserNotes()[isOwn ? _unit->TargetUserId : _unit->OwnerUserId]) {
            TargetAvatarContext->Set(user, note);
            SetTarget(Texts::GetTradingUnitInfoText(*_unit, isOwn), note->SectorName);
        }
    } else {
        SetTroopsUnitInfo(user, state.LoadLocations);
    }
    const bool goesHome = !isOwn && _unit->StateMovingBack;
    DirectionTypeId.Set(!goesHome && !UnitHelper::GetUnitDirectionType(*_unit));
    Way.SetLocalizedValue(goesHome          ? "forms-commandCenter-movingUnits-home"
                          : DirectionTypeId ? "forms-commandCenter-movingUnits-back"
                                            : "forms-commandCenter-movingUnits-there");
    // The number of troops helps the player to tell several marches apart.
    if (isOwn && payload && payload->Troops)
        Way.SetFormat("{0} · {1}", Way, Localized("forms-commandCenter-movingUnits-troops",
                                                  FormatHelper::Amount(payload->Troops->Capacity())));
    UnitOrderIdIndex.Set(static_cast<int32_t>(UnitHelper::GetShownOrder(*_unit)));
    CurrUser->Set(_unit->OwnerUserId);
    HasTroops.Set(!_unit->TradingPayload && !IsMonsterAttack());
    MoveProgress->Set(user, _unit);
    IsCurrentUserATartget.Set(UnitHelper::CheckIfCurrentUserIsATarrget(*_unit));
    const bool isRobbery = payload && payload->Order == TroopsOrderId::Robbery;
    IsRobberyWarning.Set(
        !isOwn && (isRobbery || (payload && payload->Order == TroopsOrderId::Attack && _unit->TargetExternalSlotId)));
    const bool isAboutToRob = !isOwn && isRobbery && !goesHome;  // attacks on outer buildings destroy them instead
    const auto shield = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserFullProtection);
    const auto arrival = _unit->ArrivalTime();
    IsHeldOff.Set(isAboutToRob && shield && arrival && shield->ActiveState->Until > *arrival);
    IsAboutToRob.Set(isAboutToRob && !IsHeldOff);
    CanUseAllianceHelp.Set(!isOwn && isRobbery && _unit->StateMovingForward && user.Alliance().Help().IsEnabled());
    const auto generals = IsMonsterAttack() ? user.Generals().GetUnitGenerals(*_unit) : nullptr;
    GeneralType.Set(generals.IsNullOrEmpty() ? 0 : static_cast<int32_t>(generals[0]->TypeId));
    ShowAbility();
    MarkAsDirtyAndResubscribe();
}

bool MovingUnitItemContext::IsMonsterAttack() const { return _unit->TargetTypeId == MapObjectTypeId::GeneralMonster; }

/// Shows the target of a march with troops: a monster, a raid location, another location or a player.
void MovingUnitItemContext::SetTroopsUnitInfo(const UserReadGuard& user, const Action<>& loadLocations) {
    const auto order = UnitHelper::GetUnitOrderIdIndex(*_unit);
    const int64_t target = _unit->TargetUserId;
    if (IsMonsterAttack()) {
        const auto monster = user.Generals().Monsters().Get(target);
        if (!monster)
            return void(DirectionInfoText.SetLocalizedValue("forms-commandCenter-movingGeneral-monsterIsGone"));
        TargetAvatarContext->SetMonsterLocation(user, target);
        const auto type = StaticData::Current()->MonsterData->MonsterTypes.GetValueOrDefault(
            static_cast<int32_t>(monster->MonsterTypeId));
        SetTarget(Texts::GetGeneralToMonsterOrderText(order),
                  type ? LocalizedText::TextOf(type->MonsterName) : String(""));
    } else if (_unit->TargetTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = user.Raids().Get(target);
        const auto type = raid ? raid->Type() : nullptr;
        if (!type) return void(DirectionInfoText.SetLocalizedValue("forms-commandCenter-movingUnits-raidIsGone"));
        TargetAvatarContext->SetRaidLocation(user, target);
        SetTarget(Texts::GetRaidLocationOrderText(order, type->IsFutureLocation()), LocalizedText::TextOf(type->Name));
    } else if (_unit->TargetIsLocation()) {
        const auto note = AppModel::LocationNotes()[_unit->TargetLocationId()];
        if (!note) return loadLocations.SafeInvoke();
        TargetAvatarContext->Set(user, note);
        const bool isJoint = _unit->TroopsPayload->HasSupport();
        SetTarget(note->IsTower() ? Texts::GetEmmiterLocationOrderText(order, isJoint)
                  : note->IsCity()
                      ? Texts::GetAllianceCityOrderText(order, isJoint)
                      : Texts::GetMineLocationOrderText(order, note->IsDynamicMine(), _unit->TroopsPayload->Order),
                  LocationsHelper::GetLocationName(note));
    } else {
        SetPlayerTarget(user);
    }
}

/// Shows the target of a march between players. It may be a building outside a base.
void MovingUnitItemContext::SetPlayerTarget(const UserReadGuard& user) {
    const bool isOwner = _unit->OwnerUserId == user.Id();
    const bool isTarget = _unit->TargetUserId == user.Id() || _unit->TargetUserId == 0;
    const auto note = AppModel::UserNotes()[isOwner && _unit->TargetUserId ? _unit->TargetUserId : _unit->OwnerUserId];
    if (!note) return;
    const auto slotId = _unit->TargetExternalSlotId;
    std::optional<std::pair<ExternalBuildingTypeId, int32_t>> building;
    if (slotId && isTarget) {
        if (const auto own = user.ExternalBuildings().GetBuildingBySlotId(*slotId))
            building = {own->TypeId, own->ConstructionInfo->Level};
    } else if (slotId && note->ExternalSlots) {
        const auto slot = note->ExternalSlots.FirstOrDefault(
            [&](const Ref<ExternalSlotNote>& each) { return each->SlotId == *slotId; });
        if (slot && slot->BuildingInfo) building = {slot->BuildingInfo->BuildingTypeId, slot->BuildingInfo->Level};
    }
    const auto type =
        building ? StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(building->first) : nullptr;

    static constexpr const char* Prefix = "forms-commandCenter-movingUnits-externalBuildingTroops-";
    const auto name = [&](const char* key, const auto&... args) {
        return Localized(Format("{0}{1}", Prefix, key), args...);
    };
    String target = note->SectorName;
    if (type)
        target = isTarget || !isOwner
                     ? name("yourBuildingName", LocalizedText::TextOf(type->Name))
                     : name("buildingNameAndSectorName", LocalizedText::TextOf(type->Name), note->SectorName);
    else if (isOwner && isTarget && slotId)
        target = name("yourExternalBuilding");
    const auto order = UnitHelper::GetUnitOrderIdIndex(*_unit);
    const auto own = AppModel::UserNotes()[user.Id()];
    if (!type && !isOwner && own && (order == UnitOrderId::Intelligence || order == UnitOrderId::Missile))
        target = own->SectorName;
    SetTarget(Texts::GetUserOrderText(order,
                                      {isOwner, isTarget, slotId.has_value(), UnitIs::InCooperativeAttack()(_unit)}),
              target);
    if (type && !isTarget)
        TargetAvatarContext->Set(static_cast<int32_t>(building->first), building->second, _unit->TargetUserId);
    else
        TargetAvatarContext->Set(user, note);
}

void MovingUnitItemContext::Subscribe(const UserReadGuard& user) {
    if (_unit && _unit->HideTravelTime() && _unit->LeftTime()) Subscriber.EnableOnNormalized(user);
}

void MovingUnitItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    ShowAbility();
    if (!_unit->HideTravelTime() || !_unit->LeftTime()) Subscriber.DisableOnNormalized();
}

void MovingUnitItemContext::ShowAbility() {
    const auto hidden = _unit->HideTravelTime();
    const auto left = _unit->LeftTime();
    AbilityDuration.Set(hidden && left ? FormatHelper::GetDateTimeString(std::min(*hidden, *left),
                                                                         DateFormatModes::Full, {.Colons = true})
                                       : String(""));
}

/// Opens the list of the troops in this march. The troops of an enemy who comes to rob the player are unknown.
void MovingUnitItemContext::OpenTroopsInfo() {
    if (!HasTroops) return;
    if (IsRobberyWarning)
        return ShowMessage(_unit->StateMovingBack ? "forms-commandCenter-movingUnitsTab-robberyFromUserSectorWarning"
                                           : "forms-commandCenter-movingUnitsTab-robberyToUserSectorWarning");
    const bool isJoint = UnitIs::InCooperativeAttack()(_unit);
    const bool hasSupport = _unit->TroopsPayload->HasSupport();
    const bool isOwn = _unit->OwnerUserId == AppModel::UserId();
    auto category = TroopsFilterCategories::Moving;
    if (isJoint && isOwn && _unit->StateMovingForward && !hasSupport)
        category = TroopsFilterCategories::MovingToCooperativeAttackUnit;
    else if (isJoint && isOwn && _unit->StateMovingBack)
        category = TroopsFilterCategories::MovingFromCooperativeAttackUnit;
    else if (hasSupport && _unit->StateMovingForward)
        category = TroopsFilterCategories::CooperativeAttackUnitMovingToTarget;

    const auto order = UnitOrderIdIndex == static_cast<int32_t>(UnitOrderId::Return) ? TroopsOrderId::Return
                                                                                     : _unit->TroopsPayload->Order;
    auto settings = isJoint ? TroopsFilterSettings::CooperativeAttack(_unit->OwnerUserId, _unit->TargetUserId,
                                                                      _unit->UnitId, _unit->CooperativeAttackId, order)
                            : TroopsFilterSettings::ComplexSetting(_unit->OwnerUserId, _unit->TargetUserId,
                                                                   _unit->UnitId, _unit->TargetTypeId, order);
    settings.ExternalSlotId = _unit->TargetExternalSlotId;
    AppViewModel::Forms()->Open(FormType::TroopsInfo, New<TroopsInfoState>(settings, category));
}

void MovingUnitItemContext::CreateAllianceHelpRequest() {
    AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(AllianceHelpRequestTypeId::Reinforcement, {});
}

void MovingUnitsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    // The names of unknown players arrive after their marches.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Lists all marches in three groups: the player's own, joint attacks, and those of others.
void MovingUnitsContext::Refresh(const UserReadGuard& user) {
    using Row = MovingUnitItemContext;
    const Ref held(this);
    const Action<> load = [held] { LocationsHelper::LoadNotes(held, held->IsLoading); };
    auto rows = List<Row::State>::New();
    auto units = List<Ref<Unit>>::New();
    const auto add = [&](Row::MovingGroupType type, auto test) {
        const auto group = user.Units().Get().Where(UnitIs::Moving && test).OrderBy(&Unit::LeftTime);
        for (const auto& unit : group) rows.Add({unit, type, unit == group[0], group.Count(), load});
        units.AddRange(group);
    };
    const auto isOwn = UnitIs::ThisUser || UnitIs::SupportedBy(user.Id());
    add(Row::MovingGroupType::ThisUser, isOwn && !UnitIs::InCooperativeAttack());
    add(Row::MovingGroupType::CooperativeAttack, isOwn && UnitIs::InCooperativeAttack());
    add(Row::MovingGroupType::OtherUser, (UnitIs::Ally || UnitIs::Enemy) && !UnitIs::InCooperativeAttack());

    MovingUnitsList->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    TroopsCommonInformation->Set(user, units);
}

}
