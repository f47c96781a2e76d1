#include "screens/troops/training/UnitShopContext.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/TroopsStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UnitBuyingContext, UnitInfoDefaultContext,
    FIELD(InstantBuyPrice), FIELD(CleanInstantBuyPrice), FIELD(SalePercent), FIELD(AvailableCount),
    METHOD(OnSelectMaxForQueue), METHOD(OnInstantBuy))
VANTREL_TYPE(UnitShopItemContext, RefreshableContext,
    FIELD(TypeId), FIELD(Name), FIELD(Kind), FIELD(Attack), FIELD(Defence), FIELD(ReconDefence), FIELD(HasCount),
    FIELD(HasCountText), FIELD(Price), FIELD(TrainingTime), FIELD(IsAvailable), FIELD(IsSelected), FIELD(IsFutureUnit),
    FIELD(IsHighlighted), FIELD(IsRecommended), FIELD(IsForQuest), FIELD(RankInfoContext), FIELD(Missing),
    METHOD(OnSelectCallback), METHOD(OnOpenCallback))
VANTREL_TYPE(UnitShopTabContext, RefreshableContext, FIELD(Collection), FIELD(Queues), FIELD(ScrollIndex))
VANTREL_TYPE(UnitShopQueueTabContext, RefreshableContext, FIELD(Queues), FIELD(IsEmptyQueue))
VANTREL_TYPE(UnitShopContext, FormContextBase,
    FIELD(Infantry), FIELD(Armoured), FIELD(Artillery), FIELD(Aerospace), FIELD(Queue), FIELD(Tabs), FIELD(BuyContext),
    FIELD(ShowSelected), FIELD(AvailableAmount), FIELD(AmountQueues))

using Type = Ref<const SceneObjectType>;

/// Returns the price for getting troops at once, or null if this isn't possible.
static Ref<Resources> GetInstantPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) {
    return Features()->InstantTroopsBuyingEnabled ? user.Shop().GetInstantTroopsPrice(type, count) : nullptr;
}

/// Returns the largest number of troops that the player can select. If the training queue has a limit, returns this
/// limit, even if the queue is already full. The player can still buy the troops for gold then, because these troops
/// need no training.
int32_t UnitBuyingContext::GetMaxQuantity(const UserReadGuard& user) const {
    const auto& type = *CurrentUnitType();
    const auto queueLimit = GetQueue(user, type).CountLimit;
    if (queueLimit > 0) return static_cast<int32_t>(queueLimit);
    // Without a limit, the number depends on what the player can pay for: training with resources, or immediate
    // delivery with gold. Count at most 100 troops for gold, so that the slider stays usable.
    constexpr int32_t MaxForGold = 100;
    const auto priceOfOne = GetInstantPrice(user, type, 1);
    const int32_t affordableForGold =
        priceOfOne ? UnitBuyingQuantityHelper::CalculateAvailableQuantity(*user.Resources().Raw(), *priceOfOne) : 0;
    return std::max(UnitInfoDefaultContext::GetMaxQuantity(user), std::min(affordableForGold, MaxForGold));
}

/// Returns how many troops of this type the player has ordered but not received yet.
static int64_t CountOrdered(const UserReadGuard& user, int32_t typeId) {
    const auto count = TroopsFactoryWrapper::MustClaimTroops() ? &TroopsOrder::TotalCount : &TroopsOrder::PendingCount;
    return user.Troops().Factory().Orders().Sum([=](const auto& order) {
        return order->TypeId == typeId ? (*order).*count : 0;
    });
}

/// Returns how many of these troops the player must still order to complete all quests that ask for them. New troops
/// count for all these quests, so this is the largest missing number. Returns 0 if there is no such quest.
static int32_t CountForQuests(const UserReadGuard& user, int32_t typeId) {
    int64_t highestCount = 0;
    for (const auto& quest : user.Quests().OpenedStates()) {
        const auto condition = quest->Find(&QuestCompletion::ByTroops);
        const bool asksForType = condition && quest->StateId == QuestStateId::InProgress &&
                                 static_cast<int32_t>(condition->TroopsTypeId) == typeId;
        if (!asksForType) continue;
        const int64_t remainingCount = condition->CountRequired - std::max<int64_t>(condition->CountBuilt, 0);
        highestCount = std::max(highestCount, remainingCount);
    }
    return static_cast<int32_t>(std::max<int64_t>(highestCount - CountOrdered(user, typeId), 0));
}

