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
#include "model/army/Troops.h"
#include "model/army/TroopsCounts.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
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
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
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
#include "viewmodel/Ask.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("TroopsSendingContext");

VANTREL_TYPE(TroopsSendingContext, FormContextBase,
    FIELD(Header), FIELD(SectorTroopsInfo), FIELD(BunkerTroopsInfo), FIELD(ResetVloc), FIELD(Selection),
    FIELD(CanSelectAll), FIELD(ShowTroopsSelection), FIELD(BattlesParameters), FIELD(Bonus), FIELD(GeneralControl),
    FIELD(DynamicMineInfo), FIELD(PriorityResources), FIELD(FutureAbilitiesControl), FIELD(AreFutureAbilitiesAvailable),
    FIELD(TroopsTitle), FIELD(ButtonText), FIELD(IsAnybodyChosen), FIELD(LockSendButton), FIELD(IsLoading),
    FIELD(MissileWarningText), FIELD(SettlementText), FIELD(ShowMissileComboWarning),
    FIELD(CooperativeAttackLeftTime), FIELD(IsNotEnoughTime), METHOD(OnClickSendTroops), METHOD(OnTrainClick))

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

/// Shows the target, the order and the troops that the player can send. Closes the screen if the joint attack that the
/// troops should join has disappeared.
void TroopsSendingContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return Log.Error("Cannot initialize TroopsSending, wrong state.");
    const auto& settings = Settings();
    if (CooperativeAttacksHelper::CheckIfAttackDisappeared(user, settings.TargetId, settings.CooperativeAttackId))
        return Close();
    // While the troops are being sent, the player can't change anything. So don't refresh the screen.
    if (LockSendButton || IsBusy) return;
    if (!settings.TargetId || !settings.OwnerId) return Log.Error("TroopsSendingContext: Required data missing");

    const auto order = settings.OrderId;
    const bool leavesBase = Helper::GetDirectionType(Category());  // otherwise the troops can only return
    ShowHeader(user);
    BattlesParameters->Set(GetMarch());
    Bonus->Set(leavesBase ? order : TroopsOrderId::Return, GetMarch().TargetId);
    PriorityResources->Set(Helper::IsRobberyOfPlayer(order, settings.MapObjTypeId, *settings.TargetId));
    DynamicMineInfo->Set(user, CurrentState->MineInfo, order, settings.OwnerId);
    BunkerTroopsVisibility.Set(Helper::AreBunkerTroopsNecessaryToShow(Category(), order));
    ShowTexts(user);
    SetTroops(user);
    CanSelectAll.Set(!BattlesParameters->IsPowerLimitReached && order != TroopsOrderId::MissileStrike);
    ShowTroopsSelection.Set(CanSelectAll && Category() != AllyUnit && Category() != ThisUserInBunker);
    const bool shouldScrollToStart = std::exchange(CurrentState->ResetCamera, false);
    if (shouldScrollToStart) ResetVloc.Set();  // scrolls the list of troops
    if (settings.CooperativeAttackId) RefreshOnNormalized(user);  // counts down until the joint attack leaves
}

/// Shows the target of the march. If an ally's troops are sent home, shows the ally. If the player's troops go to an
/// outpost, shows the outpost instead of its owner's base.
void TroopsSendingContext::ShowHeader(const UserReadGuard& user) {
    const auto& settings = Settings();
    const auto shownTarget = Category() == AllyUnit ? settings.OwnerId : settings.TargetId;
    auto header = TroopsFilterSettings::ComplexSetting(settings.OwnerId, shownTarget, settings.UnitId,
                                                       settings.MapObjTypeId, settings.OrderId);
    header.CooperativeAttackId = settings.CooperativeAttackId;
    if (settings.OwnerId == user.Id()) header.ExternalSlotId = settings.ExternalSlotId;
    const Ref held(this);
    Header->Set(user, header, AllFriendly, [held] { LocationsHelper::LoadNotes(held, held->IsLoading); });
}

