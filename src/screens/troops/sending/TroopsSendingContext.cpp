#include "screens/troops/sending/TroopsSendingContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/config/TroopsGroupId.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitSendCmd.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/TroopsDispatch.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

static constinit Logger Log("TroopsSendingContext");

VANTREL_TYPE(TroopsSendingContext, FormContextBase, nullptr,
    FIELD(Header), FIELD(SectorTroopsInfo), FIELD(BunkerTroopsInfo), FIELD(ResetVloc), FIELD(Selection),
    FIELD(CanSelectAll), FIELD(ShowTroopsSelection), FIELD(BattlesParameters), FIELD(Bonus), FIELD(GeneralControl),
    FIELD(DynamicMineInfo), FIELD(PriorityResources), FIELD(FutureAbilitiesControl), FIELD(AreFutureAbilitiesAvailable),
    FIELD(TroopsTitle), FIELD(ButtonText), FIELD(IsAnybodyChosen), FIELD(LockSendButton), FIELD(IsLoading),
    FIELD(MissileWarningText), FIELD(SettlementText), FIELD(ShowMissileComboWarning), FIELD(CooperativeAttackLeftTime),
    FIELD(IsNotEnoughTime), METHOD(OnClickSendTroops))

using Helper = TroopsSendingHelper;
using enum TroopsFilterCategories;

bool TroopsSendingContext::IsBunker() const { return Helper::IsBunkerFunctionality(Settings().OrderId, Category()); }
bool TroopsSendingContext::IsOwn() const { return Settings().OwnerId == AppModel::UserId(); }

void TroopsSendingContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.EnableForPower(user);
    if (!CurrentState || !Settings().CooperativeAttackId) return;
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

void TroopsSendingContext::OnEnabled() {
    LockSendButton.Set(false);
    FormContext::OnEnabled();
}

/// Shows the target, the order and the troops that the player can send.
void TroopsSendingContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return Log.Error("Cannot initialize TroopsSending, wrong state.");
    const auto& settings = Settings();
    if (CooperativeAttacksHelper::CheckIfAttackDisappeared(user, settings.TargetId, settings.CooperativeAttackId))
        return Close();
    if (LockSendButton || IsBusy) return;
    if (!settings.TargetId || !settings.OwnerId) return Log.Error("TroopsSendingContext: Required data missing");

    const auto order = settings.OrderId;
    const auto& mine = *CurrentState->MineInfo;
    const bool isForward = Helper::GetDirectionType(Category());
    const Ref held(this);
    auto header = TroopsFilterSettings::ComplexSetting(settings.OwnerId,
                                                       Category() == AllyUnit ? settings.OwnerId : settings.TargetId,
                                                       settings.UnitId, settings.MapObjTypeId, order);
    header.CooperativeAttackId = settings.CooperativeAttackId;
    // For the player's own troops, show the outer building instead of its owner's base.
    if (settings.OwnerId == user.Id()) header.ExternalSlotId = settings.ExternalSlotId;
    Header->Set(user, header, AllFriendly, [held] { LocationsHelper::LoadNotes(held, held->IsLoading); });
    BattlesParameters->Set(GetMarch());
    Bonus->Set(isForward ? order : TroopsOrderId::Return, GetMarch().TargetId);
    PriorityResources->Set(Helper::IsRobberyOfPlayer(order, settings.MapObjTypeId, *settings.TargetId));
    DynamicMineInfo->Set(user, CurrentState->MineInfo, order, settings.OwnerId);
    BunkerTroopsVisibility.Set(Helper::AreBunkerTroopsNecessaryToShow(Category(), order));

    HelpText.SetLocalizedValue(mine.FormState == TroopsSendingFormStates::FirstState
                                   ? "controls-wizardPopup-troopsSending-dynamicMine-attack"
                                   : "");
    TitleText.SetLocalizedValue(
        TroopsLocalizationHelper::GetOrderIdTitle(order, settings.MapObjTypeId, IsOwn(),
                                                  settings.CooperativeAttackId.has_value(), isForward, mine.FormState));
    ButtonText.SetLocalizedValue(order == TroopsOrderId::MissileStrike ? "forms-troopsSending-launchMissiles"
                                 : isForward                           ? "forms-common-buttonSendTroops"
                                 : IsOwn()                             ? "forms-common-buttonReturnTroops"
                                             : "forms-commandCenter-tabAtBase-buttonToHome");
    TroopsTitle.SetLocalizedValue(TroopsLocalizationHelper::GetTroopsInfoTitle(
        Category(), nullptr, settings.TargetId, Category() == ThisUserInOtherSector && mine.IsDynamicMine));
    MissileWarningText.Set("");
    if (order == TroopsOrderId::MissileStrike)
        MissileWarningText.SetFormat(Rules(user).IsOnlyHiddenMissilesAllowed() ? "{0} {1}" : "{0}",
                                     Localized("forms-troopsSending-missilesCancelWarning"),
                                     Localized("forms-troopsSending-missiles-allyWarning"));
    const auto place =
        order == TroopsOrderId::Occupation ? AppModel::LocationNotes()[std::abs(*settings.TargetId)] : nullptr;
    if (place && place->IsMine() && !place->IsDynamicMine())
        SettlementText.SetLocalizedValue(
            "forms-troopsSending-settlementBrings",
            FormatHelper::Amount(std::ceil(AppModel::LocationNotes().GetMineResourcePerHour(*place))));
    else
        SettlementText.Set("");
    SetTroops(user);
    CanSelectAll.Set(!BattlesParameters->IsPowerLimitReached && order != TroopsOrderId::MissileStrike);
    ShowTroopsSelection.Set(CanSelectAll && Category() != AllyUnit && Category() != ThisUserInBunker);
    const bool shouldResetCamera = std::exchange(CurrentState->ResetCamera, false);
    if (shouldResetCamera) ResetVloc.Set();
    if (settings.CooperativeAttackId) RefreshOnNormalized(user);
}

