/*
 * Computes what the player sees while sending troops: strength, travel time, load, bonuses, the
 * general, the mine, and the abilities of future units. The contexts take their input through
 * `Set`, keep part of it in fields, and write the results into properties. The contexts for
 * bonuses, the dynamic mine and priority resources also subscribe to changes of the user, so their
 * `Refresh` works from the fields that `Set` stored. The contexts for battle parameters, generals
 * and abilities have no such subscription here and change only when one of their methods is
 * called. So `Set` has to come first everywhere: `RefreshParameters`, `SetTroops`, `Show` and the
 * click handlers rely on what it left behind.
 */
#include "screens/troops/sending/SendingPanels.h"

#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/config/TroopsGroupId.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "net/game/ServerTimeManager.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/rules/TroopsFilterHelper.h"
#include "screens/rules/TroopsHelper.h"
#include "screens/rules/TroopsLocalizationHelper.h"
#include "screens/rules/TroopsSendingHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(TroopsBattlePrametersContext, Context, nullptr,
    FIELD(FormatedTotalAttack), FIELD(FormatedTotalDefense), FIELD(FormatedTotalIntelligence), FIELD(Time), FIELD(TotalConsumption),
    FIELD(TotalPower), FIELD(TroopsCapacity), FIELD(ConsumptionVisibility), FIELD(OverPowerLimit), FIELD(IsRobbery),
    FIELD(ResourceCapacity), FIELD(ResourceCapacityTitle), FIELD(TroopsCount), FIELD(Capacity), FIELD(ClampedCapacity), FIELD(FillingTime))
VANTREL_TYPE(TroopsSendingBonusContext, RefreshableContext, nullptr,
    FIELD(EffectState), FIELD(HasActiveEffect), FIELD(EffectIcon), FIELD(BonusPower), FIELD(MiningBonusPower), FIELD(BonusTime),
    FIELD(ShowDynamicMineBonuses), METHOD(OnBonusClick))
VANTREL_TYPE(GeneralSelectContext, Context, nullptr,
    FIELD(IsSelected), FIELD(IsAvailable), FIELD(CanChoose), FIELD(DisableMessage), FIELD(UnselectedInfo), FIELD(General), METHOD(OnSelectClick))
VANTREL_TYPE(TroopsSendingDynamicMineContext, RefreshableContext, nullptr,
    FIELD(ShowProgress), FIELD(IsDynamicMine), FIELD(IsOccupied), FIELD(HarvestersCount), FIELD(DynamicMineInfoText), FIELD(TotalCapacity),
    FIELD(CollectedCount), FIELD(FullProgress), FIELD(SelectedProgress))
VANTREL_TYPE(PriorityResourcesContext, RefreshableContext, nullptr,
    FIELD(IsAvaliable), FIELD(SelectedItemId), METHOD(SelectPriorityResource))
VANTREL_TYPE(FutureUnitAbilityContext, Context, nullptr,
    FIELD(AbilityType), FIELD(AbilityActive), FIELD(AbilityAvailable), FIELD(Value), FIELD(Probability))
VANTREL_TYPE(FutureAbilitiesContext, Context, nullptr,
    FIELD(Abilities), FIELD(AreAdditionalTroopsAvailable), FIELD(AreAdditionalAbilitiesIncluded), FIELD(IsDescriptionTooltipOpened),
    FIELD(AdditionalAbilitiesDescription), METHOD(ClickReinforcementAbilitiesIncluded), METHOD(SwitchAbilitiesTooltip))

static String Text(const char* key) { return Localizer::Instance()->Localize(key); }

// Stores what stays the same while the player changes the selection. `RefreshParameters` reads
// `_march` and `IsRobbery`, so call this before it, and again when the order or the target
// changes.
void TroopsBattlePrametersContext::Set(const March& march) {
    _march = march;
    IsRobbery.Set(TroopsSendingHelper::IsRobberyOfPlayer(march.Order, march.TargetType, march.TargetId));
    // Reads `IsRobbery`, so it has to follow the line that sets it.
    ResourceCapacityTitle.Set(TroopsSendingHelper::GetCapabilityText(IsRobbery));
    ConsumptionVisibility.Set(!march.IsBunker && march.Order != TroopsOrderId::MissileStrike);
}