int32_t UnitBuyingContext::GetDefaultQuantity(const UserReadGuard& user) const {
    const int32_t countForQuests = CountForQuests(user, CurrentUnitType()->Id);
    const int32_t count = countForQuests > 0 ? countForQuests : UnitInfoDefaultContext::GetDefaultQuantity(user);
    return std::min(count, AvailableCount.Value());
}

void UnitBuyingContext::OnSelectMaxForQueue() {
    Quantity->SetValue(Quantity->Value() == AvailableCount ? Quantity->MinQuantity : AvailableCount);
}

/// Shows how many troops the player can train now. This depends on the player's resources and on the free room in the
/// queue. Also shows the price for getting the selected troops at once for gold. If there is a discount, shows the full
/// price, too.
void UnitBuyingContext::ShowQuantity(const UserReadGuard& user) {
    UnitInfoDefaultContext::ShowQuantity(user);
    const auto queue = GetQueue(user, *CurrentUnitType());
    const int32_t affordable = GetAffordable(user);
    AvailableCount.Set(queue.CountLimit > 0 ? static_cast<int32_t>(std::clamp<int64_t>(queue.Free(), 0, affordable))
                                            : affordable);
    _instantPrice = GetInstantPrice(user, *CurrentUnitType(), std::max(Count(), 1));
    InstantBuyPrice->SetPrice(user, _instantPrice);
    const auto fullPriceOfOne = user.Shop().GetInstantPrice(*CurrentUnitType(), 1);
    const auto fullPrice =
        fullPriceOfOne ? ToInt64(RoundHalfAwayFromZero(fullPriceOfOne->GoldMoney * std::max(Count(), 1))) : 0;
    const bool hasDiscount = _instantPrice && fullPrice > ToInt64(_instantPrice->GoldMoney);
    CleanInstantBuyPrice.Set(hasDiscount ? fullPrice : 0);
    SalePercent.Set(static_cast<int32_t>(user.GlobalEvents().StaticDiscounts->BlackMarket()));
}

/// Returns how many purchases for gold are left today.
static int32_t CountPurchasesLeftToday(const UserReadGuard& user) {
    return StaticData::Current()->BlackMarketData->TroopsPurchasesDailyLimit -
           user.BlackMarket().TroopsPurchasesCount();
}

/// Buys the selected troops for gold, without training time. The number of such purchases per day is limited. If the
/// player's income is too low for the upkeep of the new troops, asks for a confirmation first.
void UnitBuyingContext::OnInstantBuy() {
    if (!CurrentUnitType() || Count() < 1 || !_instantPrice) return;
    if (CountPurchasesLeftToday(AppModel::ReadUser()) < 1)
        return ShowMessage("popups-unitInfoBlackMarketContext-errorMessage");
    const auto order =
        New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(CurrentUnitType(), Count(), {}), /*instantBuy=*/true);
    const auto buy = DoLater<BuyCmd>(order, {this, &UnitBuyingContext::MarkAsDirty});
    CheckConsumption(*CurrentUnitType(), Count(), [price = _instantPrice, buy] {
        MiniBankHelper::ValidatePurchase({.Price = price,
                                          .OnOkCallback = buy,
                                          .DescriptionText = Localized("popup-purchaseConformation-instant")});
    });
}

/// Returns false if the player doesn't fulfil the requirements of these troops yet.
static bool CanTrain(const UserReadGuard& user, const Type& type) {
    const auto object = user.Buying().GetBuyingObject(type);
    return object && !object->Buyable().IsLocked();
}

int32_t UnitShopItemContext::KeyOf(const State& state) { return state.Type->Id; }

/// Sets the troop type of this row. The list also calls this at each refresh. The row must stay selected then, so
/// nothing else changes if the type is the same.
void UnitShopItemContext::Set(const State& state) {
    _onSelect = state.OnSelect;
    _isMain = state.IsMain;
    const bool isSameType = _type == state.Type;
    _type = state.Type;
    if (isSameType) return;
    TypeId.Set(_type->Id);
    Name.Set(LocalizedText::TextOf(_type->Name));
    IsSelected.Set(false);
    IsRecommended.Set(false);
    MarkAsDirtyAndResubscribe();
}

