#include "screens/troops/TroopsInfoContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/TroopsCounts.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RadarCommands.h"
#include "model/map/TowerCommands.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/army/BattleResult.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/Troops.h"
#include "screens/generals/GeneralsCollectionContext.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(TroopsInfoControlContext, RefreshableContext,
    FIELD(Header), FIELD(HeaderVisibility), FIELD(Troops), FIELD(TroopsParameters), FIELD(PowerParamsVisibility),
    FIELD(Generals), FIELD(GeneralsElements), FIELD(SpecialAbilities), FIELD(IsLoading))
VANTREL_TYPE(TroopsInfoContext, FormContextBase,
    FIELD(TroopsInfo), FIELD(OwnerDropDown), FIELD(KindIdDropDown), FIELD(OwnerFilterVisibility),
    FIELD(SendButtonVisibility), FIELD(ReturnFromBunkerVisibility), FIELD(ShowRecallTroopsFromSlotButton),
    FIELD(ShowDynamicMinesButtons), FIELD(ShowRecallFromCoopAttack), FIELD(TroopsOwner), FIELD(IsBunker),
    FIELD(IsBunkerOrder), FIELD(AutoHide), METHOD(OnClickSend), METHOD(OnReinforcementClick),
    METHOD(OnClickReturnFromBunker), METHOD(ClickReturnAllTroopsFromTowerSlot),
    METHOD(RecallTroopsFromCoopAttackSlot), METHOD(OnCollectClick), METHOD(OnRecallSomeClick))

using Category = TroopsFilterCategories;

static bool IsJointAttack(Category category) {
    return category >= Category::ThisUserInCooperativeAttack && category <= Category::MovingToCooperativeAttackUnit;
}

void TroopsInfoControlContext::Set(const TroopsFilterSettings& settings, const TroopsFilter& filter) {
    _settings = settings;
    _filter = filter;
    MarkAsDirty();
}

void TroopsInfoControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.EnableForPower(user);
}

/// Returns the troops of one kind: for attack, defence or reconnaissance. Troops of the future city can both attack and
/// defend, so both of these kinds include them.
static Dictionary<int32_t, int64_t> OfKind(const Dictionary<int32_t, int64_t>& troops, TroopsKindId kind) {
    if (kind == TroopsKindId::All || !troops) return troops;
    const bool includesFutureTroops = kind != TroopsKindId::Recon;
    auto found = Dictionary<int32_t, int64_t>::New();
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (type && type->TroopsInfo &&
            (type->TroopsInfo->KindId == kind || (type->TroopsInfo->IsFutureTroop() && includesFutureTroops)))
            found.Add(typeId, count);
    }
    return found;
}

/// Returns the ranks of the shown troops, by tier. A tier is a group of troop types with a common rank. If a tier is
/// missing in the result, the screen shows the player's current rank.
/// - In a joint attack, troops of several players march together. Their ranks can differ, so they get rank 0, which
///   isn't shown.
/// - While troops wait for a joint attack, the data of this attack contains their ranks. If it doesn't contain the rank
///   of an ally's troops, they get rank 1.
static Dictionary<int32_t, Ref<IRankInfoProvider>> GetRanks(const UserReadGuard& user,
                                                            const TroopsFilterSettings& settings, Category category) {
    constexpr int32_t NoRank = 0, FirstRank = 1;
    const auto ranksInAttack =
        settings.CooperativeAttackId && settings.OwnerId
            ? user.Alliance().CooperativeAttack().GetTroopsTierInfo(*settings.CooperativeAttackId, *settings.OwnerId)
            : nullptr;
    const auto& data = StaticData::Current()->TroopsTiersData;
    auto ranks = Dictionary<int32_t, Ref<IRankInfoProvider>>::New();
    if (!data) return ranks;
    const bool belongToSeveralPlayers = category == Category::CooperativeAttackUnitMovingToTarget;
    const bool belongToAlly = category == Category::AllyInCooperativeAttack;
    for (const auto& tier : data->TroopsTiers) {
        const auto tierId = static_cast<int32_t>(tier->Id);
        const auto* rank = ranksInAttack ? ranksInAttack.Find(tierId) : nullptr;
        if (belongToSeveralPlayers)
            ranks.Add(tierId, New<SimpleUnitRankInfoProvider>(NoRank));
        else if (rank || belongToAlly)
            ranks.Add(tierId, New<SimpleUnitRankInfoProvider>(rank ? *rank : FirstRank));
    }
    return ranks;
}