// Has three outcomes. If the position of the target isn't known, it asks for the locations through
// `loadLocations` and returns nothing. If the start isn't known, it throws. Otherwise it returns
// the time, which is zero if there is nobody who could march.
std::optional<TimeSpan> TroopsBattlePrametersContext::GetTroopsTravelTime(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                                                          const March& march, const Action<>& loadLocations) {
    const auto to = TroopsInfoHelper::GetMapPos(user, march.TargetType, march.TargetId);
    const auto from = TroopsInfoHelper::GetMapPos(user, MapObjectTypeId::UserOrLocation, march.StartId);
    // Checked before `from`, so a target that isn't known ends here without an exception, even if
    // the start is missing too.
    if (!to) {
        loadLocations.SafeInvoke();
        return {};
    }
    if (!from) throw Exception("Current user has not been put on map");
    const UnitRoute route{*from, *to, march.TargetId, march.TargetType, march.TargetExternalSlotId, march.IsDynamicMine};
    // If there are troops, the time comes from the whole payload. The route for generals alone is
    // used only if there are no troops, and only if at least one general isn't a support general.
    if (payload && payload->Troops && !payload->Troops->IsEmpty())
        return user.Units().GetTimeSpan(*payload, route, march.OwnerId == user.Id(), false);
    return payload && payload->HasNonSupportGenerals() ? user.Units().GetGeneralsTimeSpan(payload, route) : TimeSpan();
}

// Recalculates all values that depend on the selected troops. A payload without troops counts as
// an empty set, so the rest of the method doesn't have to check for null.
void TroopsBattlePrametersContext::RefreshParameters(const UserReadGuard& user, const Params& params) {
    const auto short1k = [](double value) { return FormatHelper::FormatNumber(std::nearbyint(value), 1000); };
    const auto troops = params.Payload && params.Payload->Troops ? params.Payload->Troops : New<Troops>();
    _travelTime = GetTroopsTravelTime(user, params.Payload, _march, params.LoadLocations);
    Time.Set(_march.IsBunker ? Text("forms-buildingInfo-immediatelyUpgrade")
             : _travelTime   ? FormatHelper::GetDateTimeString(*_travelTime, DateFormatModes::Short)
                             : String("??"));

    // For the bunker, only the pure power of the troops counts, so `params.Power` is left out.
    const auto power = _march.IsBunker ? TroopsPowerInfo::GetPureTroopsPowerInfo(user, troops->CountByType, true)
                                       : TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, true, params.Power);
    FormatedTotalAttack.Set(short1k(power.Attack));
    FormatedTotalDefense.Set(short1k(power.Defence));
    FormatedTotalIntelligence.Set(short1k(power.Recon));
    TroopsCount.Set(troops->Capacity());

    ResourceCapacity.Set(short1k(TroopsSendingHelper::GetCapabilityValue(user, IsRobbery, troops)));
    // Rounded up before the comparison, so that the number on the screen and the warning agree.
    // With a limit of 99, a consumption of 99.2 becomes 100 and is over the limit.
    const double consumption = std::ceil(params.Consumption);
    const auto& limit = params.ConsumptionLimit;
    // Both formats get the same two arguments, consumption and limit, so the localized text can
    // use {0} and {1} as well. Without a limit, only the consumption is shown.
    if (limit)
        TotalConsumption.SetFormat(consumption > *limit ? Text("forms-troopsSending-overLimitConsumption") : String("{0}/{1}"), consumption,
                                   *limit);
    else
        TotalConsumption.Set(consumption);
    // How much power still fits into the bunker. It is empty for other orders, and the code below
    // takes empty as "no limit", which is not the same as 0.
    const auto room = _march.Order == TroopsOrderId::Bunker ? TroopsHelper::GetMaxAvailableHideTroopsPower(user) : std::nullopt;
    const double purePower = std::ceil(TroopsWrapperReadOnly::GetPureTroopsPower(troops->CountByType));
    // An empty optional isn't equal to 0, so this stays false if there is no limit.
    IsPowerLimitReached.Set(room == 0);
    // The check for 0 is needed on its own. With no room and no troops selected, the comparison
    // would be 0 > 0, and a full bunker wouldn't count as over the limit. With room for 500, a
    // power of 500 still fits and 501 doesn't.
    OverPowerLimit.Set(room && (*room == 0 || purePower > static_cast<double>(*room)));
    if (IsPowerLimitReached)
        TotalPower.SetLocalizedValue("forms-troopsSending-bunkerPowerLimitIsReached");
    else
        TotalPower.Set(room ? Format("{0}/{1}", purePower, FormatHelper::FormatNumber(static_cast<double>(*room), 1000)) : String(""));
    // Only a missile strike has a maximum number of units to show. The text is cleared for other
    // orders so that none remains from an earlier march.
    TroopsCapacity.Set(_march.Order == TroopsOrderId::MissileStrike
                           ? Format("{0}/{1}", troops->Capacity(), AppModel::Settings().Features()->Unit->MaximumMissileStrikeCapacity)
                           : String(""));

    // From here on, the method calculates how much the troops can carry and how long they need to
    // collect it.
    double load = user.Troops().GetTroopsResourcesCapacity(troops->CountByType, TroopsKindId::All);
    const auto& mines = *AppModel::Settings().Features()->DynamicMines;
    if (const auto coefficients = mines.GetDynamicMinesResourcesCoeffs()) load *= coefficients->FromType(params.ResourceType);
    // Rounded down after the multiplication, so that a part of a unit of resources never counts as
    // load.
    load = std::floor(load);
    Capacity.Set(static_cast<int32_t>(load));
    // The troops can't take more than there is. With a load of 1500 and 900 resources this is 900,
    // and with 5000 resources it is 1500.
    const double mined = std::min(load, params.ResourceCount);
    ClampedCapacity.Set(static_cast<int32_t>(mined));
    // Only a dynamic mine has a filling time. For other marches, `FillingTime` keeps its value.
    if (!_march.IsDynamicMine) return;
    // Troops that can't carry even one unit need no time, not even the delay. A speed of 0 is
    // replaced by 1 to avoid a division by 0. For example, a load of 1000, 600 resources and a
    // speed of 200 give 600 / 200 = 3 hours, plus the delay.
    const double hours = load < 1 ? 0 : mined / (params.MiningSpeed == 0 ? 1 : params.MiningSpeed) + mines.GetMiningDelayHours();
    FillingTime.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(hours), DateFormatModes::Short));
}

