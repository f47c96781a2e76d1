#include "screens/troops/commandcenter/TroopInSectorItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/MapPos.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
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

namespace vantrel {

VANTREL_TYPE(TroopInSectorItemContext, Context,
    FIELD(IsFirstInList), FIELD(CanHide), FIELD(CanLeaveBunker), FIELD(CanSendHome), FIELD(CanRecall),
    FIELD(CanRemove), FIELD(UsageTypeId), FIELD(Title), FIELD(Text), FIELD(Generals), FIELD(Info),
    FIELD(TroopsParameters), FIELD(GeneralHeaderParameters), FIELD(TroopsContext), METHOD(OnOpenCallback),
    METHOD(OnSendTroops), METHOD(OnReturnAllyTroops), METHOD(OnReturnCoopAttackTroops))

using Usage = TroopInSectorItemParams::UsageType;

std::optional<int64_t> TroopInSectorItemContext::KeyOf(const Params& params) {
    return params.CurrentUnit ? std::optional(params.CurrentUnit->UnitId) : std::nullopt;
}

/// Shows one row in a list of troops: its title, its generals, its troops and their power, and buttons for what the
/// player can do with them.
void TroopInSectorItemContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& unit = params.CurrentUnit;
    SetIds(user, params);
    TroopsParameters->ResetParams();
    ShowGenerals(user, unit);
    ShowContent(user, params);
    Title.Set(UnitHelper::GetHeaderText(_filter));
    IsFirstInList.Set(params.IsFirstInList);
    UsageTypeId.Set(params.ItemUsageType);
    _isClickable = !params.IsUnclickable;
    ShowActions(user, params);

    const auto& total = params.TroopsParameters;
    const auto& payload = unit ? unit->TroopsPayload : nullptr;
    // A row without a unit shows all troops of a category, for example all troops in the bunker. They are in `total`.
    Dictionary<int32_t, int64_t> troops;
    if (payload && payload->Troops)
        troops = payload->Troops->CountByType;
    else if (!unit && total)
        troops = total->Troops;
    const bool isForeign = unit && unit->OwnerUserId != user.Id();
    TroopsContext->Set(user, troops, {.OwnerType = isForeign ? TroopsOwnerType::Foreign : TroopsOwnerType::Own,
                                      .FilterCategory = _filter});
    ShowTotal(user, total);
}

/// Stores the ids of the troops' unit and place, because the row's buttons need them later. `ShowContent` stores the
/// ids of the owner and the target.
void TroopInSectorItemContext::SetIds(const UserReadGuard& user, const Params& params) {
    const auto& unit = params.CurrentUnit;
    _filter = params.Filter;
    _attackId = params.CooperativeAttackId;
    _towerSlotId = params.UnitsSlot ? std::optional(params.UnitsSlot->SlotId) : std::nullopt;
    _outpostSlotId = unit ? unit->TargetExternalSlotId : std::nullopt;
    _unitId = unit ? std::optional(unit->UnitId) : std::nullopt;
    _isJointAttack = unit && (unit->CooperativeAttackId || (unit->TroopsPayload && unit->TroopsPayload->HasSupport()));
    _location = unit && unit->TargetIsLocation() ? AppModel::LocationNotes()[unit->TargetLocationId()] : nullptr;
    _targetType = MapObjectTypeId::UserOrLocation;
    const bool isOwn = unit && unit->OwnerUserId == user.Id();
    // The player's own troops defend the place where they are, so their order is `Reinforcement`.
    _order = isOwn ? TroopsOrderId::Reinforcement : UnitHelper::GetTroopsOrderIdByFilter(_filter);
}

/// Shows the names and levels of the generals who lead the troops. `unit` can be null.
void TroopInSectorItemContext::ShowGenerals(const UserReadGuard& user, const Ref<Unit>& unit) {
    auto generals = List<String>::New();
    if (unit)
        for (const auto& general : GeneralsHelper::GetGeneralsOf(user, {unit}))
            generals.Add(Localized("forms-battleResultForm-general", GeneralsHelper::GetGeneralName(general->TypeId),
                                   general->Level));
    Generals.Set(String::Join(", ", generals));
}