void UnitShopItemContext::Subscribe(const UserReadGuard& user) {
    if (!_type) return;
    if (const auto object = user.Buying().GetBuyingObject(_type)) Subscriber.Enable(object->Buyable().OnChanged);
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows a troop type in the shop: its rank, its values, and the first requirement that the player doesn't fulfil yet.
void UnitShopItemContext::Refresh(const UserReadGuard& user) {
    if (!_type) return;
    IsAvailable.Set(CanTrain(user, _type));
    const auto required = New<UnitRequiredObjectsContext>();
    required->Set(user, _type, UnitSource::Default);
    Missing.Set(required->ShowRequired ? (*required->RequiredItems)[0]->NameAndLevel() : "");
    IsFutureUnit.Set(_type->TroopsInfo->IsFutureTroop());
    IsForQuest.Set(CountForQuests(user, _type->Id) > 0);
    RankInfoContext->Set(_type, New<UnitRankInfoProvider>(/*showBattleExp=*/false), TroopsOwnerType::Own);
    ShowValues(user);
    RefreshOnNormalized(user);
}

/// Shows the kind of the troops and their power. The numbers are rounded down. Scouts have a value for reconnaissance
/// instead of an attack. Values that the troops don't have are "".
void UnitShopItemContext::ShowValues(const UserReadGuard& user) {
    constexpr int32_t FirstLevel = 1;
    const auto& info = *_type->TroopsInfo;
    const auto& battle = *info.GetLevelInfo(FirstLevel)->BattleParameters;
    const bool isRecon = info.KindId == TroopsKindId::Recon;
    const bool canAttack = !isRecon && battle.Attack > 0;
    const bool canDefend = battle.GetAverageDefence() > 0;
    // A general in the base makes its defenders and the scouts stronger, but not troops that attack.
    const TroopsPowerParams generals{.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    const auto& troops = user.Troops();
    Kind.Set(info.KindId);
    Attack.Set(canAttack ? TroopsTexts::Whole(troops.GetAttackPower(*_type, {})) : "");
    Defence.Set(canDefend ? TroopsTexts::Whole(troops.GetAverageDefenderPower(*_type, generals)) : "");
    ReconDefence.Set(isRecon ? TroopsTexts::Whole(troops.GetReconPower(*_type, generals)) : "");
}

/// Shows how many of these troops the player has in the base and in the bunker, and what one more costs.
void UnitShopItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!_type) return;
    const auto countIn = [this](const Dictionary<int32_t, int64_t>& troops) {
        return troops ? troops.GetValueOrDefault(_type->Id) : 0;
    };
    HasCount.Set(countIn(user.Troops().Get()->CountByType) +
                 countIn(TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInBunker, {})));
    // Amount() shows 123,400 as "123.4K". There is no room for the decimal place, so round down to thousands.
    const int64_t shownCount = HasCount < 100'000 ? HasCount.Value() : HasCount / 1000 * 1000;
    HasCountText.Set(FormatHelper::Amount(static_cast<double>(shownCount)));
    Price->SetPrice(user, user.Shop().GetPrice(*_type, /*level=*/1, /*withDiscount=*/true));
    TrainingTime.Set(FormatHelper::GetDateTimeString(TroopsTexts::GetTrainingTimeWithBonuses(user, *_type),
                                                     DateFormatModes::Full));
}

void UnitShopItemContext::Select(int32_t typeId) {
    IsSelected.Set(typeId == TypeId);
    IsHighlighted.Set(typeId == 0 ? _isMain : IsSelected.Value());
    if (IsSelected) IsRecommended.Set(false);
}

void UnitShopItemContext::OnSelectCallback() {
    if (Missing.Value() != "") return OnOpenCallback();
    _onSelect.SafeInvoke(IsSelected ? 0 : TypeId.Value());
}