// Only stores the input and marks the context as dirty. The properties are calculated in
// `Refresh`, which has the user's data.
void TroopsSendingBonusContext::Set(TroopsOrderId order, std::optional<int64_t> targetId) {
    _order = order;
    _targetId = targetId;
    MarkAsDirty();
}

// A change of the effects decides which bonuses apply. Normalization is needed as well because the
// remaining time runs down even if no effect changes.
void TroopsSendingBonusContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

// Finds the effects that help this march and keeps them in `_bonus`, `_loyaltyBonus` and
// `_mineBonus` for the countdown. If the feature is switched off, only `EffectState` is reset, and
// the other properties keep their values.
void TroopsSendingBonusContext::Refresh(const UserReadGuard& user) {
    if (!AppModel::Settings().Features()->BlackMarket->EffectAttackPowerBonusEnabled)
        return (void)EffectState.Set(static_cast<int32_t>(EffectItemStates::None));
    const bool defends = _order == TroopsOrderId::Reinforcement;
    const bool attacks = _order == TroopsOrderId::Attack || _order == TroopsOrderId::Robbery || _order == TroopsOrderId::Occupation ||
                         _order == TroopsOrderId::Intelligence;
    // One order can't be both attack and defence, so the order of these two checks doesn't matter.
    // Orders that are neither, such as a return, get `None`.
    EffectState.Set(static_cast<int32_t>(attacks   ? EffectItemStates::AttackEffect
                                         : defends ? EffectItemStates::DeffenceEffect
                                                   : EffectItemStates::None));
    const auto active = [&](EffectTypeId type, EffectSource source) {
        return user.Effect().GetActiveEffectForCurrentUser(type, source, {}, false);
    };
    // A missing effect and an effect without a power both count as 0, so the results can be added
    // without further checks.
    const auto powerOf = [](const Ref<EffectItem>& effect) { return effect ? static_cast<int32_t>(effect->ActiveState->Power.value_or(0)) : 0; };
    // Both checks are needed. An empty optional counts as less than any number, so `_targetId < 0`
    // is also true if there is no target, and only the second check keeps `*_targetId` from being
    // read then. Notes are found by the positive number: a target of -1234 leads to the note 1234.
    // Targets of 0 or more have no note here.
    const auto note = _targetId < 0 && _targetId ? AppModel::LocationNotes()[-*_targetId] : nullptr;
    // Items without `EffectData` are skipped before their type is read.
    const auto isForMines = [](const BlackMarketItem& item) {
        return item.EffectData && item.EffectData->TypeId == EffectTypeId::DynamicMinesBonusMining;
    };
    // The bonus for mining matters only to troops that stay in a dynamic mine, so to an occupation
    // or a reinforcement. It also stays hidden if no item for mining can be found.
    ShowDynamicMineBonuses.Set(note && note->IsDynamicMine() && (defends || _order == TroopsOrderId::Occupation) &&
                               !BuyAndUseItemParamsBuilder::FindItems(user, isForMines).IsNullOrEmpty());
    // Set to null if the bonus isn't shown, so that an effect from an earlier target affects
    // neither the icon nor the countdown.
    _mineBonus = ShowDynamicMineBonuses ? user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::DynamicMinesBonusMining) : nullptr;
    MiningBonusPower.Set(powerOf(_mineBonus));
    // First looks for an item that fits only this kind of order, then for one that works for both
    // attack and defence. The first one found wins, so `_bonus` holds at most one item.
    _bonus = active(attacks ? EffectTypeId::UserAttackPowerBonus : EffectTypeId::UserDefensePowerBonus, EffectSource::BlackMarketItem);
    if (!_bonus) _bonus = active(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::BlackMarketItem);
    // Comes from another source than `_bonus`, so both can be active together. Their powers are
    // added: 10 from an item and 5 from the daily rewards show as 15.
    _loyaltyBonus = active(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::DailyRewardProgram);
    HasActiveEffect.Set(_bonus || _loyaltyBonus);
    BonusPower.Set(powerOf(_bonus) + powerOf(_loyaltyBonus));
    // The item for the fight goes before the one for mining. An effect from the daily rewards has
    // no icon here, so if it is the only one, the icon is 0 although `HasActiveEffect` is true.
    const auto& shown = _bonus ? _bonus : _mineBonus;
    EffectIcon.Set(shown ? static_cast<int32_t>(shown->ActiveState->BlackMarketItemTypeId) : 0);
    // Has to come last, because it reads the effects that were just found. Without it, the time
    // would still belong to the old effects until the next normalization.
    RefreshOnNormalized(user);
}