namespace {

/// The troops in one place. The player's own troops are separate, because only their bonuses are known.
struct Garrison {
    Dictionary<int32_t, int64_t> Others;
    Dictionary<int32_t, TroopsPowerInfo> OwnByType;
    TroopsPowerInfo Own;
};

/// In towers and alliance cities, separates the player's own troops from the troops of other players. For all other
/// places, `Others` contains all troops, even if they belong to the player, and `Own` is empty.
Garrison SplitByOwner(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops,
                      const List<Ref<Unit>>& units, const TroopsFilter& filter) {
    Garrison garrison{.Others = troops};
    const bool isTowerOrCity =
        filter.CategoryFilter == Category::AllUnitsInTower || filter.CategoryFilter == Category::AllUnitsInAllianceCity;
    if (!isTowerOrCity) return garrison;
    garrison.OwnByType = Dictionary<int32_t, TroopsPowerInfo>::New();
    for (const auto& unit : units.Where(UnitIs::ThisUser && UnitIs::InTargetSector && UnitIs::Troops)) {
        const auto ownTroops = OfKind(unit->TroopsPayload->Troops->CountByType, filter.KindIdFilter);
        const auto bonuses = TroopsParametersHelper::GetOwnPowerParams(user, *unit);
        garrison.Own += TroopsPowerInfo::GetTroopsPowerInfo(user, ownTroops, /*isStrategyBonusIncluded=*/true, bonuses);
        garrison.Others = Difference(garrison.Others, ownTroops);
        for (const auto& [typeId, count] : ownTroops)
            if (const auto type = StaticData::GetObjectType(typeId))
                garrison.OwnByType.GetOrAdd(typeId) += TroopsPowerInfo::GetTroopPowerInfo(user, *type, count, bonuses);
    }
    return garrison;
}

}

/// Shows the troops of the selected category with their location, their owner, their generals, their power and their
/// special abilities.
void TroopsInfoControlContext::Refresh(const UserReadGuard& user) {
    const auto category = _filter.CategoryFilter;
    HeaderVisibility.Set(TroopsInfoHelper::GetTroopsInfoHeaderVisibility(category));
    Header->Set(user, _settings, category, {this, &TroopsInfoControlContext::LoadLocations});
    const auto units = TroopsFilterHelper::GetFilteredUnits(user, category, _settings);
    const auto troopsOfAllKinds = TroopsFilterHelper::GetFilteredTroops(user, category, _settings, units);
    const auto troops = OfKind(troopsOfAllKinds, _filter.KindIdFilter);
    const auto owner = UnitHelper::GetTroopsOwnerType(category, _settings.OwnerId);
    const auto generals = GetGenerals(user, units);
    ShowGenerals(user, generals);
    const auto bonuses = GetBonuses(user, generals);
    const auto troopsByOwner = SplitByOwner(user, troops, units, _filter);
    Troops->Set(
        user, troops,
        {.OwnerType = owner,
         .FilterCategory = category,
         .OrderId = IsJointAttack(category) ? TroopsOrderId::Attack : _settings.OrderId,
         .Power = bonuses,
         .Own = troopsByOwner.OwnByType,
         .Ranks = GetRanks(user, _settings, category)});
    PowerParamsVisibility.Set(!IsJointAttack(category));
    TroopsParameters->Set(user, {.Troops = troopsByOwner.Others,
                                 .TroopsPlaceType = category,
                                 .OwnerType = owner,
                                 .Power = bonuses,
                                 .Own = troopsByOwner.Own});
    ShowAbilities(user, troops);
}

/// Returns the bonuses that make the shown troops stronger: the bonuses of their generals and the bonuses for their
/// target.
TroopsPower TroopsInfoControlContext::GetBonuses(const UserReadGuard& user,
                                                 const List<Ref<UserVantrelDataGeneral>>& generals) const {
    // Troops in an outpost get no bonuses. For a joint attack, `TargetId` is the player who has started the attack, so
    // the bonuses for the real target aren't known here.
    if (_settings.IsCooperativeAttack || _settings.ExternalSlotId) return {};
    return TroopsParametersHelper::GetPowerParams(user, _settings.OrderId, _settings.TargetId, _settings.MapObjTypeId,
                                                  generals);
}

