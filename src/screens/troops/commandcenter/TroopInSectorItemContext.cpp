#include "screens/troops/commandcenter/TroopInSectorItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TroopInSectorItemContext, Context, nullptr,
    FIELD(IsFirstInList), FIELD(CanHide), FIELD(CanLeaveBunker), FIELD(CanSendHome), FIELD(CanRemove),
    FIELD(UsageTypeId), FIELD(Title), FIELD(Text), FIELD(Generals), FIELD(Info), FIELD(TroopsParameters),
    FIELD(GeneralHeaderParameters), FIELD(TroopsContext), METHOD(OnOpenCallback), METHOD(OnSendTroops),
    METHOD(OnReturnAllyTroops), METHOD(OnReturnCoopAttackTroops))

using Usage = TroopInSectorItemParams::UsageType;

std::optional<int64_t> TroopInSectorItemContext::KeyOf(const Params& params) {
    return params.CurrnentUnit ? std::optional(params.CurrnentUnit->UnitId) : std::nullopt;
}

/// Shows one group of troops in a list: its owner, place, generals and power, and what the player can do with it.
void TroopInSectorItemContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& unit = params.CurrnentUnit;
    _filter = params.Filter;
    _attackId = params.CooperativeAttackId;
    _slotId = params.UnitsSlot ? std::optional(params.UnitsSlot->SlotId) : std::nullopt;
    _externalSlotId = unit ? unit->TargetExternalSlotId : std::nullopt;
    _unitId = unit ? std::optional(unit->UnitId) : std::nullopt;
    _isJointAttack = unit && (unit->CooperativeAttackId || (unit->TroopsPayload && unit->TroopsPayload->HasSupport()));
    _location = unit && unit->TargetIsLocation() ? AppModel::LocationNotes()[unit->TargetLocationId()] : nullptr;
    _targetType = MapObjectTypeId::UserOrLocation;
    const bool isOwn = unit && unit->OwnerUserId == user.Id();
    _order = isOwn ? TroopsOrderId::Reinforcement : UnitHelper::GetTroopsOrderIdByFilter(_filter);

    TroopsParameters->ResetParams();
    auto generals = List<String>::New();
    if (unit)
        for (const auto& general : GeneralsHelper::GetGeneralsOf(user, {unit}))
            generals.Add(Localized("forms-battleResultForm-general", GeneralsHelper::GetGeneralName(general->TypeId),
                                   general->Level));
    Generals.Set(String::Join(", ", generals));
    Text.Set("");
    if (params.ItemUsageType == Usage::EmptyUnitInfo || params.ItemUsageType == Usage::WarningMessage) {
        Text.Set(UnitHelper::GetUnitEmptyText(_filter, params.IsFirstInList));
    } else if (params.ItemUsageType == Usage::GeneralInfo) {
        _ownerId = _filter == TroopsFilterCategories::AllFriendly ? 0 : user.Id();
        _targetId = params.TargetId;
        Text.Set(UnitHelper::GetItemGeneralTitle(_filter));
        Info->Set(user,
                  TroopsFilterSettings::ComplexSetting(_ownerId, _targetId, _unitId, _targetType, TroopsOrderId::All),
                  _filter, params.LoadLocations);
    } else if (params.ItemUsageType == Usage::UnitInfo) {
        SetUnitInfo(user, params);
    }

    Title.Set(UnitHelper::GetHeaderText(_filter));
    IsFirstInList.Set(params.IsFirstInList);
    UsageTypeId.Set(static_cast<int32_t>(params.ItemUsageType));
    _isClickable = !params.IsUnclickable;
    const auto& group = params.TroopsParameters;
    const bool canMove = user.Sector().HasActiveBunker() && group && group->Troops &&
                         group->Troops.Any([](const auto& troops) { return troops.Value > 0; });
    CanHide.Set(canMove && _filter == TroopsFilterCategories::ThisUserAll);
    CanLeaveBunker.Set(canMove && _filter == TroopsFilterCategories::ThisUserInBunker);
    const bool isInOwnBuilding = _filter == TroopsFilterCategories::AllyUnitInExternalBuilding && unit && !isOwn &&
                                 unit->TargetUserId == user.Id();
    CanSendHome.Set(_filter == TroopsFilterCategories::AllyUnit || isInOwnBuilding);
    CanRemove.Set(unit && !isOwn && _attackId && unit->TargetUserId == user.Id());

    const auto& payload = unit ? unit->TroopsPayload : nullptr;
    TroopsContext->Set(
        user,
        payload && payload->Troops ? payload->Troops->CountByType
        : !unit && group           ? group->Troops
                                   : nullptr,
        {.OwnerType = isOwn || !unit ? TroopsOwnerType::Own : TroopsOwnerType::Foreign, .FilterCategory = _filter});
    if (!group) return GeneralHeaderParameters->ResetParams();
    if (group->Units) return GeneralHeaderParameters->Set(user, group->Units, _filter);
    auto defence = TroopsBonusType::ActiveGeneralsBonus;
    if (_filter != TroopsFilterCategories::AllyUnitInExternalBuilding)
        defence |= TroopsBonusType::VipSectorDefenceBonus;
    GeneralHeaderParameters->Set(user, {group->Troops,
                                        _filter,
                                        group->Owner,
                                        {.DefParams = {.BonusType = defence},
                                         .ReconParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus}}});
}