// Shows when the displayed power will first drop. If the item lasts 2 hours more and the daily
// reward 30 minutes, the time is 30 minutes.
void TroopsSendingBonusContext::RefreshOnNormalized(const UserReadGuard&) {
    std::optional<DateTime> end;
    for (const auto& effect : {_bonus, _loyaltyBonus})
        if (effect && (!end || effect->ActiveState->Until < *end)) end = effect->ActiveState->Until;
    // The mining effect counts only if neither of the others is active, so its end never shortens
    // the time shown for them.
    if (!end && _mineBonus) end = _mineBonus->ActiveState->Until;
    BonusTime.Set(end ? FormatHelper::GetDateTimeString(*end - AppModel::ServerTime().UtcNow(), DateFormatModes::Short) : String(""));
}

// Relies on the last `Refresh` for the kind of march. Any state other than an attack, including
// `None`, leads to items for defence.
void TroopsSendingBonusContext::OnBonusClick() {
    const auto effect = EffectState == static_cast<int32_t>(EffectItemStates::AttackEffect) ? EffectTypeId::UserAttackPowerBonus
                                                                                            : EffectTypeId::UserDefensePowerBonus;
    const auto state = ShowDynamicMineBonuses ? BuyAndUseItemParamsBuilder::BuildForMine(effect) : BuyAndUseItemParamsBuilder::Build(effect);
    // The builder's result can be null, and then no popup opens.
    if (state) AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

// Shows the chosen general, or why none can be chosen. Without `params` the selection isn't
// available: the message and the general are cleared, and the rest keeps its values.
void GeneralSelectContext::Set(const UserReadGuard& user, const std::optional<Params>& params) {
    _params = params;
    IsAvailable.Set(params.has_value());
    DisableMessage.Set("");
    // True only if there are `params` with a general in them. The next line depends on this,
    // because it reads `GeneralId` only if `IsSelected` is true.
    IsSelected.Set(params && params->GeneralId);
    General->Set(user, IsSelected ? user.Generals().Get(*params->GeneralId) : nullptr);
    if (!params) return;
    const auto& state = *params->State;
    const auto& settings = state.FilterSettings;
    // The limit of generals is checked only if the player picks from all own troops and the target
    // is known. In other cases the limit doesn't block the choice.
    const bool isFull = state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserAll && settings.TargetId &&
                        GeneralsHelper::IsMaxGeneralsOnTarget(user, *settings.TargetId, settings.CooperativeAttackId);
    CanChoose.Set(!IsSelected && !isFull);
    if (isFull) DisableMessage.SetLocalizedValue("forms-troopsSending-selectGeneral-disableMessage-allAvailableGeneralsAtLocation");
    // For a reinforcement, picking from the player's troops in another sector means calling them
    // back, so the label speaks of a recall.
    const bool isRecall = state.FilterSettings.OrderId == TroopsOrderId::Reinforcement &&
                          state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserInOtherSector;
    UnselectedInfo.SetLocalizedValue(isRecall ? "forms-troopsSending-selectGeneral-recall-label"
                                              : "forms-troopsSending-selectGeneral-info-label");
}

// Works as a switch. If a general is selected, the click removes the general by passing an empty
// value to the callback. Otherwise it opens the form to choose one, and the same callback receives
// the choice.
void GeneralSelectContext::OnSelectClick() {
    if (!_params) return;
    if (IsSelected) return _params->OnSelectGeneralsCallback(std::nullopt);
    const auto& settings = _params->State->FilterSettings;
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto target = static_cast<int32_t>(GeneralsHelper::GetGeneralBattleType(user, settings));
    const bool hasAny = !GeneralsHelper::GetAvailableGenerals(user, target, settings.OrderId, settings.IsCooperativeAttack).IsNullOrEmpty();
    // The alert appears only if both sources are empty. If `UnitList` has entries, the form opens
    // even if no general is available.
    if (!hasAny && _params->UnitList.IsNullOrEmpty())
        return GeneralsHelper::OpenGeneralsIsEmptyAlert("forms-troopsSending-selectGeneral-alert-noGeneralsSuchType");
    AppViewModel::Forms()->Open(FormType::SendGeneralSelectForm,
                                New<SendGeneralSelectState>(_params->State, _params->UnitList, _params->OnSelectGeneralsCallback));
}

// Fills the values that depend on the order and the mine. It also stores `_mine`, from which
// `SetTroops` and `Refresh` get the location. The note and the location can each be missing, so
// they are checked separately.
void TroopsSendingDynamicMineContext::Set(const UserReadGuard& user, const Ref<vantrel::DynamicMineInfo>& mine, TroopsOrderId order,
                                          std::optional<int64_t> ownerId) {
    _mine = mine;
    const auto& note = mine->DynamicLocationNote;
    const auto& location = mine->LocationRef.Get(user);
    ShowProgress.Set(AppModel::Settings().Features()->DynamicMines->Enabled && location && location->IsDinamicMine() &&
                     ownerId == user.Id() && order == TroopsOrderId::Return);
    IsDynamicMine.Set(mine->IsDynamicMine);
    HarvestersCount.Set(TroopsSendingHelper::GetHarvestCount(user, *mine));
    const bool isAttack = mine->IsDynamicMine && order == TroopsOrderId::Attack;
    DynamicMineInfoText.Set(isAttack ? Text("forms-troopsSending-dynamicMine-sendingAttack") : String(""));
    IsOccupied.Set(note && note->OccupantUserId);
    // The rest needs the data of the mine in the note. Without it, `TotalCapacity` keeps its
    // value.
    if (!note || !note->IsDynamicMine()) return;
    // The location is part of the condition because the amount that the player's troops will take
    // is calculated from it. Without a location, nothing is subtracted.
    const bool isOwn = note->OccupantUserId == user.Id() && location;
    // If 5000 are left and the player's troops there will take 1200, this shows 3800.
    TotalCapacity.Set(
        static_cast<int32_t>(*note->MineInfo->Resources - (isOwn ? user.Locations().GetDynamicMineMaxCollectedCapacity(*location) : 0)));
}

// Doesn't change anything if the location isn't known or isn't a dynamic mine, so the bar keeps
// its last position.
void TroopsSendingDynamicMineContext::SetTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops) {
    const auto& location = _mine->LocationRef.Get(user);
    if (!location || !location->IsDinamicMine()) return;
    const auto& data = *location->GameData->MineData;
    // The capacity depends on the type of troops and on the resource. If the mine names no
    // resource, it is calculated as for money.
    const double capacity =
        Troops::GetTroopsCapacity(troops, data.DynamicMineData->CapacityBonusByTroopsTypeId, data.ResourceTypeId.value_or(ResourceTypeId::Money),
                                  AppModel::Settings().Features()->DynamicMines->GetDynamicMinesResourcesCoeffs());
    // A capacity of 300 in a mine with 1200 gives 0.25, and a capacity of 2000 is cut to 1. The
    // minimum of 1 for the resources avoids a division by 0 in an empty mine.
    SelectedProgress.Set(static_cast<float>(std::clamp(capacity / std::max(data.DynamicMineData->Resources, 1.0), 0.0, 1.0)));
}

void TroopsSendingDynamicMineContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

// Uses the same scale as `SetTroops`, the resources of the mine, so that the two progress bars can
// be compared.
void TroopsSendingDynamicMineContext::Refresh(const UserReadGuard& user) {
    const auto& location = _mine->LocationRef.Get(user);
    if (!location || !location->IsDinamicMine()) return;
    const double collected = user.Locations().GetDynamicMineCollectedResources(*location);
    CollectedCount.Set(static_cast<int32_t>(collected));
    FullProgress.Set(
        static_cast<float>(std::clamp(collected / std::max(location->GameData->MineData->DynamicMineData->Resources, 1.0), 0.0, 1.0)));
}

// Choosing a resource makes sense only for this kind of target. `Refresh` combines this with the
// check for the effect.
void PriorityResourcesContext::Set(MapObjectTypeId target) {
    _isCorrectTarget = target == MapObjectTypeId::UserOrLocation;
    MarkAsDirty();
}

// Returns nothing if the choice isn't available, even if `SelectedItemId` still holds a resource.
// An ID of 0 counts as a choice, because only negative numbers mean "none".
std::optional<ResourceTypeId> PriorityResourcesContext::PrioritizedResourceTypeId() const {
    if (!IsAvaliable || SelectedItemId < 0) return {};
    return static_cast<ResourceTypeId>(SelectedItemId.Value());
}

void PriorityResourcesContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Effect().OnEffectsChanged); }

void PriorityResourcesContext::Refresh(const UserReadGuard& user) {
    IsAvaliable.Set(_isCorrectTarget && user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::PriotirisedRobberyResource));
    const auto before = user.Units().PrioritizedResourceTypeId();
    // Starts with the resource that is stored for the user. -1 stands for none and matches the
    // check in `PrioritizedResourceTypeId`.
    SelectedItemId.Set(before ? static_cast<int32_t>(*before) : -1);
}

void FutureUnitAbilityContext::Set(const Params& params) {
    AbilityType.Set(static_cast<int32_t>(params.AbilityType));
    AbilityAvailable.Set(params.AbilityAvailable);
    // The caller can decide whether the ability is active. If it leaves this open, any chance
    // above 0 makes the ability active.
    AbilityActive.Set(params.AbilityActive.value_or(params.Probability > 0));
    Value.Set(GetFormattedAbilityValue(params.AbilityType, params.Value));
    // The second condition tests whether the caller has set a value, not whether that value is
    // true. So an ability that was explicitly set to inactive still shows its chance, and "-"
    // appears only if the caller left it open and the chance isn't above 0. A chance of 0.1234
    // becomes 123 and then 12.3 percent.
    if (AbilityActive || params.AbilityActive)
        Probability.SetLocalizedValue("forms-global-variableWithPercentage", std::round(params.Probability * 1000) / 10);
    else
        Probability.Set("-");
}