/// Shows the special abilities of the troops. Only troops from the future city, the second part of the player's base,
/// have such abilities.
void TroopsInfoControlContext::ShowAbilities(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops) {
    const auto event = GetSpecialAbilityEvent(user);
    if (event == SpecialAbilityEvent::Unavailable || TroopsFilterHelper::FilterFutureTroops(troops).IsNullOrEmpty())
        SpecialAbilities->Clear();
    else
        SpecialAbilities->Set(FutureUnitAbilityContext::GetSpecialAbilitiesParams(user, troops, event));
}

/// Returns the generals who lead the shown troops. In the player's own base, these are only the generals of a single
/// ally's troops, and the generals of troops that wait for a joint attack.
List<Ref<UserVantrelDataGeneral>> TroopsInfoControlContext::GetGenerals(const UserReadGuard& user,
                                                                        const List<Ref<Unit>>& units) const {
    auto allGenerals = List<Ref<UserVantrelDataGeneral>>::New();
    constexpr int64_t SeveralOwners = 0;  // null also means that the troops belong to several players
    const bool belongToSingleAlly =
        _settings.OwnerId.value_or(SeveralOwners) != SeveralOwners && _settings.OwnerId != AppModel::UserId();
    const bool areInOwnBase = _settings.TargetId == AppModel::UserId();
    const bool showNoGenerals = areInOwnBase && !belongToSingleAlly && !_settings.IsCooperativeAttack;
    if (!units || !StaticData::Current()->GeneralsData || showNoGenerals) return allGenerals;
    const auto add = [&](const GeneralsWrapper::GeneralList& generals) {
        if (generals) allGenerals.AddRange(generals);
    };
    for (const auto& unit : units) {
        if (_settings.UnitId && unit->UnitId != *_settings.UnitId) continue;
        add(user.Generals().GetUnitGenerals(*unit));
        if (const auto supportByPlayer = user.Generals().GetUnitSupportGenerals(*unit))
            for (const auto& [userId, generals] : supportByPlayer) add(generals);
    }
    return allGenerals;
}

/// Shows the generals. A tap on a general opens a description. Each general has an element: rock, paper or scissors. If
/// the troops belong to several players, also shows how many generals have each of these elements.
void TroopsInfoControlContext::ShowGenerals(const UserReadGuard& user,
                                            const List<Ref<UserVantrelDataGeneral>>& generals) {
    Generals->Fill<GeneralItemContext>(generals, [&](GeneralItemContext& row, const auto& general) {
        row.ShowLooks(user, *general);
        row.OnSelect = [type = general->TypeId, rarity = general->Rarity](int64_t) {
            AppViewModel::Popups()->Open(New<GeneralDescriptionState>(type, rarity));
        };
    });
    GeneralsElementsPresence elements;
    if (!_settings.OwnerId) {
        for (const auto& general : generals) {
            if (general->Element == GeneralElement::Rock)
                ++elements.Rocks;
            else if (general->Element == GeneralElement::Paper)
                ++elements.Papers;
            else
                ++elements.Scissors;
        }
    }
    GeneralsElements->Set(elements);
}

/// Returns the battle in which the troops can take part at their current place, for example the defence of the player's
/// base. Special abilities depend on the type of battle. Returns `Unavailable` if no special ability works at this
/// place, or if the troops belong to another player.
SpecialAbilityEvent TroopsInfoControlContext::GetSpecialAbilityEvent(const UserReadGuard&) const {
    using enum SpecialAbilityEvent;
    const auto category = _filter.CategoryFilter;
    const bool isCategoryOfOwnTroops = category == Category::ThisUserAll ||
                                       category == Category::ThisUserInOtherSector ||
                                       category == Category::ThisUserInCooperativeAttack;
    // Three categories contain the troops of the player `OwnerId`, who can also be an ally.
    const bool isCategoryOfOneOwner = category == Category::AllyUnitInTower ||
                                      category == Category::AllyUnitInAllianceCity ||
                                      category == Category::AllyUnitInExternalBuilding;
    const bool areOwn = isCategoryOfOwnTroops || (_settings.OwnerId == AppModel::UserId() && isCategoryOfOneOwner);
    if (!areOwn || _settings.OrderId == TroopsOrderId::Bunker || !_settings.TargetId) return Unavailable;
    if (*_settings.TargetId == AppModel::UserId()) return OwnSectorDefence;
    const auto location = AppModel::LocationNotes().GetByTargetId(*_settings.TargetId);
    if (!location || _settings.OrderId != TroopsOrderId::Reinforcement) return Unavailable;
    if (location->IsCity()) return AllianceCityReinforcement;
    return location->IsTower() ? TowerReinforcement : Unavailable;
}