/// Updates the time that is left to join the joint attack.
void TroopsSendingContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        *Settings().TargetId, *Settings().CooperativeAttackId);
    if (!attack) return MarkAsDirty();
    const auto left = attack->DepartureTime - user.Normalization().Time();
    CooperativeAttackLeftTime.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::Full));
    IsNotEnoughTime.Set(Known(BattlesParameters->TroopsTravelTime()) > left);
}

/// Describes the planned march: from where, to where and with which order.
TroopsBattlePrametersContext::March TroopsSendingContext::GetMarch() const {
    const auto& settings = Settings();
    const bool isReturn = settings.OrderId == TroopsOrderId::Return;
    return {.Order = settings.OrderId,
            .TargetType = settings.MapObjTypeId,
            .TargetId = isReturn ? *settings.OwnerId : *settings.TargetId,
            .StartId = isReturn ? *settings.TargetId : *settings.OwnerId,
            .OwnerId = *settings.OwnerId,
            .TargetExternalSlotId = settings.ExternalSlotId,
            .TargetPosition = settings.TargetPosition,
            .IsBunker = IsBunker(),
            .IsDynamicMine = CurrentState->MineInfo->IsDynamicMine};
}

/// Lists the troops that can go: those in the base and, for some orders, those in the bunker.
void TroopsSendingContext::SetTroops(const UserReadGuard& user) {
    const auto& settings = Settings();
    const auto order = settings.OrderId;
    List<TroopsKindId> kinds{TroopsKindId::All};
    if (order == TroopsOrderId::Intelligence) kinds = {TroopsKindId::Recon};
    if (CurrentState->MineInfo->FormState == TroopsSendingFormStates::FirstState)
        kinds = {TroopsKindId::Attacking, TroopsKindId::Defensive};
    const auto ofKinds = [&](const Dictionary<int32_t, int64_t>& troops) {
        auto result = Dictionary<int32_t, int64_t>::New();
        for (const auto kind : kinds)
            for (const auto& [typeId, count] : Helper::GetTroopsByKindId(troops, kind, false))
                result.Set(typeId, count);
        Rules(user).FilterFutureTroops(result);
        return result;
    };
    auto sector = ofKinds(TroopsFilterHelper::GetFilteredTroops(user, Category(), settings));
    if (Rules(user).IsOnlyHiddenMissilesAllowed()) sector = TroopsFilterHelper::FilterHiddenMissileTroops(sector);
    Dictionary<int32_t, int64_t> bunker;
    if (BunkerTroopsVisibility) bunker = ofKinds(TroopsFilterHelper::GetFilteredTroops(user, ThisUserInBunker, {}));
    const bool hasFuture =
        !TroopsFilterHelper::FilterFutureTroops(Helper::AddTwoDictionaries(sector, bunker)).IsNullOrEmpty();
    AreFutureAbilitiesAvailable.Set(hasFuture && !IsBunker() && !(order == TroopsOrderId::Return && !IsOwn()) &&
                                    Rules(user).GetAbilityEvent() != SpecialAbilityEvent::FutureInfestation);

    const Ref held(this);
    TroopsContext::Params params{
        .KindIdTypes = kinds,
        .UsageType = TroopsUsageType::Selectable,
        .OwnerType = IsOwn() ? TroopsOwnerType::Own : TroopsOwnerType::Foreign,
        .FilterCategory = Category(),
        .OrderId = order,
        .Power = Rules(user).GetPower(),
        .OnChangeCountAction = [weak = Weak<TroopsSendingContext>(held)](const UserReadGuard& user, int32_t typeId,
                                                                         int64_t count, bool isBunker) {
            if (const auto self = weak.Lock()) self->Selection->UpdateSelection(user, typeId, count, isBunker);
        }};
    SectorTroopsInfo->Set(user, sector, params);
    if (Rules(user).GetAbilityEvent() == SpecialAbilityEvent::FutureInfestation)
        SectorTroopsInfo->EmptyText.SetLocalizedValue("forms-troopsSending-empty-infestation");
    params.TroopsLocationType = TroopsLocationType::Bunker;
    params.FilterCategory = ThisUserInBunker;
    BunkerTroopsInfo->Set(user, bunker, params);

    auto preferred = List<TroopsKindId>{TroopsKindId::Attacking, TroopsKindId::Defensive};
    if (order == TroopsOrderId::MissileStrike || order == TroopsOrderId::Bunker ||
        !Helper::GetDirectionType(Category()))
        preferred = {TroopsKindId::All};
    if (order == TroopsOrderId::Intelligence) preferred = {TroopsKindId::Recon};
    const auto listOf = [weak = Weak<TroopsSendingContext>(held)](bool isBunker) {
        const auto self = weak.Lock();
        return self ? Ref<TroopsContext>(isBunker ? self->BunkerTroopsInfo : self->SectorTroopsInfo) : nullptr;
    };
    Selection->Set(
        user,
        {.State = CurrentState,
         .AllSectorTroops = sector,
         .AllBunkerTroops = bunker,
         .IgnoreConsumptionLimit = IsBunker(),
         .RequireAutoSelection =
             user.Experience().Level() <= StaticData::Current()->UserLevelData->AutoSelectUnitsLevelRange &&
             CurrentState->MineInfo->FormState == TroopsSendingFormStates::Usual,
         .SelectionOrder = preferred,
         .OnManualSelection =
             [listOf](const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts, bool isBunker) {
                 if (const auto list = listOf(isBunker)) list->SelectCustomTroops(user, counts);
             },
         .OnParametersRefreshRequired =
             [weak = Weak<TroopsSendingContext>(held)](const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                                       const Ref<Troops>& bunkerTroops, double consumption) {
                 if (const auto self = weak.Lock()) self->RefreshParameters(user, payload, bunkerTroops, consumption);
             }});
}