// The unit depends on the type: a speed, an amount of resources, or for all other types a share. A
// share of 0.255 is shown as 25.5 percent.
String FutureUnitAbilityContext::GetFormattedAbilityValue(SpecialAbilityTypeId type, double value) {
    if (type == SpecialAbilityTypeId::ArmoredOffUnitSpeedDeterminedByTroops)
        return Format("{0:.#} {1}", value, Text("forms-unitInfo-speedKmHour"));
    if (type == SpecialAbilityTypeId::ArtilleryOffBunkerResourcesRobbery) return FormatHelper::FormatNumber(value, 1000);
    return Localizer::Instance()->Localize("forms-global-variableWithPercentage", std::round(value * 1000) / 10);
}

// The list follows `values`: an ability that has only a chance but no value doesn't appear.
List<FutureUnitAbilityContext::Params> FutureUnitAbilityContext::GetSpecialAbilitiesParams(const UserReadGuard& user,
                                                                                           const Dictionary<int32_t, int64_t>& troops,
                                                                                           SpecialAbilityEvent event) {
    const auto values = user.FutureCity().GetSpecialAbilitiesValues(event, troops);
    const auto chances = user.FutureCity().GetSpecialAbilitiesProbabilities(troops, event);
    const auto available = FutureCityWrapperReadOnly::GetAvailableAbilities(event);
    auto abilities = List<Params>::New();
    // `AbilityActive` is left out on purpose of the fallback in `Set`, which then decides by the
    // chance.
    for (const auto& [type, value] : values)
        abilities.Add({.AbilityType = type, .AbilityAvailable = available.Contains(type), .Value = value,
                       .Probability = chances.GetValueOrDefault(type)});
    // Sorted by type, so that the abilities keep their places when the troops change.
    return abilities.OrderBy(&Params::AbilityType);
}

// Stores the event and both groups of troops, so that a later click can calculate the abilities
// again. `AreAdditionalAbilitiesIncluded` isn't touched, so the player's choice survives a new
// selection.
void FutureAbilitiesContext::Set(const UserReadGuard& user, const TroopsFilterSettings& settings, SpecialAbilityEvent event,
                                 const Dictionary<int32_t, int64_t>& selected) {
    _event = event;
    _selected = selected;
    // Cleared first, because for other orders neither branch below fills it, and the troops of the
    // previous call would remain.
    _additional = nullptr;
    const bool isDefence = event == SpecialAbilityEvent::OwnSectorDefence;
    // In defence of the own sector, the player's own troops can be added. For a reinforcement,
    // these are the player's troops that are already at the target.
    if (isDefence)
        _additional = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserAll, {});
    else if (settings.OrderId == TroopsOrderId::Reinforcement && settings.TargetId)
        _additional = TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInOtherSector, {.TargetId = settings.TargetId});
    AdditionalAbilitiesDescription.SetLocalizedValue(isDefence ? "forms-troopsSending-futureUnits-includeOwn"
                                                               : "forms-troopsSending-futureUnits-includeReinforcements");
    AreAdditionalTroopsAvailable.Set(!_additional.IsNullOrEmpty());
    Show(user);
}

// Used by both `Set` and the click, so both get the same result from the stored troops. The
// additional troops count only while the player has included them.
void FutureAbilitiesContext::Show(const UserReadGuard& user) {
    const auto troops = TroopsSendingHelper::AddTwoDictionaries(_selected, AreAdditionalAbilitiesIncluded ? _additional : nullptr);
    Abilities->Set(FutureUnitAbilityContext::GetSpecialAbilitiesParams(user, troops, _event));
}

void FutureAbilitiesContext::ClickReinforcementAbilitiesIncluded() {
    AreAdditionalAbilitiesIncluded.Set(!AreAdditionalAbilitiesIncluded);
    // `Show` reads the switch, so it has to run after the change. It uses the additional troops
    // from the last `Set` and doesn't look for them again.
    Show(AppModel::ReadUserOrUseCurrent());
}

}