/// Requests the locations that the radar has found, because the target may be one of them. Asks only once for each
/// target: if the answer doesn't contain the target, another request wouldn't help.
void TroopsInfoControlContext::LoadLocations() {
    if (_answeredTarget == _settings.TargetId) return;
    const auto cmd = New<GetRadarLocationsCmd>();
    cmd->IfOk([self = Ref(this), target = _settings.TargetId] {
        self->_answeredTarget = target;
        self->MarkAsDirty();
    });
    _locations->Send(cmd, [self = Ref(this)] { self->IsLoading.Set(false); });
    IsLoading.Set(_locations->IsRunning());
}

/// Prepares the two filters of the screen: by owner and by kind of troops.
void TroopsInfoContext::Initialize(const UserReadGuard&) {
    const auto categories =
        List<String>{"forms-troopsInfo-filterAll", "forms-troopsInfo-filterMine", "forms-troopsInfo-filterAlly"};
    const auto kinds = List<String>{"forms-troopsInfo-filterAll", "forms-troopsInfo-filterAttack",
                                    "forms-troopsInfo-filterDefense", "forms-troopsInfo-filterIntelligence"};
    const auto state = NotEmptyState();
    constexpr int32_t AllKinds = 0;
    KindIdDropDown->SetLocalized(kinds, AllKinds);
    KindIdDropDown->OnItemSelected.Subscribe(_onFilter);
    if (state->TurnOnDropDownFilter)
        OwnerDropDown->SetLocalized(categories, static_cast<int32_t>(state->Filter.CategoryFilter));
    OwnerDropDown->OnItemSelected.Subscribe(_onFilter);
}

void TroopsInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Locations().LocationsChanged);  // troops of others in towers
    if (NotEmptyState()->FilterSettings.CooperativeAttackId)
        Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
}

Ref<Unit> TroopsInfoContext::FindUnit(const UserReadGuard& user) const {
    const auto& settings = CurrentState->FilterSettings;
    if (!settings.UnitId) return nullptr;
    const auto units = TroopsFilterHelper::GetFilteredUnits(user, CurrentState->Filter.CategoryFilter, settings);
    return units ? units.FirstOrDefault([&](const Ref<Unit>& unit) { return unit->UnitId == *settings.UnitId; })
                 : nullptr;
}

bool TroopsInfoContext::IsDynamicMine(const UserReadGuard& user) const {
    if (const auto& note = CurrentState->DynamicLocationNote) return note->IsDynamicMine();
    const auto& location = CurrentState->LocationRef.Get(user);
    return location && location->IsDynamicMine();
}

/// Shows the troops that pass the filters. If the screen shows a single march and this march has ended, returns to the
/// previous screen.
void TroopsInfoContext::Refresh(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    const auto& settings = state->FilterSettings;
    const auto unit = FindUnit(user);
    if (settings.UnitId && !unit) {
        // The troops have left this place, for example to return home. If they waited for a joint attack, and this
        // attack has left or was cancelled, `CheckIfAttackDisappeared` informs the player.
        CooperativeAttacksHelper::CheckIfAttackDisappeared(user, settings.TargetId, settings.CooperativeAttackId);
        return AppViewModel::Forms()->OpenPrevious();
    }
    const auto category = state->TurnOnDropDownFilter ? Category{OwnerDropDown->Index()} : state->Filter.CategoryFilter;
    TroopsInfo->Set(settings, {category, TroopsInfoHelper::GetKindIdFilterIndex(KindIdDropDown->Index())});
    TitleText.SetLocalizedValue(
        TroopsLocalizationHelper::GetTroopsInfoTitle(category, unit, settings.TargetId, IsDynamicMine(user)));
    OwnerFilterVisibility.Set(state->TurnOnDropDownFilter);
    IsBunkerOrder.Set(settings.OrderId == TroopsOrderId::Bunker);
    ShowActions(user, unit);
}