/// Shows the main part of the row. It depends on `ItemUsageType`:
/// - `EmptyUnitInfo` and `WarningMessage`: only a message, for example that there are no troops.
/// - `GeneralInfo`: the title above all troops of a category, for example "Troops in the Bunker".
/// - `UnitInfo`: the troops of one player.
/// - All other types are for slots of a tower. They have no text here.
void TroopInSectorItemContext::ShowContent(const UserReadGuard& user, const Params& params) {
    Text.Set("");
    if (params.ItemUsageType == Usage::EmptyUnitInfo || params.ItemUsageType == Usage::WarningMessage) {
        Text.Set(UnitHelper::GetUnitEmptyText(_filter, params.IsFirstInList));
    } else if (params.ItemUsageType == Usage::GeneralInfo) {
        // 0 means that the troops belong to several players.
        _ownerId = _filter == TroopsFilterCategories::AllFriendly ? 0 : user.Id();
        _targetId = params.TargetId;
        Text.Set(UnitHelper::GetItemGeneralTitle(_filter));
        Info->Set(user,
                  TroopsFilterSettings::ComplexSetting(_ownerId, _targetId, _unitId, _targetType, TroopsOrderId::All),
                  _filter, params.LoadLocations);
    } else if (params.ItemUsageType == Usage::UnitInfo) {
        SetUnitInfo(user, params);
    }
}

/// Decides which buttons the row has. The player can move their own troops into the bunker or out of it, and call them
/// back from other places. The player can also send helping troops of allies home, and remove allies from a joint
/// attack that the player has started.
void TroopInSectorItemContext::ShowActions(const UserReadGuard& user, const Params& params) {
    const auto& total = params.TroopsParameters;
    const bool canUseBunker = user.Sector().HasActiveBunker() && total && total->Troops &&
                              total->Troops.Any([](const auto& troops) { return troops.Value > 0; });
    CanHide.Set(canUseBunker && _filter == TroopsFilterCategories::ThisUserAll);
    CanLeaveBunker.Set(canUseBunker && _filter == TroopsFilterCategories::ThisUserInBunker);

    const auto& unit = params.CurrentUnit;
    // The button for calling troops back lets the player select some of them. All troops leave a dynamic mine together,
    // so the button is hidden there.
    const bool isAtDynamicMine = _location && _location->IsDynamicMine();
    const bool isAtOtherPlace = (_filter == TroopsFilterCategories::ThisUserInOtherSector && !isAtDynamicMine) ||
                                _filter == TroopsFilterCategories::AllyUnitInExternalBuilding;
    const bool isOwnUnit = unit && unit->OwnerUserId == user.Id();
    // `GeneralInfo` rows are garrisons of the player's outposts. An outpost has its own button to call them back.
    const bool needsButton = params.ItemUsageType == Usage::UnitInfo;
    CanRecall.Set(_isClickable && isAtOtherPlace && isOwnUnit && needsButton);
    const bool areHelpingTroops = unit && unit->OwnerUserId != user.Id() && unit->TargetUserId == user.Id();
    CanSendHome.Set(_filter == TroopsFilterCategories::AllyUnit ||
                    (_filter == TroopsFilterCategories::AllyUnitInExternalBuilding && areHelpingTroops));
    CanRemove.Set(areHelpingTroops && _attackId);
}