/// Updates everything that depends on the selected troops: power, upkeep, general and abilities.
void TroopsSendingContext::RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                             const Ref<Troops>& bunkerTroops, double consumption) {
    CurrentState->SelectedSectorTroopsPayload = payload;
    CurrentState->SelectedBunkerTroops = BunkerTroopsVisibility ? bunkerTroops : nullptr;
    const auto all = Helper::GetGeneralSelectedTroopspayload(payload, bunkerTroops);
    IsAnybodyChosen.Set(all->HasGenerals() || !all->Troops->IsEmpty());
    BunkerTroopsInfo->ShareSupport(
        bunkerTroops->CountByType,
        SectorTroopsInfo->ShareSupport(payload->Troops->CountByType, all->Troops->CountByType));
    const auto mine = Helper::GetDynamicMineParameters(user, *CurrentState->MineInfo);
    const Ref held(this);
    // Troops that join an attack first go to the player who started it. A planned attack waits until all troops have
    // gathered, including those from the bunker.
    const bool isJoining = Settings().CooperativeAttackId.has_value();
    if (isJoining) all->Order = TroopsOrderId::Reinforcement;
    BattlesParameters->RefreshParameters(
        user, {.Payload = all,
               .HasBunkerTroops = !bunkerTroops->IsEmpty() && (isJoining || !Settings().IsCooperativeAttack),
               .Consumption = consumption,
               .ConsumptionLimit = Rules(user).GetConsumptionLimit(),
               .Power = Rules(user).GetPower(),
               .ResourceCount = mine.ResourceCount,
               .MiningSpeed = mine.Speed,
               .ResourceType = mine.ResourceType,
               .LoadLocations = [held] { LocationsHelper::LoadNotes(held, held->IsLoading); }});
    DynamicMineInfo->SetTroops(user, Helper::SubstractDictionaries(Selection->Pool(), all->Troops->CountByType));
    SetGeneralControl(user);
    if (AreFutureAbilitiesAvailable)
        FutureAbilitiesControl->Set(user, Settings(), Rules(user).GetAbilityEvent(), all->Troops->CountByType);
    if (Settings().OrderId != TroopsOrderId::MissileStrike) return;
    ShowMissileComboWarning.Set(TroopsDispatch::MixesMissiles(payload));
    RestrictMissiles();
}