/// Returns true if the player may send troops of other members home from the alliance's towers.
static bool CanRecallFromTowers(const UserReadGuard& user) {
    if (!user.Alliance().HasAlliance()) return false;
    const auto permitted = user.Alliance().Towers().MembersPermittedToReturnTowerTroopsFromSlots();
    return user.Alliance().IsAllianceLead() || (permitted && permitted.Contains(AppModel::UserId()));
}

/// Shows the buttons that fit the troops, for example for sending more troops, for calling troops out of the bunker, or
/// for collecting the resources from a dynamic mine.
void TroopsInfoContext::ShowActions(const UserReadGuard& user, const Ref<Unit>& unit) {
    const auto& settings = CurrentState->FilterSettings;
    const auto category = CurrentState->Filter.CategoryFilter;
    const bool areOwn = settings.OwnerId == AppModel::UserId();
    const bool isBunker = category == Category::ThisUserInBunker;
    IsBunker.Set(isBunker);
    // `OnClickSend` can't send troops to a joint attack, so hide its button there. `OnReinforcementClick` does this.
    // Its button is visible if `TroopsOwner` is true.
    SendButtonVisibility.Set(areOwn && !IsJointAttack(category) && (!isBunker || user.Sector().HasActiveBunker()) &&
                             TroopsInfoHelper::GetSendButtonVisibility(category, settings.TargetId) &&
                             TroopsInfoHelper::CheckIfUnitCompoundCanBeChanged(category, settings.OwnerId));
    ReturnFromBunkerVisibility.Set(isBunker && !TroopsInfoHelper::CheckIfBunkerIsEmpty(user));
    ShowRecallTroopsFromSlotButton.Set(!areOwn && settings.TowerUnitSlotId && category == Category::AllyUnitInTower &&
                                       CanRecallFromTowers(user));
    ShowDynamicMinesButtons.Set(IsDynamicMine(user));
    const bool areWaitingForAttack = settings.CooperativeAttackId && unit && unit->StateInTargetSector;
    TroopsOwner.Set(areWaitingForAttack && areOwn);
    // The troops of a joint attack gather at the base of the player who has started it. This player can remove only the
    // troops of others. Other members can remove only their own troops.
    const bool isInitiator = settings.TargetId == AppModel::UserId();
    const bool canRemove = isInitiator ? !areOwn : areOwn;
    ShowRecallFromCoopAttack.Set(areWaitingForAttack && canRemove);
}

/// Opens the screen where the player selects troops for an order. `category` determines which troops the player can
/// select. A player without a base on the map can only move troops into the bunker or call them back.
void TroopsInfoContext::Send(Category category, TroopsOrderId order, int64_t ownerId, int64_t targetId) const {
    const bool needsBaseOnMap = order != TroopsOrderId::Bunker && order != TroopsOrderId::Return;
    if (needsBaseOnMap && !TroopsSendingHelper::IfUserOnMap()) return;
    const auto& settings = CurrentState->FilterSettings;
    auto sending = TroopsFilterSettings::ComplexSetting(ownerId, targetId, {}, MapObjectTypeId::UserOrLocation, order);
    if (settings.TowerUnitSlotId)
        sending = TroopsFilterSettings::TowerSlot(ownerId, targetId, settings.TowerUnitSlotId, {}, order);
    else if (settings.CooperativeAttackId || settings.IsCooperativeAttack)
        sending = TroopsFilterSettings::CooperativeAttack(ownerId, targetId, {}, settings.CooperativeAttackId, order);
    const auto state = New<TroopsSendingState>(sending, category);
    state->Filter.KindIdFilter = TroopsKindId::All;
    state->MineInfo = New<DynamicMineInfo>(CurrentState->LocationRef, CurrentState->DynamicLocationNote, order);
    TroopsSendingHelper::Open(state);
}