/// Shows the number and the power of all troops in `total`. These are either several units, or the troops of a category
/// by type. Shows nothing if `total` is null.
void TroopInSectorItemContext::ShowTotal(const UserReadGuard& user,
                                         const std::optional<Params::GeneralTroopsParameters>& total) {
    if (!total) return GeneralHeaderParameters->ResetParams();
    if (total->Units) return GeneralHeaderParameters->Set(user, total->Units, _filter);
    auto defenceBonuses = TroopsBonusType::ActiveGeneralsBonus;
    // The VIP bonus strengthens the defence of the base, but not the defence of outposts.
    if (_filter != TroopsFilterCategories::AllyUnitInExternalBuilding)
        defenceBonuses |= TroopsBonusType::VipSectorDefenceBonus;
    GeneralHeaderParameters->Set(user,
                                 {.Troops = total->Troops,
                                  .TroopsPlaceType = _filter,
                                  .OwnerType = total->Owner,
                                  .Power = {.DefParams = {.BonusType = defenceBonuses},
                                            .ReconParams = {.BonusType = TroopsBonusType::ActiveGeneralsBonus}}});
}

/// Shows the troops of a single player, and where they are. A tower can have slots, and each slot contains the troops
/// of one player. If the client doesn't know the troops in a slot, shows only their owner.
void TroopInSectorItemContext::SetUnitInfo(const UserReadGuard& user, const Params& params) {
    const auto& unit = params.CurrentUnit;
    auto order = TroopsOrderId::Reinforcement;
    if (unit) {
        _ownerId = unit->OwnerUserId;
        _targetId = unit->TargetUserId;
        _targetType = unit->TargetTypeId;
        if (unit->TroopsPayload) order = unit->TroopsPayload->Order;
        ShowPowerOf(user, *unit);
    } else {
        // The client doesn't know the troops in this slot of a tower. If they belong to another player, the server
        // hides them. If they belong to the player, they haven't arrived yet.
        const auto slotOwner = params.UnitsSlot ? params.UnitsSlot->UserId : std::nullopt;
        Text.SetLocalizedValue(slotOwner && *slotOwner != user.Id() ? "forms-commandCenter-troopsNotSeen"
                                                                    : "forms-commandCenter-movingUnits-there");
        if (!slotOwner) return;
        _targetId = params.TargetId;
        _ownerId = *slotOwner;
    }
    // For allied troops, show the ally's base, from which they came.
    const int64_t shownPlace = UnitHelper::IsAllyTroopsCategory(_filter) ? _ownerId : _targetId;
    auto settings = TroopsFilterSettings::ComplexSetting(_ownerId, shownPlace, _unitId, _targetType, order);
    settings.ExternalSlotId = _outpostSlotId;
    Info->Set(user, settings, _filter, params.LoadLocations);
}

/// Shows the number and the power of the troops in a unit. Does nothing if the unit has no troops.
void TroopInSectorItemContext::ShowPowerOf(const UserReadGuard& user, const Unit& unit) {
    const auto& payload = unit.TroopsPayload;
    if (!payload || !payload->Troops) return;
    const bool isOwn = unit.OwnerUserId == user.Id();
    TroopsPower power;
    // Outposts give their troops no bonuses. For troops of other players, the bonuses aren't known.
    const bool hasBonuses = isOwn && !_outpostSlotId;
    if (hasBonuses)
        power = TroopsParametersHelper::GetPowerParams(
            user, _order, _targetId, _targetType,
            payload->GeneralsSquad ? user.Generals().Get(payload->GeneralsSquad->GeneralIds) : nullptr);
    // Troops wait for a joint attack in the base of the player who has started it. The server has already calculated
    // their power, so show the server's values.
    const auto knownPower = unit.TargetIsUser()
                                ? CooperativeAttacksHelper::GetTotalPowerParams(user, _targetId, _ownerId, _attackId)
                                : std::nullopt;
    TroopsParameters->Set(user,
                          {.Troops = payload->Troops->CountByType,
                           .TroopsPlaceType = _filter,
                           .OwnerType = isOwn ? TroopsOwnerType::Own : TroopsOwnerType::Foreign,
                           .Power = power},
                          knownPower);
}