/// Returns the key of the label on the button that sends the troops. `isOwn` is false for allied troops, which the
/// player sends home.
static const char* GetSendButtonKey(TroopsOrderId order, bool leavesBase, bool isOwn) {
    if (order == TroopsOrderId::MissileStrike) return "forms-troopsSending-launchMissiles";
    if (leavesBase) return "forms-common-buttonSendTroops";
    return isOwn ? "forms-common-buttonReturnTroops" : "forms-commandCenter-tabAtBase-buttonToHome";
}

/// Shows the titles and the texts that explain the order, for example that missiles can't be recalled.
void TroopsSendingContext::ShowTexts(const UserReadGuard& user) {
    const auto& settings = Settings();
    const auto order = settings.OrderId;
    const auto& mine = *CurrentState->MineInfo;
    // `FirstState` means that the troops will occupy a dynamic mine.
    const bool occupiesDynamicMine = mine.FormState == TroopsSendingFormStates::FirstState;
    const bool leavesBase = Helper::GetDirectionType(Category());
    HelpText.SetLocalizedValue(occupiesDynamicMine ? "controls-wizardPopup-troopsSending-dynamicMine-attack" : "");
    TitleText.SetLocalizedValue(TroopsLocalizationHelper::GetOrderIdTitle(
        order, settings.MapObjTypeId, IsOwn(), settings.CooperativeAttackId.has_value(), leavesBase, mine.FormState));

    ButtonText.SetLocalizedValue(GetSendButtonKey(order, leavesBase, IsOwn()));
    const bool areAtDynamicMine = Category() == ThisUserInOtherSector && mine.IsDynamicMine;
    TroopsTitle.SetLocalizedValue(
        TroopsLocalizationHelper::GetTroopsInfoTitle(Category(), nullptr, settings.TargetId, areAtDynamicMine));
    // Missiles can't be recalled. If the target is an ally, also say that only hidden missiles are allowed.
    MissileWarningText.Set("");
    if (order == TroopsOrderId::MissileStrike)
        MissileWarningText.SetFormat(Rules(user).IsOnlyHiddenMissilesAllowed() ? "{0} {1}" : "{0}",
                                     Localized("forms-troopsSending-missilesCancelWarning"),
                                     Localized("forms-troopsSending-missiles-allyWarning"));
    ShowMineIncome();
}

/// Shows how much a mine will bring per hour if the troops occupy it. Shows nothing for a dynamic mine, because
/// `BattlesParameters` shows how much the troops can take from it.
void TroopsSendingContext::ShowMineIncome() {
    // The target id of a location is its negative id.
    const auto occupiedLocation = Settings().OrderId == TroopsOrderId::Occupation
                                      ? AppModel::LocationNotes()[std::abs(*Settings().TargetId)]
                                      : nullptr;
    if (occupiedLocation && occupiedLocation->IsMine() && !occupiedLocation->IsDynamicMine())
        SettlementText.SetLocalizedValue(
            "forms-troopsSending-settlementBrings",
            FormatHelper::Amount(std::ceil(AppModel::LocationNotes().GetMineResourcePerHour(*occupiedLocation))));
    else
        SettlementText.Set("");
}

/// Counts down the time until the joint attack leaves, and warns the player if the troops would arrive too late.
void TroopsSendingContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        *Settings().TargetId, *Settings().CooperativeAttackId);
    if (!attack) return MarkAsDirty();  // then Refresh() closes the screen
    const auto untilDeparture = attack->DepartureTime - user.Normalization().Time();
    CooperativeAttackLeftTime.Set(FormatHelper::GetDateTimeString(untilDeparture, DateFormatModes::Full));
    // `Known` makes the result false if the travel time isn't known.
    IsNotEnoughTime.Set(Known(BattlesParameters->TroopsTravelTime()) > untilDeparture);
}