/// Shows a single group of troops. Without a group, shows who holds the place.
void TroopInSectorItemContext::SetUnitInfo(const UserReadGuard& user, const Params& params) {
    const auto& unit = params.CurrnentUnit;
    const auto holder = params.UnitsSlot ? params.UnitsSlot->UserId : std::nullopt;
    if (!unit)
        Text.SetLocalizedValue(holder && *holder != user.Id() ? "forms-commandCenter-troopsNotSeen"
                                                              : "forms-commandCenter-movingUnits-there");
    auto order = TroopsOrderId::Reinforcement;
    if (unit) {
        _ownerId = unit->OwnerUserId;
        _targetId = unit->TargetUserId;
        _targetType = unit->TargetTypeId;
        const auto& payload = unit->TroopsPayload;
        if (payload) order = payload->Order;
        if (payload && payload->Troops) {
            const bool isOwn = _ownerId == user.Id();
            TroopsPower power;
            if (isOwn && !_externalSlotId)
                power = TroopsParametersHelper::GetPowerParams(
                    user, _order, _targetId, _targetType,
                    payload->GeneralsSquad ? user.Generals().Get(payload->GeneralsSquad->GeneralIds) : nullptr);
            const auto known = unit->TargetIsUser()
                                   ? CooperativeAttacksHelper::GetTotalPowerParams(user, _targetId, _ownerId, _attackId)
                                   : std::nullopt;
            TroopsParameters->Set(
                user,
                {payload->Troops->CountByType, _filter, isOwn ? TroopsOwnerType::Own : TroopsOwnerType::Foreign, power},
                known);
        }
    } else if (holder) {
        _targetId = params.TargetId;
        _ownerId = *holder;
    } else {
        return;
    }
    auto settings = TroopsFilterSettings::ComplexSetting(
        _ownerId, UnitHelper::IsAllyTroopsCategory(_filter) ? _ownerId : _targetId, _unitId, _targetType, order);
    settings.ExternalSlotId = _externalSlotId;
    Info->Set(user, settings, _filter, params.LoadLocations);
}

/// Returns the owner of the troops, or nothing if they belong to several players.
std::optional<int64_t> TroopInSectorItemContext::GetCommonOwner() const {
    using enum TroopsFilterCategories;
    const bool isCommon = _filter == AllFriendly || _filter == AllUnitsInEmitter || _filter == AllUnitsInAllianceCity;
    return isCommon ? std::nullopt : std::optional(_ownerId);
}

TroopsFilterSettings TroopInSectorItemContext::GetSettings(std::optional<int64_t> ownerId) const {
    if (_slotId) return TroopsFilterSettings::TowerSlot(ownerId, _targetId, _slotId, _unitId, _order);
    if (_isJointAttack) return TroopsFilterSettings::CooperativeAttack(ownerId, _targetId, _unitId, _attackId, _order);
    return TroopsFilterSettings::ComplexSetting(ownerId, _targetId, _unitId, MapObjectTypeId::UserOrLocation, _order);
}

