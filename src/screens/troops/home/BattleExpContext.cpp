#include "screens/troops/home/BattleExpContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierCommands.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BattleExpItemContext, UnitRankContext,
    FIELD(TypeId), FIELD(Name), FIELD(StateId), FIELD(AttackBonus), FIELD(DefenceBonus), FIELD(BonusMaxValue),
    FIELD(CanRedistribute), FIELD(IsRecommended), FIELD(ExpRequired), FIELD(RequiredLevelPoints),
    FIELD(LevelPointsPrice), FIELD(RequiredItems), FIELD(TimeRequired), FIELD(Job), METHOD(OnAssignPointsClicked),
    METHOD(OnReassignPointsClicked), METHOD(OnLevelPointsClicked), METHOD(OnOpenUnitInfo))
VANTREL_TYPE(BattleExpTabContext, RefreshableContext, FIELD(BattleExpItems), FIELD(LevelUpPoints))
VANTREL_TYPE(BattleExpTabMarkerContext, RefreshableContext, FIELD(TabMarkerState))
VANTREL_TYPE(BattleExpContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(BattleExp), FIELD(MarkerContext), FIELD(Tabs))
VANTREL_TYPE(BattleExpUnitExpPopupContext, PopupContextBase,
    FIELD(TroopName), FIELD(CurrentFreePoints), FIELD(CurrentAttackPoints), FIELD(CurrentDefencePoints),
    FIELD(AttackProgressValue), FIELD(DefenceProgressValue), FIELD(AttackPlusButtonEnabled),
    FIELD(AttackMinusButtonEnabled), FIELD(DefencePlusButtonEnabled), FIELD(DefenceMinusButtonEnabled),
    FIELD(CanAllocatePoints), FIELD(TroopsType), FIELD(IsMutant), FIELD(IsRecommended), METHOD(OnAttackPlusClick),
    METHOD(OnAttackMinusClick), METHOD(OnDefencePlusClick), METHOD(OnDefenceMinusClick), METHOD(OnApplyClick),
    METHOD(OnCloseClick))

static bool HasRanks() { return Features()->TroopsLevels->Enabled; }

/// Returns the tiers of the troops that this building upgrades. A tier is a group of types with a common rank.
static List<Ref<const TroopsTier>> TiersOf(const UserReadGuard& user, const UserRef<SceneObject>& ref) {
    const auto& building = ref.Get(user);
    const auto troops =
        building && HasRanks() ? TroopsLevelWrapper::GetAffectedTroops(*building, /*includeMutants=*/false) : nullptr;
    if (!troops) return List<Ref<const TroopsTier>>::New();
    const auto data = StaticData::Current();
    return troops.Select([&](int32_t typeId) { return data->GetTroopsTier(data->GetTroopsTierId(typeId)); })
        .Where([](const auto& tier) { return tier != nullptr; })
        .Distinct();
}

int32_t BattleExpItemContext::TierId() const { return Tier() ? static_cast<int32_t>(Tier()->Id) : 0; }

/// Shows a tier, which is a group of troop types with a common rank. The row has the name and the picture of the tier's
/// first type.
void BattleExpItemContext::Set(const UserReadGuard&, const Ref<const TroopsTier>& tier) {
    const auto& affected = tier->AffectedTroopsTypeIds;
    // The first type can be a special form of the troops, for example a mutant. Show their regular form instead.
    _troops =
        affected.IsNullOrEmpty() ? nullptr : StaticData::GetObjectType(TroopsTypeIdExtensions::ToRegular(affected[0]));
    TypeId.Set(_troops ? _troops->Id : 0);
    Name.Set(_troops ? LocalizedText::TextOf(_troops->Name) : "");
    SetTier(tier, New<UnitRankInfoProvider>(/*showBattleExp=*/true), TroopsOwnerType::Own);
}