/// Describes the planned march: its order, its start and its target. If the troops return, they start at the place to
/// which they were sent before.
TroopsBattleParametersContext::March TroopsSendingContext::GetMarch() const {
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

/// Lists the troops that the player can select: those in the base and, for some orders, those in the bunker. Leaves out
/// types that can't carry out the order.
void TroopsSendingContext::SetTroops(const UserReadGuard& user) {
    const auto& settings = Settings();
    const auto order = settings.OrderId;
    List<TroopsKindId> kinds{TroopsKindId::All};
    if (order == TroopsOrderId::Intelligence) kinds = {TroopsKindId::Recon};
    const bool occupiesDynamicMine = CurrentState->MineInfo->FormState == TroopsSendingFormStates::FirstState;
    if (occupiesDynamicMine) kinds = {TroopsKindId::Attacking, TroopsKindId::Defensive};
    const auto filterKinds = [&](const Dictionary<int32_t, int64_t>& troops) {
        auto result = Dictionary<int32_t, int64_t>::New();
        for (const auto kind : kinds)
            for (const auto& [typeId, count] : Helper::GetTroopsByKindId(troops, kind, /*unselect=*/false))
                result.Set(typeId, count);
        Rules(user).FilterFutureTroops(result);
        return result;
    };
    auto sectorTroops = filterKinds(TroopsFilterHelper::GetFilteredTroops(user, Category(), settings));
    if (Rules(user).IsOnlyHiddenMissilesAllowed())
        sectorTroops = TroopsFilterHelper::FilterHiddenMissileTroops(sectorTroops);
    Dictionary<int32_t, int64_t> bunkerTroops;
    if (BunkerTroopsVisibility)
        bunkerTroops = filterKinds(TroopsFilterHelper::GetFilteredTroops(user, ThisUserInBunker, {}));

    // Show the special abilities of future troops only if the order can lead to a battle in which these abilities
    // matter.
    const bool hasFutureTroops =
        !TroopsFilterHelper::FilterFutureTroops(Sum(sectorTroops, bunkerTroops)).IsNullOrEmpty();
    const bool sendsAlliesHome = order == TroopsOrderId::Return && !IsOwn();
    AreFutureAbilitiesAvailable.Set(hasFutureTroops && !IsBunker() && !sendsAlliesHome &&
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
    SectorTroopsInfo->Set(user, sectorTroops, params);
    if (Rules(user).GetAbilityEvent() == SpecialAbilityEvent::FutureInfestation)
        SectorTroopsInfo->EmptyText.SetLocalizedValue("forms-troopsSending-empty-infestation");
    params.TroopsLocationType = TroopsLocationType::Bunker;
    params.FilterCategory = ThisUserInBunker;
    BunkerTroopsInfo->Set(user, bunkerTroops, params);
    SetSelection(user, sectorTroops, bunkerTroops);
}

/// Connects the buttons that select troops with the two lists of troops. For beginners, the strongest possible army is
/// selected automatically, except for occupying a dynamic mine.
void TroopsSendingContext::SetSelection(const UserReadGuard& user, const TroopsSelectionContext::Counts& sectorTroops,
                                        const TroopsSelectionContext::Counts& bunkerTroops) {
    const auto order = Settings().OrderId;
    const bool leavesBase = Helper::GetDirectionType(Category());
    // All kinds of troops suit these orders. For other orders, only some kinds are selected automatically.
    const bool suitsEveryKind =
        order == TroopsOrderId::MissileStrike || order == TroopsOrderId::Bunker || !leavesBase;
    List<TroopsKindId> suitableKinds{TroopsKindId::Attacking, TroopsKindId::Defensive};
    if (suitsEveryKind) suitableKinds = {TroopsKindId::All};
    if (order == TroopsOrderId::Intelligence) suitableKinds = {TroopsKindId::Recon};
    const bool isBeginner =
        user.Experience().Level() <= StaticData::Current()->UserLevelData->AutoSelectUnitsLevelRange;

    // The screen owns the selection. The callbacks hold only a weak reference to the screen, because otherwise neither
    // would ever be destroyed.
    const auto weak = Weak<TroopsSendingContext>(Ref(this));
    const auto moveSliders = [weak](const UserReadGuard& user, const Dictionary<int32_t, int64_t>& counts,
                                    bool isBunker) {
        const auto self = weak.Lock();
        if (!self) return;
        const Ref<TroopsContext> list = isBunker ? self->BunkerTroopsInfo : self->SectorTroopsInfo;
        list->SelectCustomTroops(user, counts);
    };
    const auto refreshParameters = [weak](const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                          const Ref<Troops>& bunkerTroops, double consumption) {
        if (const auto self = weak.Lock()) self->RefreshParameters(user, payload, bunkerTroops, consumption);
    };
    const bool occupiesDynamicMine = CurrentState->MineInfo->FormState != TroopsSendingFormStates::Usual;
    Selection->Set(user, {.State = CurrentState,
                          .AllSectorTroops = sectorTroops,
                          .AllBunkerTroops = bunkerTroops,
                          .IgnoreConsumptionLimit = IsBunker(),
                          .RequireAutoSelection = isBeginner && !occupiesDynamicMine,
                          .SelectionOrder = suitableKinds,
                          .OnManualSelection = moveSliders,
                          .OnParametersRefreshRequired = refreshParameters});
}

/// Shows the travel time, the power and the upkeep of the selected troops. `all` contains the troops from the base and
/// from the bunker.
void TroopsSendingContext::ShowMarch(const UserReadGuard& user, const Ref<TroopsPayload>& all, bool hasBunkerTroops,
                                     double consumption) {
    const auto mine = Helper::GetDynamicMineParameters(user, *CurrentState->MineInfo);
    const Ref held(this);
    // Troops that join a joint attack first go to the player who has started it, so their order is `Reinforcement`.
    const bool joinsAttack = Settings().CooperativeAttackId.has_value();
    if (joinsAttack) all->Order = TroopsOrderId::Reinforcement;
    // Troops from the bunker need extra time. A new joint attack has to wait for the troops of allies anyway, so leave
    // the extra time out.
    const bool createsJointAttack = Settings().IsCooperativeAttack && !joinsAttack;
    BattlesParameters->RefreshParameters(
        user, {.Payload = all,
               .HasBunkerTroops = hasBunkerTroops && !createsJointAttack,
               .Consumption = consumption,
               .ConsumptionLimit = Rules(user).GetConsumptionLimit(),
               .Power = Rules(user).GetPower(),
               .ResourceCount = mine.ResourceCount,
               .MiningSpeed = mine.Speed,
               .ResourceType = mine.ResourceType,
               .LoadLocations = [held] { LocationsHelper::LoadNotes(held, held->IsLoading); }});
}

/// Stores the selection, and updates everything that depends on it: power, upkeep, general and abilities.
void TroopsSendingContext::RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                             const Ref<Troops>& bunkerTroops, double consumption) {
    CurrentState->SelectedSectorTroopsPayload = payload;
    CurrentState->SelectedBunkerTroops = BunkerTroopsVisibility ? bunkerTroops : nullptr;
    const auto all = Helper::GetTotalSelection(payload, bunkerTroops);
    IsAnybodyChosen.Set(all->HasGenerals() || !all->Troops->IsEmpty());
    // Each strategic unit makes a limited number of other troops stronger. The units from the base choose these troops
    // first. The units from the bunker support only those that are left.
    const auto unsupported = SectorTroopsInfo->ShareSupport(payload->Troops->CountByType, all->Troops->CountByType);
    BunkerTroopsInfo->ShareSupport(bunkerTroops->CountByType, unsupported);
    ShowMarch(user, all, !bunkerTroops->IsEmpty(), consumption);
    // If the player calls troops back from a dynamic mine, the unselected troops stay there. Show how much they can
    // carry.
    DynamicMineInfo->SetTroops(user, Difference(Selection->Pool(), all->Troops->CountByType));
    SetGeneralControl(user);
    ShowForecast(user, all->Troops->CountByType);
    if (AreFutureAbilitiesAvailable)
        FutureAbilitiesControl->Set(user, Settings(), Rules(user).GetAbilityEvent(), all->Troops->CountByType);
    if (Settings().OrderId != TroopsOrderId::MissileStrike) return;
    ShowMissileComboWarning.Set(TroopsDispatch::MixesMissiles(payload));
    RestrictMissiles();
}

/// Shows which losses the selected troops can expect at a raid location. Reinforcements also get a forecast, because
/// they fight to defend the location.
void TroopsSendingContext::ShowForecast(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& selected) {
    _isHopeless = false;
    const bool fights =
        Settings().OrderId == TroopsOrderId::Robbery || Settings().OrderId == TroopsOrderId::Reinforcement;
    const auto raid =
        Settings().MapObjTypeId == MapObjectTypeId::RaidLocation ? user.Raids().Get(*Settings().TargetId) : nullptr;
    if (!raid || !fights) return;
    // Without selected troops, or if the strength of the enemies isn't known, no forecast is possible. Then show only
    // how all troops at the base would do.
    if (selected.IsNullOrEmpty() || !SendingRules::AreEnemiesKnown(*raid)) return Header->SetGarrison(*raid);
    const int32_t lossLevel = Rules(user).ForecastLosses(*raid, selected);
    Header->SetForecast(*raid, lossLevel);
    // Don't warn the player about enemies of the lowest strength, because they can be much weaker than this estimate.
    constexpr int32_t WeakEnemies = 1;
    _isHopeless = lossLevel == RaidOutlook::TooStrong && raid->Strength > WeakEnemies;
}

/// Limits each slider, so that the player can't select more missiles than one strike can have.
void TroopsSendingContext::RestrictMissiles() {
    const auto items = SectorTroopsInfo->Items();
    const int64_t selectedMissiles = items.Sum(&TroopItemContext::SelectedQuantity);
    const int64_t remainingCapacity = Features()->Unit->MaximumMissileStrikeCapacity - selectedMissiles;
    const auto ownMissiles = AppModel::ReadUser().Troops().GetMissiles();
    if (!ownMissiles) return;
    for (const auto& item : items)
        item->Restrict(std::min(item->SelectedQuantity() + remainingCapacity, ownMissiles->Get(item->TypeId())));
}

/// Shows the general who leads the troops. Hides the control if no general may go.
void TroopsSendingContext::SetGeneralControl(const UserReadGuard& user) {
    const auto& settings = Settings();
    // Allied troops in the player's base return home with their own generals, so show these.
    List<Ref<Unit>> alliedUnits;
    if (settings.TargetId == user.Id() && settings.OrderId == TroopsOrderId::Return)
        alliedUnits = TroopsFilterHelper::GetFilteredUnits(user, Category(), settings);
    const bool isAvailable = (alliedUnits && alliedUnits.Any(UnitIs::OwnGenerals)) || Rules(user).MayHaveGeneral();
    if (!Features()->Generals->Enabled || !isAvailable) return GeneralControl->Set(user, std::nullopt);
    const auto& payload = CurrentState->SelectedSectorTroopsPayload;
    std::optional<int64_t> selectedGeneralId;
    if (payload && payload->HasNonSupportGenerals()) selectedGeneralId = payload->GeneralsSquad->GeneralIds[0];
    const auto selectGeneral = [weak = Weak<TroopsSendingContext>(Ref(this))](std::optional<int64_t> id) {
        const auto self = weak.Lock();
        if (!self || !self->CurrentState->SelectedSectorTroopsPayload) return;
        self->CurrentState->SelectedSectorTroopsPayload->GeneralsSquad =
            id ? New<GeneralsSquad>(List<int64_t>{*id}) : nullptr;
        self->MarkAsDirty();
    };
    GeneralControl->Set(user, GeneralSelectContext::Params{.State = CurrentState,
                                                           .GeneralId = selectedGeneralId,
                                                           .UnitList = alliedUnits,
                                                           .OnSelectGeneralsCallback = selectGeneral});
}

/// If the selected general has died in the meantime, unselects the general, informs the player and returns true.
bool TroopsSendingContext::RemoveDeadGeneral(const UserReadGuard& user) {
    const auto& payload = CurrentState->SelectedSectorTroopsPayload;
    const auto isDead = [&](int64_t id) {
        const auto general = user.Generals().Get(id);
        return general && general->IsDead();
    };
    if (!IsOwn() || !payload->HasGenerals() || !payload->GeneralsSquad->GeneralIds.Any(isDead)) return false;
    payload->GeneralsSquad = nullptr;
    MarkAsDirty();
    ShowMessage("errorCodes-generalDead");
    return true;
}

bool TroopsSendingContext::ValidateTroops() {
    if (!AppModel::IsActive() || !CurrentState || LockSendButton || IsBusy) return false;
    const auto& settings = Settings();
    const auto& payload = CurrentState->SelectedSectorTroopsPayload;
    const auto& bunkerTroops = CurrentState->SelectedBunkerTroops;
    if (!settings.TargetId || !settings.OwnerId || !payload) {
        Log.Error("TroopsSendingContext: Required data missing");
        return false;
    }
    if (!Helper::IfUserOnMap()) return false;
    payload->PrioritizedRobberyResourceType = PriorityResources->PrioritizedResourceTypeId();
    const bool isTargetPlayer = settings.MapObjTypeId == MapObjectTypeId::UserOrLocation && *settings.TargetId >= 1;
    const auto targetPlayer = isTargetPlayer ? AppModel::UserNotes()[*settings.TargetId] : nullptr;
    if (targetPlayer && !targetPlayer->MapPos) {
        ShowMessage("common-alerts-TargetIsNotPlacedOnMap");
        return false;
    }
    const auto user = AppModel::ReadUser();
    if (RemoveDeadGeneral(user)) return false;
    if (settings.OrderId == TroopsOrderId::Bunker && !TroopsHelper::ValidateTroopsPowerLimit(user, payload->Troops)) {
        Helper::OnPowerLimitWasReached(user);
        return false;
    }
    if (SectorTroopsInfo->IsEmpty && Selection->Pool().IsNullOrEmpty() && !payload->HasGenerals()) {
        AppViewModel::Dialogs()->OpenMessageBox(SectorTroopsInfo->EmptyText);
        return false;
    }
    if (!payload->HasGenerals() && !Helper::CheckTroopsSelection(payload, bunkerTroops)) return false;
    if (!TroopsHelper::ValidateTroopsCapacityLimit(payload->Troops, payload->Order)) {
        Helper::OnCapacityLimitWasReached();
        return false;
    }
    if (Rules(user).RefuseIfUpkeepTooHigh()) return false;
    if (ShieldHelper::IsAggressiveOrder(payload->Order) && !Helper::CheckReconSelectionForAttack(payload, bunkerTroops))
        return false;
    const bool occupiesDynamicMine = CurrentState->MineInfo->FormState != TroopsSendingFormStates::Usual;
    if (!occupiesDynamicMine) return true;
    if (BattlesParameters->Capacity < 1) {
        ShowMessage("forms-troopsSending-lowCapacity");
        return false;
    }
    return Helper::ValidateDynamicMineHarvestAmount(user, *CurrentState->MineInfo);
}

void TroopsSendingContext::OnTrainClick() { AppViewModel::Forms()->Open(FormType::UnitShopForm); }

/// Sends the selected troops after all checks. Asks for a confirmation if all troops would return home without their
/// general, or if the enemies will probably kill all of the troops.
void TroopsSendingContext::OnClickSendTroops() {
    if (!ValidateTroops()) return;
    const auto army = New<TroopsDispatch>(*CurrentState);
    const auto send = [self = Ref(this), army] { army->Confirm([self, army] { self->Send(army); }); };
    const bool returnsHome = Category() == ThisUserInOtherSector || Category() == AllyUnit;
    const bool leavesGeneralAlone = GeneralControl->IsAvailable && !GeneralControl->IsSelected &&
                                    Selection->IsAllSectorSelected && returnsHome;
    if (leavesGeneralAlone)
        vantrel::Ask(Localized("common-alerts-generalIsNotSelect"), send);
    else if (_isHopeless)
        vantrel::Ask(Warning(Localized("forms-troopsSending-hopeless")), send);
    else
        send();
}

/// Sends the troops. Troops that leave the slot of a tower and troops that join a joint attack need other commands than
/// an ordinary march.
void TroopsSendingContext::Send(const Ref<TroopsDispatch>& army) {
    const auto& settings = army->Settings;
    const bool leavesTowerSlot = army->TroopsPayload->Order == TroopsOrderId::Return && settings.TowerUnitSlotId;
    if (leavesTowerSlot)
        return Execute(
            BlockScreenDuring(New<ReturnUnitFromTowerSlotCmd>(std::abs(*settings.TargetId), *settings.TowerUnitSlotId,
                                                              army->TroopsPayload, /*returnAll=*/false)),
            {this, &TroopsSendingContext::OnSent});
    if (settings.CooperativeAttackId) return JoinAttack(army);
    SendUnit(army->Send());
}

/// Sends a march. If the server refuses, returns to the previous screen. If a special ability of future troops has
/// become active, opens a popup about this.
void TroopsSendingContext::SendUnit(const Ref<UnitSendCmd>& cmd) {
    Execute(cmd->BlockUi()->IfError({this, &TroopsSendingContext::GoBack}),
            [self = Ref(this)](const Ref<UnitSendCmd>& sent) {
                self->OnSent();
                if (const auto& unit = sent->Response()->Value) FutureCityAbilityState::Open(*unit);
            });
}

/// Joins a joint attack. If the troops would arrive after the attack has left, asks the player first.
void TroopsSendingContext::JoinAttack(const Ref<TroopsDispatch>& army) {
    const auto& settings = army->Settings;
    const auto user = AppModel::ReadUser();
    const auto attack = user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        *settings.TargetId, *settings.CooperativeAttackId);
    if (!attack) return Log.Error("No cooperative attack data");
    const auto travelTime = BattlesParameters->TroopsTravelTime();
    // The troops gather in the base of the player who has started the attack. If this is the player's own base, the
    // troops are already there and can't be late.
    const bool isLate = settings.TargetId != user.Id() && travelTime &&
                        attack->DepartureTime < user.Normalization().Time() + *travelTime;
    const auto join = [self = Ref(this), army] { self->TakeSlot(army); };
    if (isLate)
        vantrel::Ask(Localized("popup-jointAttack-troopsSending-longTransitTime-confirmation"), join);
    else
        join();
}