/// Returns the owner of the troops, or null if they belong to several players.
std::optional<int64_t> TroopInSectorItemContext::GetSingleOwner() const {
    using enum TroopsFilterCategories;
    const bool hasSeveralOwners =
        _filter == AllFriendly || _filter == AllUnitsInTower || _filter == AllUnitsInAllianceCity;
    return hasSeveralOwners ? std::nullopt : std::optional(_ownerId);
}

TroopsFilterSettings TroopInSectorItemContext::GetSettings(std::optional<int64_t> ownerId) const {
    if (_towerSlotId) return TroopsFilterSettings::TowerSlot(ownerId, _targetId, _towerSlotId, _unitId, _order);
    if (_isJointAttack) return TroopsFilterSettings::CooperativeAttack(ownerId, _targetId, _unitId, _attackId, _order);
    return TroopsFilterSettings::ComplexSetting(ownerId, _targetId, _unitId, MapObjectTypeId::UserOrLocation, _order);
}

/// Opens another screen when the player taps the row:
/// - If the troops are still on their way: the player's marches.
/// - If the troops can be sent home from a place outside the base: the screen that sends them home.
/// - Otherwise: a list of the troops.
void TroopInSectorItemContext::OnOpenCallback() {
    if (!_isClickable) return;
    // While troops are on their way to a tower, their row has no unit.
    const bool isOnTheWay = UsageTypeId == Usage::UnitInfo && !_unitId;
    if (isOnTheWay) return AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    if (_filter == TroopsFilterCategories::AllyUnitInExternalBuilding)
        return CanSendHome ? OnReturnAllyTroops() : ReturnTroopsFromExternalBuilding();
    if (CanRecall) return OpenTroopsSendingForm();
    const auto state = New<TroopsInfoState>(GetSettings(GetSingleOwner()), _filter);
    state->TurnOnDropDownFilter = _filter == TroopsFilterCategories::AllFriendly;
    state->DynamicLocationNote = _location;
    AppViewModel::Forms()->Open(state);
}

/// Opens the screen where the player selects which of these troops return home. The rules for novices don't apply,
/// because nobody is attacked.
void TroopInSectorItemContext::OpenTroopsSendingForm() {
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    const auto settings = _towerSlotId ? TroopsFilterSettings::TowerSlot(_ownerId, _targetId, _towerSlotId, {}, _order)
                                       : TroopsFilterSettings::ComplexSetting(_ownerId, _targetId, {},
                                                                              MapObjectTypeId::UserOrLocation, _order);
    TroopsSendingHelper::Open(New<TroopsSendingState>(settings, _filter));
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
        TroopsFilterSettings::ReturnAlly(GetSingleOwner(), _outpostSlotId, TroopsOrderId::Return),
        _outpostSlotId ? TroopsFilterCategories::AllyUnitInExternalBuilding : TroopsFilterCategories::AllyUnit));
}

/// Opens the screen where the player calls their troops home from an outpost. Does nothing if the position of the
/// outpost isn't known.
void TroopInSectorItemContext::ReturnTroopsFromExternalBuilding() {
    if (!_outpostSlotId || !Features()->ExternalSlots->BuildingsEnabled()) return;
    Ref<MapPos> pos;
    if (_targetId == AppModel::UserId()) {
        const auto slot = AppModel::ReadUser().ExternalBuildings().GetSlotById(*_outpostSlotId);
        if (slot) pos = slot->Pos;
    } else if (Ref<const ExternalSlotNote> slot;
               AppModel::UserNotes().TryGet(MapId(_targetId, *_outpostSlotId), slot)) {
        pos = slot->MapPos;
    }
    if (!pos) return;
    // `Reinforcement` is the order that the troops have now, not a new one. The screen sends troops of the category
    // `AllyUnitInExternalBuilding` home, because they can do nothing else.
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ExternalBuildingSlot(AppModel::UserId(), _targetId, _outpostSlotId, pos,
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