/// Opens the screen that fits these troops: their march, their list, or the screen that sends them.
void TroopInSectorItemContext::OnOpenCallback() {
    if (!_isClickable) return;
    if (UsageTypeId == static_cast<int32_t>(Usage::UnitInfo) && !_unitId)
        return AppViewModel::Forms()->Open(FormType::CommandCenter,
                                           New<CommandCenterState>(CommandCenterTab::MovingUnits));
    const bool isAtMine = _location && _location->IsDynamicMine();
    if (_filter == TroopsFilterCategories::ThisUserInOtherSector && _unitId && !isAtMine)
        return OpenTroopsSendingForm();
    if (_filter == TroopsFilterCategories::AllyUnitInExternalBuilding)
        return CanSendHome ? OnReturnAllyTroops() : ReturnTroopsFromExternalBuilding();
    const auto state = New<TroopsInfoState>(GetSettings(GetCommonOwner()), _filter);
    state->TurnOnDropDownFilter = _filter == TroopsFilterCategories::AllFriendly;
    state->DynamicLocationNote = _location;
    AppViewModel::Forms()->Open(FormType::TroopsInfo, state);
}

/// Opens the screen that sends these troops.
void TroopInSectorItemContext::OpenTroopsSendingForm() {
    const auto state = New<TroopsSendingState>(
        _slotId
            ? TroopsFilterSettings::TowerSlot(_ownerId, _targetId, _slotId, {}, _order)
            : TroopsFilterSettings::ComplexSetting(_ownerId, _targetId, {}, MapObjectTypeId::UserOrLocation, _order),
        _filter);
    const auto target = _ownerId == AppModel::UserId() && _targetId > 0 ? AppModel::UserNotes()[_targetId] : nullptr;
    if (target) return TroopsSendingHelper::OpenTroopsSending(_order, target, state);
    if (TroopsSendingHelper::IfUserOnMap()) TroopsSendingHelper::Open(state);
}

void TroopInSectorItemContext::OnSendTroops(int32_t order) {
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(AppModel::UserId(), {}, static_cast<TroopsOrderId>(order)),
        _filter);
    state->ResetCamera = true;
    TroopsSendingHelper::Open(state);
}

void TroopInSectorItemContext::OnReturnAllyTroops() {
    TroopsSendingHelper::Open(New<TroopsSendingState>(
        TroopsFilterSettings::ReturnAlly(GetCommonOwner(), _externalSlotId, TroopsOrderId::Return),
        _externalSlotId ? TroopsFilterCategories::AllyUnitInExternalBuilding : TroopsFilterCategories::AllyUnit));
}

/// Opens the screen that calls the player's troops home from a building outside a base.
void TroopInSectorItemContext::ReturnTroopsFromExternalBuilding() {
    if (!_externalSlotId || !Features()->ExternalSlots->BuildingsEnabled()) return;
    Ref<MapPos> pos;
    if (_targetId == AppModel::UserId()) {
        const auto slot = AppModel::ReadUserOrUseCurrent().ExternalBuildings().GetSlotById(*_externalSlotId);
        if (slot) pos = slot->Pos;
    } else if (const auto note = AppModel::UserNotes()[_targetId]; note && note->ExternalSlots) {
        const auto slot = note->ExternalSlots.FirstOrDefault(
            [&](const Ref<ExternalSlotNote>& each) { return each->SlotId == *_externalSlotId; });
        if (slot) pos = slot->MapPos;
    }
    if (!pos) return;
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ExternalBuildingSlot(AppModel::UserId(), _targetId, _externalSlotId, pos,
                                                   TroopsOrderId::Reinforcement, {}),
        TroopsFilterCategories::AllyUnitInExternalBuilding);
    TroopsSendingHelper::Open(state);
}

void TroopInSectorItemContext::OnReturnCoopAttackTroops() {
    if (CanRemove)
        Ask(Warning(Localized("popup-alert-removeForeignTroopsFromJointAttack")),
            New<ExcludeUserFromAttackCmd>(_targetId, *_attackId, _ownerId));
}

}