namespace {

/// The slot of a joint attack that the troops take.
struct SlotChoice {
    /// The index of the closed slot that the player opens by joining. Null if the troops take a slot that is already
    /// open.
    std::optional<int32_t> OpenedIndex;
    /// True if the player must first agree to pay for the slot. This happens if other members have taken the selected
    /// slot and all other open slots.
    bool MustBeBought = false;
};

}

/// Each slot of a joint attack has room for the troops of one member. A closed slot must be opened first, which costs
/// gold. Chooses the slot for the player's troops:
/// - If the selected slot is closed, the player opens it by joining.
/// - If the selected slot is open, the troops take any open slot that is still free.
/// - If other members have taken all open slots in the meantime, the player has to buy the next slot.
/// Returns null if there is no free slot any more. `selectedIndex` can also be `CooperativeAttackRules::AllSlots`. Then
/// the player opens all slots with an item.
static std::optional<SlotChoice> ChooseSlot(const List<Ref<CooperativeAttackSlot>>& slots, int32_t selectedIndex) {
    const auto& prices = StaticData::Current()->CooperativeAttackData->SlotsPrices;
    int32_t firstFreeIndex = 0;
    while (firstFreeIndex < slots.Count() && slots[firstFreeIndex]->UserId) ++firstFreeIndex;
    if (firstFreeIndex >= std::min(slots.Count(), prices.Count())) return std::nullopt;

    const bool isIndexValid = selectedIndex >= 0 && selectedIndex < slots.Count();
    const auto selectedSlot = isIndexValid ? slots[selectedIndex] : nullptr;  // null for `AllSlots`
    const bool hasOpenSlot =
        slots.Any([](const Ref<CooperativeAttackSlot>& slot) { return slot->OpenerId && !slot->UserId; });
    if (selectedSlot && selectedSlot->OpenerId && hasOpenSlot) return SlotChoice{};
    if (!selectedSlot || !selectedSlot->UserId) return SlotChoice{.OpenedIndex = selectedIndex};
    return SlotChoice{.OpenedIndex = firstFreeIndex, .MustBeBought = true};
}