/// Limits the selection to the missiles that one strike can have.
void TroopsSendingContext::RestrictMissiles() {
    const auto items = SectorTroopsInfo->Items();
    const int64_t total = items.Sum(&TroopItemContext::SelectedQuantity);
    const int64_t room = Features()->Unit->MaximumMissileStrikeCapacity - total;
    const auto missiles = AppModel::ReadUserOrUseCurrent().Troops().GetMissiles();
    for (const auto& item : items)
        if (missiles) item->Restrict(std::min(item->SelectedQuantity() + room, missiles->Get(item->TypeId())));
}

/// Shows the general who goes with the troops, if one may go.
void TroopsSendingContext::SetGeneralControl(const UserReadGuard& user) {
    const auto& settings = Settings();
    // Allied troops return home with their generals.
    List<Ref<Unit>> units;
    if (settings.TargetId == user.Id() && settings.OrderId == TroopsOrderId::Return)
        units = TroopsFilterHelper::GetFilteredUnits(user, Category(), settings);
    const bool isAvailable = (units && units.Any(UnitIs::OwnGenerals)) || Rules(user).MayHaveGeneral();
    if (!Features()->Generals->Enabled || !isAvailable) return GeneralControl->Set(user, {});
    const auto& payload = CurrentState->SelectedSectorTroopsPayload;
    std::optional<int64_t> general;
    if (payload && payload->HasNonSupportGenerals()) general = payload->GeneralsSquad->GeneralIds[0];
    const Ref held(this);
    GeneralControl->Set(
        user, GeneralSelectContext::Params{CurrentState, general, units,
                                           [weak = Weak<TroopsSendingContext>(held)](std::optional<int64_t> id) {
                                               const auto self = weak.Lock();
                                               if (!self || !self->CurrentState->SelectedSectorTroopsPayload) return;
                                               self->CurrentState->SelectedSectorTroopsPayload->GeneralsSquad =
                                                   id ? New<GeneralsSquad>(List<int64_t>{*id}) : nullptr;
                                               self->MarkAsDirty();
                                           }});
}