void BattleExpItemContext::Subscribe(const UserReadGuard& user) {
    UnitRankContext::Subscribe(user);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Shows the rank of the tier, its bonuses, and the requirements for the next rank.
void BattleExpItemContext::Refresh(const UserReadGuard& user) {
    UnitRankContext::Refresh(user);
    if (!HasRank) return;
    const auto& levels = user.TroopsLevels();
    const auto info = levels.GetLevelInfo(TierId());
    const int32_t rank = info && info->ConstructionInfo ? info->Level() : 1;  // 1 if it was never raised
    // During an upgrade, show no requirements for the next rank, because the player has already met them.
    const bool isRunning = TroopsLevelWrapper::IsTroopUpdateInProgress(info);
    const auto next = isRunning ? nullptr : Tier()->GetLevelInfo(rank + 1);
    AttackBonus.Set(info ? info->AttackBonus : 0);
    DefenceBonus.Set(info ? info->DefenceBonus : 0);
    BonusMaxValue.Set(levels.GetMaxUpgradePoints(TierId()));
    CanRedistribute.Set(AttackBonus + DefenceBonus > 0);
    // Mark the troops if a quest asks the player to upgrade them or to distribute their points.
    IsRecommended.Set(QuestsUtils::CheckTargetUnitTierToUpgrade(Tier()->GroupId) ||
                      (UnappliedPoints > 0 && QuestsUtils::CheckUnitsToDistributePoints()));
    const bool lacksObjectsOrLevelPoints = ShowRequirements(user, next);
    StateId.Set(GetState(isRunning, next != nullptr, lacksObjectsOrLevelPoints));
    Job->Set(user, isRunning ? BoostState::ForTroopsTier(TierId()) : nullptr);
}

/// Shows what is still missing for the next rank: buildings and technologies (`objects`), level-up points, and battle
/// experience of the troops. Also shows how long the upgrade takes. Returns true if a building, a technology or
/// level-up points are missing. `next` is null if there is no next rank.
bool BattleExpItemContext::ShowRequirements(const UserReadGuard& user, const Ref<const TroopsTierTypeLevelInfo>& next) {
    const auto& levels = user.TroopsLevels();
    const auto objects = next ? levels.GetMissingRequiredObjects(next) : nullptr;
    RequiredItems->Set(user, objects);
    RequiredLevelPoints.Set(next ? levels.GetMissingLevelUpPoints(next) : 0);
    LevelPointsPrice.Set(next ? next->LevelUpPointsRequired : 0);
    ExpRequired.Set(next && levels.GetMissingBattleExperience(next, TierId()) > 0);
    TimeRequired.Set(
        next && next->ConstructionSeconds > 0
            ? FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(next->ConstructionSeconds), DateFormatModes::Full)
            : "");
    return !objects.IsNullOrEmpty() || RequiredLevelPoints > 0;
}

/// Returns what the player can do with this tier now. Each rank brings bonus points, and the player must distribute
/// them (`UnappliedPoints`) before the next upgrade. Three states say what is missing for the next rank:
/// - `ExpRequirement`: only battle experience.
/// - `UpgradeRequirement`: only other things, which are buildings, technologies or level-up points.
/// - `Default`: both.
BattleExpItemContext::ItemState BattleExpItemContext::GetState(bool isUpgrading, bool hasNextRank,
                                                               bool lacksObjectsOrLevelPoints) const {
    if (isUpgrading) return ItemState::InUpgrade;
    if (UnappliedPoints > 0) return hasNextRank ? ItemState::UnappliedPoints : ItemState::MaxLevelUnappliedPoints;
    if (!hasNextRank) return ItemState::MaxLevel;
    if (lacksObjectsOrLevelPoints) return ExpRequired ? ItemState::Default : ItemState::UpgradeRequirement;
    return ExpRequired ? ItemState::ExpRequirement : ItemState::ReadyForUpgrade;
}

/// Each building upgrades several tiers, but only one at a time. Returns true if the building of this tier is already
/// upgrading one of them.
static bool IsUpgradingTroops(int32_t tierId) {
    const auto user = AppModel::ReadUser();
    // A building has level 0 until its construction is finished.
    const auto building =
        user.Sector().GetBuildingByType(TroopsLevelWrapper::GetUpgradeTroopsBuildingId(tierId), /*minLevel=*/1);
    return building && TiersOf(user, UserRef(user, building)).Any([&](const auto& tier) {
        return TroopsLevelWrapper::IsTroopUpdateInProgress(
            user.TroopsLevels().GetLevelInfo(static_cast<int32_t>(tier->Id)));
    });
}

/// Starts to raise the rank of this tier. If the building is busy, informs the player instead.
void BattleExpItemContext::OnLevelUpClicked() {
    if (!Tier() || StateId != ItemState::ReadyForUpgrade) return;
    if (IsUpgradingTroops(TierId())) return ShowMessage("form-battleExp-alert-levelUp-text");
    Do(New<UpgradeTroopsTierCmd>(TierId()));
}