/// Sends the troops to a joint attack. `ChooseSlot` decides which slot they take. If the player has to buy this slot,
/// asks first. If the player hasn't selected any slot, sends the troops as reinforcements to the member who has started
/// the attack.
void TroopsSendingContext::TakeSlot(const Ref<TroopsDispatch>& army) {
    const auto& settings = army->Settings;
    if (!settings.CooperativeAttackSlotIndex) return SendUnit(army->SendToInitiator());
    const auto choice = ChooseSlot(
        CooperativeAttacksHelper::GetSlots(AppModel::ReadUser(), *settings.TargetId, *settings.CooperativeAttackId),
        *settings.CooperativeAttackSlotIndex);
    if (!choice) return ShowMessage("popup-jointAttack-noFreeSlots");
    const auto join = [self = Ref(this), army, openedIndex = choice->OpenedIndex] {
        self->Execute(army->Join(openedIndex)->BlockUi()->IfError({self.Get(), &TroopsSendingContext::GoBack}),
                      {self.Get(), &TroopsSendingContext::OnSent});
    };
    if (!choice->MustBeBought) return join();
    const double price = StaticData::Current()->CooperativeAttackData->SlotsPrices[*choice->OpenedIndex];
    MiniBankHelper::ValidatePurchase({.Price = Resources::FromGoldMoney(price),
                                      .OnOkCallback = join,
                                      .DescriptionText = Localized("popup-jointAttack-selectedSlotIsOccupied"),
                                      .AlwaysAsks = true});
}

/// Returns to the previous screen, unless the player has already left this one.
void TroopsSendingContext::GoBack() {
    if (Enabled()) AppViewModel::Forms()->OpenPrevious();
}

/// Called after the troops were sent. Closes this screen or opens one that shows the troops. This is usually the
/// command centre, if the player has one.
void TroopsSendingContext::OnSent() {
    const bool hasCommandCenter =
        AppModel::ReadUser().Sector().GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter) != nullptr;
    Helper::OnUnitSent({.FromBunker = IsBunker(),
                        .FromGlobalMap = CurrentState->FromGlobalMap,
                        .ExternalSlotId = Settings().ExternalSlotId,
                        .TroopsOwnerId = Settings().OwnerId,
                        .CooperativeAttackId = Settings().CooperativeAttackId,
                        .OrderId = Settings().OrderId,
                        .HasCommandCenter = hasCommandCenter});
}

void TroopsSendingContext::ForgetSelection() {
    LockSendButton.Set(true);
    CurrentState->SelectedSectorTroopsPayload = nullptr;
    CurrentState->SelectedBunkerTroops = nullptr;
}

}