/// Checks whether the selected troops can be sent, and tells the player the reason if they can't.
bool TroopsSendingContext::ValidateTroops() {
    if (!AppModel::IsActive() || !CurrentState || LockSendButton || IsBusy) return false;
    const auto& settings = Settings();
    const auto& payload = CurrentState->SelectedSectorTroopsPayload;
    const auto& bunker = CurrentState->SelectedBunkerTroops;
    if (!settings.TargetId || !settings.OwnerId || !payload) {
        Log.Error("TroopsSendingContext: Required data missing");
        return false;
    }
    if (!Helper::IfUserOnMap()) return false;
    payload->PrioritizedRobberyResourceType = PriorityResources->PrioritizedResourceTypeId();
    const bool isPlayer = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation && *settings.TargetId >= 1;
    if (const auto note = isPlayer ? AppModel::UserNotes()[*settings.TargetId] : nullptr; note && !note->MapPos) {
        ShowMessage("common-alerts-TargetIsNotPlacedOnMap");
        return false;
    }
    const auto user = AppModel::ReadUserOrUseCurrent();
    // The general may have died since the player chose them.
    const auto hasFallen = [&](int64_t id) {
        const auto general = user.Generals().Get(id);
        return general && general->IsDead();
    };
    if (IsOwn() && payload->HasGenerals() && payload->GeneralsSquad->GeneralIds.Any(hasFallen)) {
        payload->GeneralsSquad = nullptr;
        MarkAsDirty();
        ShowMessage("errorCodes-generalDead");
        return false;
    }
    if (settings.OrderId == TroopsOrderId::Bunker && !TroopsHelper::ValidateTroopsPowerLimit(user, payload->Troops)) {
        Helper::OnPowerLimitWasReached(user);
        return false;
    }
    if (SectorTroopsInfo->IsEmpty && Selection->Pool().IsNullOrEmpty() && !payload->HasGenerals()) {
        AppViewModel::Dialogs()->OpenMessageBox(SectorTroopsInfo->EmptyText);
        return false;
    }
    if (!payload->HasGenerals() && !Helper::CheckTroopsSelection(payload, bunker)) return false;
    if (!TroopsHelper::ValidateTroopsCapacityLimit(payload->Troops, payload->Order)) {
        Helper::OnCapacityLimitWasReached();
        return false;
    }
    if (Rules(user).IsConsumptionExceeded()) return false;
    if (ShieldHelper::IsAggressiveOrder(payload->Order) && !Helper::CheckReconSelectionForAttack(payload, bunker))
        return false;
    if (CurrentState->MineInfo->FormState == TroopsSendingFormStates::Usual) return true;
    if (BattlesParameters->Capacity < 1) {
        ShowMessage("forms-troopsSending-lowCapacity");
        return false;
    }
    return Helper::ValidateDynamicMineHarvestAmount(user, *CurrentState->MineInfo);
}

/// Sends the selected troops after all checks. Asks first if a general would stay behind alone.
void TroopsSendingContext::OnClickSendTroops() {
    if (!ValidateTroops()) return;
    const auto army = New<TroopsDispatch>(*CurrentState);
    const auto send = [self = Ref(this), army] { army->Confirm([self, army] { self->Send(army); }); };
    const bool leavesGeneral = GeneralControl->IsAvailable && !GeneralControl->IsSelected &&
                               Selection->IsAllSectorSelected &&
                               (Category() == ThisUserInOtherSector || Category() == AllyUnit);
    leavesGeneral ? vantrel::Ask(Localized("common-alerts-generalIsNotSelect"), send) : send();
}

/// Sends the troops with the command that fits: return from a tower, joint attack or ordinary march.
void TroopsSendingContext::Send(const Ref<TroopsDispatch>& army) {
    const auto& settings = army->Settings;
    if (army->TroopsPayload->Order == TroopsOrderId::Return && settings.TowerUnitSlotId)
        return Execute(New<ReturnUnitFromTowerSlotCmd>(std::abs(*settings.TargetId), *settings.TowerUnitSlotId,
                                                       army->TroopsPayload, false),
                       {this, &TroopsSendingContext::OnSent});
    if (settings.CooperativeAttackId) return JoinAttack(army);
    SendUnit(army->Send());
}