static void OpenPoints(int32_t troopsTypeId) { AppViewModel::Popups()->Open(New<BattleExpUnitExpState>(troopsTypeId)); }
void BattleExpItemContext::OnAssignPointsClicked() {
    if (_troops) OpenPoints(_troops->Id);
}

/// Offers the items that let the player distribute the bonus points of this tier again.
void BattleExpItemContext::OnReassignPointsClicked() {
    if (!_troops) return;
    const auto state = New<BuyAndUseItemState>();
    state->Items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId().GetValueOrDefault(
        BlackMarketItemTypeId::RedistributeTroopsTierUpgradePointsItems);
    state->Header = Localized("form-battleExp-alert-bayAndApplayRedistribute-title");
    state->Description = Localized("form-battleExp-alert-bayAndApplayRedistribute-text");
    // Set both values to 0, so that all points are free again. Then let the player distribute them.
    constexpr int32_t AttackPoints = 0, DefencePoints = 0;
    const auto redistribute = New<RedistributeUpgradePointsCmd>(TierId(), AttackPoints, DefencePoints)
                                  ->IfOk([troopsTypeId = _troops->Id] { OpenPoints(troopsTypeId); });
    state->Use = [use = DoLater(redistribute)](const Ref<const BlackMarketItem>&) { use(); };
    AppViewModel::Popups()->Open(state);
}

/// The player pays for each rank with level-up points. Opens the list of the player's items that bring such points. If
/// the player has no such items, opens the market.
void BattleExpItemContext::OnLevelPointsClicked() {
    const bool hasItems = AppModel::ReadUser().BlackMarket().GetItemsCount([](const BlackMarketItem& item) {
        return item.ItemTypeId() == BlackMarketItemTypeId::TroopsLevelUpPointsItems;
    }) > 0;
    AppViewModel::Forms()->Open(hasItems ? FormType::MyItemsForm : FormType::BlackMarketForm,
                                New<BlackMarketState>(Categories::UnitsLevelUpPoints));
}

void BattleExpItemContext::OnOpenUnitInfo() {
    if (_troops) AppViewModel::Forms()->Open(New<UnitInfoState>(_troops, UnitSource::Default, TroopsOwnerType::Own));
}

void BattleExpTabContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}
void BattleExpTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.TroopsLevels().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);  // each level brings points
    if (const auto& building = _building.Get(user))
        Subscriber.Enable(building->ConstructionInfo->Constructible().OnLevelChanged);
}
void BattleExpTabContext::Refresh(const UserReadGuard& user) {
    BattleExpItems->Set(user, TiersOf(user, _building));
    LevelUpPoints.Set(user.TroopsLevels().LevelUpPoints());
}

void BattleExpTabMarkerContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}
void BattleExpTabMarkerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.TroopsLevels().OnChanged);
    if (const auto& building = _building.Get(user))
        Subscriber.Enable(building->ConstructionInfo->Constructible().OnLevelChanged);
}
/// Marks the tab if the player can distribute points or raise a rank, or if a rank is being raised. The building can
/// have several tiers but only one marker, so shows the marker that is most important.
void BattleExpTabMarkerContext::Refresh(const UserReadGuard& user) {
    const auto& levels = user.TroopsLevels();
    const auto getMarker = [&](const TroopsTier& tier) {
        const auto tierId = static_cast<int32_t>(tier.Id);
        const auto info = levels.GetLevelInfo(tierId);
        const int32_t rank = info ? info->Level() : 1;
        const auto next = tier.GetLevelInfo(rank + 1);
        if (info && info->UnappliedPoints > 0) return TabMarkerId::UnappliedPoints;
        if (levels.IsTroopUpdateInProgress(info)) return TabMarkerId::LevelUpInProgress;
        return next && levels.IsRequirementsMet(next, tierId) ? TabMarkerId::CanLevelUp : TabMarkerId::Undefined;
    };
    auto mostImportant = TabMarkerId::Undefined;
    for (const auto& tier : TiersOf(user, _building))
        mostImportant = std::max(mostImportant, getMarker(*tier));  // more important markers have higher numbers
    TabMarkerState.Set(mostImportant);
}