void UnitShopItemContext::OnOpenCallback() {
    if (IsFutureUnit && !AppModel::ReadUser().FutureCity().FutureCityAvailable())
        return AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
    AppViewModel::Forms()->Open(New<UnitInfoState>(_type, UnitSource::Default, TroopsOwnerType::Own));
}

/// Returns the groups of troops on a tab. The tab for infantry, for example, has `Infantry` and `Infantry2`. If the
/// server has the city of the future, the tab also has `FutureInfantry`.
static List<TroopsGroupId> GroupsOf(UnitShopTab tab) {
    using enum TroopsGroupId;
    const auto groups = [](TroopsGroupId usual, TroopsGroupId second, TroopsGroupId future) {
        const bool hasFuture = Features()->FutureCity->Enabled;
        return hasFuture ? List{usual, second, future} : List{usual, second};
    };
    switch (tab) {
    case UnitShopTab::Infantry: return groups(Infantry, Infantry2, FutureInfantry);
    case UnitShopTab::Armoured: return groups(Armoured, Armoured2, FutureArmoured);
    case UnitShopTab::Artillery: return groups(Artillery, Artillery2, FutureArtillery);
    default: return groups(Aerospace, Aerospace2, FutureAerospace);
    }
}

/// Returns the troop types that this tab sells, which are all types of its groups except strategic units. Types that
/// the player can train now come first, and locked types last. Both parts are sorted by the price in future plasma, and
/// then by the price in biochips.
List<Type> UnitShopTabContext::GetTroops(const UserReadGuard& user) const {
    const auto groups = GroupsOf(_tab);
    const auto types = StaticData::Current()->SceneObjectTypes.Where([&](const Type& type) {
        return TroopsTypeIdExtensions::IsTrainable(*type) && groups.Contains(type->TroopsInfo->GroupId);
    });
    return types.OrderBy([&](const Type& type) {
        constexpr int32_t FirstLevel = 1;
        const auto level = type->SaleableInfo->GetLevelInfo(FirstLevel);
        const auto price = level && level->Price ? level->Price : Resources::Empty();
        return std::tuple(!CanTrain(user, type), price->FuturePlasma, price->Biochips);
    });
}

/// Returns the training queues. Each main group of troops has one. Scouts have their own queue (`Infantry2`), and all
/// troops of the future share one (`FutureUnits1`).
static List<UnitShopQueueItemContext::State> TrainingQueues() {
    using enum TroopsGroupId;
    List<UnitShopQueueItemContext::State> queues{{Infantry, "forms-unitShop-queueTab-infantryBlock"},
                                                 {Armoured, "forms-unitShop-queueTab-armouredBlock"},
                                                 {Artillery, "forms-unitShop-queueTab-artilleryBlock"},
                                                 {Aerospace, "forms-unitShop-queueTab-aerospaceBlock"},
                                                 {Infantry2, "forms-unitShop-queueTab-intelligenceBlock"}};
    if (Features()->FutureCity->Enabled) queues.Insert(0, {FutureUnits1, "forms-unitShop-queueTab-futureUnitsBlock"});
    return queues;
}

void UnitShopTabContext::Initialize(const UserReadGuard&) {
    const auto groups = GroupsOf(_tab);
    Queues->Set(TrainingQueues().Where([&](const auto& queue) { return groups.Contains(queue.GroupId); }));
}

void UnitShopTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}

/// Returns the id of the troop type that the tab suggests to train, or 0. This is the type for which the player came
/// from another screen, or else the first one that a quest asks for.
int32_t UnitShopTabContext::GetMainType(const UserReadGuard& user, const List<Type>& types) const {
    const auto available = types.Where([&](const Type& type) { return CanTrain(user, type); });
    auto main = available.FirstOrDefault([this](const Type& type) { return type->Id == _recommendedTypeId; });
    if (!main) main = available.FirstOrDefault([&](const Type& type) { return CountForQuests(user, type->Id) > 0; });
    return main ? main->Id : 0;
}