void TroopsSendingContext::SendUnit(const Ref<UnitSendCmd>& cmd) {
    Execute(cmd->IfError({this, &TroopsSendingContext::GoBack}), [self = Ref(this)](const Ref<UnitSendCmd>& sent) {
        self->OnSent();
        if (const auto& unit = sent->Response()->Value) FutureCityAbilityState::Open(*unit);
    });
}

/// Joins a joint attack. Asks first if the troops would arrive after it has left.
void TroopsSendingContext::JoinAttack(const Ref<TroopsDispatch>& army) {
    const auto& settings = army->Settings;
    bool isLate = false;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
            *settings.TargetId, *settings.CooperativeAttackId);
        if (!attack) return Log.Error("No cooperative attack data");
        const auto travelTime = BattlesParameters->TroopsTravelTime();
        isLate = settings.TargetId != user.Id() && travelTime &&
                 attack->DepartureTime < user.Normalization().Time() + *travelTime;
    }
    const auto join = [self = Ref(this), army] { self->TakeSlot(army); };
    isLate ? vantrel::Ask(Localized("popup-jointAttack-troopsSending-longTransitTime-confirmation"), join) : join();
}

/// Takes the chosen slot of the joint attack. If another player has taken it, offers to buy the next free one.
void TroopsSendingContext::TakeSlot(const Ref<TroopsDispatch>& army) {
    const auto wanted = army->Settings.CooperativeAttackSlotIndex;
    if (!wanted) return SendUnit(army->SendToInitiator());
    const auto join = [self = Ref(this), army](std::optional<int32_t> slot) {
        self->Execute(army->Join(slot)->IfError({self.Get(), &TroopsSendingContext::GoBack}),
                      {self.Get(), &TroopsSendingContext::OnSent});
    };
    const auto slots = CooperativeAttacksHelper::GetSlots(AppModel::ReadUserOrUseCurrent(), *army->Settings.TargetId,
                                                          *army->Settings.CooperativeAttackId);
    const auto& prices = StaticData::Current()->CooperativeAttackData->SlotsPrices;
    int32_t free = 0;
    while (free < slots.Count() && slots[free]->UserId) ++free;
    if (free >= std::min(slots.Count(), prices.Count())) return ShowMessage("popup-jointAttack-noFreeSlots");
    const auto slot = *wanted >= 0 && *wanted < slots.Count() ? slots[*wanted] : nullptr;
    const bool hasOpenSlot =
        slots.Any([](const Ref<CooperativeAttackSlot>& each) { return each->OpenerId && !each->UserId; });
    if (slot && slot->OpenerId && hasOpenSlot) return join({});
    if (!slot || !slot->UserId) return join(wanted);
    MiniBankHelper::ValidatePurchase({.Price = Resources::FromGoldMoney(prices[free]),
                                      .OnOkCallback = [join, free] { join(free); },
                                      .DescriptionText = Localized("popup-jointAttack-selectedSlotIsOccupied"),
                                      .AlwaysAsks = true});
}

/// Closes this screen, unless the player has opened another one.
void TroopsSendingContext::GoBack() {
    if (Enabled()) AppViewModel::Forms()->OpenPrevious();
}

/// Leaves the screen after the troops have left.
void TroopsSendingContext::OnSent() {
    const bool hasCenter = AppModel::ReadUserOrUseCurrent().Sector().GetBuildingByType(
                               BuildingTypeId::BuildingIdCommandCenter, 0) != nullptr;
    Helper::OnUnitSuccesfullySend({.FromBunker = IsBunker(),
                                   .FromGlobalMap = CurrentState->FromGlobalMap,
                                   .ExternalSlotId = Settings().ExternalSlotId,
                                   .TroopsOwnerId = Settings().OwnerId,
                                   .CooperativeAttackId = Settings().CooperativeAttackId,
                                   .OrderId = Settings().OrderId,
                                   .HasCommandCenter = hasCenter});
}

void TroopsSendingContext::ForgetSelection() {
    LockSendButton.Set(true);
    CurrentState->SelectedSectorTroopsPayload = nullptr;
    CurrentState->SelectedBunkerTroops = nullptr;
}

}