/// Lets the player send more troops to the shown place or into the bunker. Novices are protected. So if the place
/// belongs to a player, `CheckAndWarnNewbie` can refuse this or ask for a confirmation.
void TroopsInfoContext::OnClickSend() {
    const auto& settings = CurrentState->FilterSettings;
    if (!settings.TargetId) return;
    const bool isBunker = CurrentState->Filter.CategoryFilter == Category::ThisUserInBunker;
    const Action<> send = [self = Ref(this), isBunker] {
        const auto& settings = self->CurrentState->FilterSettings;
        self->Send(Category::ThisUserAll, isBunker ? TroopsOrderId::Bunker : TroopsOrderId::Reinforcement,
                   settings.OwnerId.value_or(AppModel::UserId()), *settings.TargetId);
    };
    const bool isTargetPlayer = *settings.TargetId >= 0;  // locations have negative ids
    if (isTargetPlayer)
        TroopsSendingHelper::CheckAndWarnNewbie(AppModel::UserNotes()[*settings.TargetId], settings.OrderId, send);
    else
        send();
}

void TroopsInfoContext::OnReinforcementClick() {
    if (TroopsOwner)
        Send(Category::ThisUserAll, TroopsOrderId::Attack, AppModel::UserId(), *CurrentState->FilterSettings.TargetId);
}

/// Lets the player select the troops that leave the bunker.
void TroopsInfoContext::OnClickReturnFromBunker() {
    const auto& settings = CurrentState->FilterSettings;
    const auto userId = AppModel::UserId();
    const auto owner = settings.OwnerId.value_or(userId);
    Send(CurrentState->Filter.CategoryFilter, TroopsOrderId::Return, owner,
         owner == userId ? settings.TargetId.value_or(userId) : userId);
}

/// Asks the player, and then sends the troops of another member home from their slot in a tower.
void TroopsInfoContext::ClickReturnAllTroopsFromTowerSlot() {
    const auto& settings = CurrentState->FilterSettings;
    if (!settings.TowerUnitSlotId || !settings.TargetId) return;
    const auto text = [](const char* key) { return Localized(key); };
    Ask(text("forms-emitterInfo-unitsTab-returnTroopsFromEmitterSlotConfirmation"),
        New<ReturnUnitFromTowerSlotCmd>(std::abs(*settings.TargetId), *settings.TowerUnitSlotId, /*troops=*/nullptr,
                                        /*returnAll=*/true),
        [text] {
            AppViewModel::Dialogs()->OpenMessageBox(text("forms-emitterInfo-unitsTab-troopsFromEmitterSlotReturned"));
            AppViewModel::Forms()->OpenPrevious();
        });
}

/// Asks the player, and then removes the shown troops from the joint attack.
void TroopsInfoContext::RecallTroopsFromCoopAttackSlot() {
    const auto& settings = CurrentState->FilterSettings;
    if (!ShowRecallFromCoopAttack || !settings.OwnerId || !settings.TargetId) return;
    const bool isOwn = *settings.OwnerId == AppModel::UserId();
    Ask(Warning(Localized(isOwn ? "popup-alert-removeOwnTroopsFromJointAttack"
                                : "popup-alert-removeForeignTroopsFromJointAttack")),
        New<ExcludeUserFromAttackCmd>(*settings.TargetId, *settings.CooperativeAttackId, *settings.OwnerId),
        [] { AppViewModel::Forms()->OpenPrevious(); });
}

/// Asks the player, and then sends the troops in a dynamic mine home with the resources that they have mined.
void TroopsInfoContext::OnCollectClick() {
    int64_t id = 0;
    if (const auto& note = CurrentState->DynamicLocationNote)
        id = note->Id;
    else if (const auto& location = CurrentState->LocationRef.Get(AppModel::ReadUser()))
        id = location->Id;
    if (const auto collect = LocationsHelper::CollectResourcesFromDynamicMine(id))
        Ask(Localized("items-dynamicMine-onSend"), collect, [] { AppViewModel::Forms()->OpenPrevious(); });
}

void TroopsInfoContext::OnRecallSomeClick() {
    Send(CurrentState->Filter.CategoryFilter, TroopsOrderId::Return, AppModel::UserId(),
         *CurrentState->FilterSettings.TargetId);
}

}