/// Lists the troop types. If the player comes from a quest that asks for one of them, marks this type and scrolls to
/// it. Then clears the hint from the quest (`typeIdForQuest`), so that the next refresh doesn't scroll back.
void UnitShopTabContext::Refresh(const UserReadGuard& user) {
    const auto types = GetTroops(user);
    auto& typeIdForQuest = QuestsUtils::Hints().QuestTroopTypeId;
    const int32_t recommendedIndex =
        typeIdForQuest ? types.FindIndex([&](const Type& type) { return type->Id == *typeIdForQuest; }) : -1;
    if (recommendedIndex >= 0) _recommendedTypeId = *typeIdForQuest;
    const int32_t mainTypeId = GetMainType(user, types);
    Collection->Set(types.Select([&](const Type& type) {
        return UnitShopItemContext::State{type, _onSelect, type->Id == mainTypeId};
    }));
    Select(_selectedTypeId);  // The suggested type may have changed, so update which row is highlighted.
    if (recommendedIndex < 0) return;
    (*Collection)[recommendedIndex]->IsRecommended.Set(true);
    ScrollIndex.Set(recommendedIndex);
    typeIdForQuest.reset();
}

bool UnitShopTabContext::Select(int32_t typeId) {
    _selectedTypeId = typeId;
    bool isFound = false;
    for (int32_t i = 0; i < Collection->Count(); ++i) {
        const auto item = (*Collection)[i];
        item->Select(typeId);
        isFound |= item->IsSelected;
    }
    return isFound;
}

void UnitShopQueueTabContext::Initialize(const UserReadGuard&) { Queues->Set(TrainingQueues()); }
void UnitShopQueueTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}
/// Counts the orders in all queues except the queue for traps, which the defence centre shows.
static int32_t CountOrders(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    return factory.GetAmountOrders() - factory.GetAllOrders(static_cast<int32_t>(TroopsGroupId::Traps)).Count();
}

void UnitShopQueueTabContext::Refresh(const UserReadGuard& user) { IsEmptyQueue.Set(CountOrders(user) == 0); }

/// Creates one tab for each group of troops, and one for the training queue.
UnitShopContext::UnitShopContext()
    : Infantry(UnitShopTab::Infantry, Action<int32_t>(this, &UnitShopContext::OnItemSelect)),
      Armoured(UnitShopTab::Armoured, Action<int32_t>(this, &UnitShopContext::OnItemSelect)),
      Artillery(UnitShopTab::Artillery, Action<int32_t>(this, &UnitShopContext::OnItemSelect)),
      Aerospace(UnitShopTab::Aerospace, Action<int32_t>(this, &UnitShopContext::OnItemSelect)) {
    Tabs->InitWithTabs({Infantry, Armoured, Artillery, Aerospace, Queue});
    Tabs->OnTabIndexChange.Subscribe(_onTabChange);
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChangeByUser);
}

void UnitShopContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

void UnitShopContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-unitShop-headerTitle");
    HelpText.SetLocalizedValue("helperWizard-descriptions-unitShopForm");
    Tabs->SetTab(TabNavigation->CurrentIndex());
    AmountQueues.Set(CountOrders(user));
    ShowLimit(user);
}

/// Shows how many purchases for gold are left today. If there are none, counts down the time until the next day.
void UnitShopContext::ShowLimit(const UserReadGuard& user) {
    const int32_t remainingPurchases = CountPurchasesLeftToday(user);
    if (remainingPurchases > 0) {
        AvailableAmount.SetLocalizedValue("forms-blackMarket-troops-limit", remainingPurchases);
        Subscriber.DisableOnNormalized();
        return;
    }
    const auto tomorrow = AppModel::ServerTime().UtcNow().Date() + TimeSpan::FromHours(24);
    AvailableAmount.SetLocalizedValue(
        "forms-blackMarket-troops-availableAfter",
        FormatHelper::GetDateTimeString(tomorrow - user.Normalization().Time(), DateFormatModes::Full));
    Subscriber.EnableOnNormalized(user);  // updates the remaining time each second
}

/// Selects a troop type in the tab that sells it, and shows its price. 0 clears the selection.
void UnitShopContext::OnItemSelect(int32_t typeId) {
    bool isFound = false;
    for (const auto& tab : List<Ref<UnitShopTabContext>>{Infantry, Armoured, Artillery, Aerospace})
        isFound |= tab->Select(typeId);
    ShowSelected.Set(isFound);
    BuyContext->Set(isFound ? StaticData::GetObjectType(typeId) : nullptr);
}

}