BattleExpContext::BattleExpContext() {
    Tabs->InitWithTabs({BuildingInfo, BattleExp});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

/// Shows a building with the troops whose rank it raises.
void BattleExpContext::Refresh(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    const auto& building = state->Building.Get(user);
    if (!building) return;
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    BuildingInfo->Set(state->Building);
    BattleExp->Set(state->Building);
    MarkerContext->Set(state->Building);
    Tabs->SetTab(state->TabToOpen);
}

/// Prepares the popup where the player distributes points between attack and defence. Remembers how many points were
/// distributed before, because the player can take back only newer points here.
void BattleExpUnitExpPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const int32_t typeId = CurrentState()->TroopTypeId;
    _tierId = StaticData::Current()->GetTroopsTierId(typeId);
    _maxPoints = TroopsLevelWrapper::GetMaxUpgradePoints(_tierId);
    const auto type = StaticData::GetObjectType(typeId);
    TroopName.Set(type ? LocalizedText::TextOf(type->Name) : "");
    TroopsType.Set(typeId);
    IsMutant.Set(TroopsTypeIdExtensions::IsMutant(typeId));
    IsRecommended.Set(QuestsUtils::CheckUnitsToDistributePoints());
    const auto info = user.TroopsLevels().GetLevelInfo(_tierId);
    _attackBefore = info ? info->AttackBonus : 0;
    _defenceBefore = info ? info->DefenceBonus : 0;
    CurrentFreePoints.Set(info ? info->UnappliedPoints : 0);
    CurrentAttackPoints.Set(_attackBefore);
    CurrentDefencePoints.Set(_defenceBefore);
    Show();
}

/// Updates the buttons and the progress bars after the player has given or taken back a point.
void BattleExpUnitExpPopupContext::Show() {
    const int32_t attack = CurrentAttackPoints, defence = CurrentDefencePoints;
    const auto getProgress = [this](int32_t points) {
        return _maxPoints > 0 ? points / static_cast<double>(_maxPoints) : 0;
    };
    AttackProgressValue.Set(getProgress(attack));
    DefenceProgressValue.Set(getProgress(defence));
    // Troops that can only attack take no points for defence, and troops that can only defend take none for attack.
    const auto canGetPoint = [this](TroopsKindId kind, int32_t points) {
        return CurrentFreePoints > 0 && points < _maxPoints && TroopsLevelWrapper::TakesPointsOf(kind, _tierId);
    };
    AttackPlusButtonEnabled.Set(canGetPoint(TroopsKindId::Attacking, attack));
    DefencePlusButtonEnabled.Set(canGetPoint(TroopsKindId::Defensive, defence));
    // Points that were saved earlier can't be taken back here.
    AttackMinusButtonEnabled.Set(attack > _attackBefore);
    DefenceMinusButtonEnabled.Set(defence > _defenceBefore);
    CanAllocatePoints.Set(attack != _attackBefore || defence != _defenceBefore);
}

/// Adds `count` points to attack or defence, and takes them from the free points. `count` is -1 to take a point back.
/// Does nothing if `isAllowed` is false, because the button is disabled then.
void BattleExpUnitExpPopupContext::Give(IntProperty& points, int32_t count, bool isAllowed) {
    if (!isAllowed) return;
    points.Set(points + count);
    CurrentFreePoints.Set(CurrentFreePoints - count);
    Show();
}

/// Reminds the player of points that aren't used yet. The first button returns to the popup, so that the player can use
/// them. The second button calls `ignorePoints`.
static void RemindOfPoints(const String& question, const String& firstButton, const String& secondButton,
                           Action<> ignorePoints) {
    const auto box = Choice(question, firstButton, secondButton);
    box->IsCancellable = false;
    Ask(box, nullptr, std::move(ignorePoints));
}

/// Saves how the player has distributed the points. If some points aren't used yet, reminds the player first.
void BattleExpUnitExpPopupContext::OnApplyClick() {
    if (!CanAllocatePoints) return;
    const auto apply = DoLater(New<DistributeUpgradePointsCmd>(_tierId, CurrentAttackPoints, CurrentDefencePoints),
                              {this, &BattleExpUnitExpPopupContext::ClosePopup});
    if (CurrentFreePoints == 0) return apply();
    RemindOfPoints(Localized("popup-battleExpActivated-alert-applyWithUnallocatedPoints"),
                   Localized("popup-battleExpActivated-alert-apply-buttons-return"),
                   Localized("popup-battleExpActivated-alert-apply-buttons-apply"), apply);
}

void BattleExpUnitExpPopupContext::OnCloseClick() {
    RemindOfPoints(Localized("popup-battleExpActivated-alert-closeWithUnallocatedPoints"),
                   Localized("popup-battleExpActivated-alert-close-buttons-return"),
                   Localized("popup-battleExpActivated-alert-close-buttons-exit"),
                   {this, &BattleExpUnitExpPopupContext::ClosePopup});
}

}
