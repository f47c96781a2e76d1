#include "screens/troops/training/UnitShopContext.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TroopsCommands.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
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
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/TroopsStates.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UnitBuyingContext, UnitInfoDefaultContext,
    "Assets.Mobile.ViewModel.Vantrel.Forms.UnitShop.VantrelUnitBuyingContext",
    FIELD(InstantBuyPrice), FIELD(CleanInstantBuyPrice), FIELD(SalePercent), FIELD(AvailableCount),
    METHOD(OnSelectMaxForQueue), METHOD(OnInstantBuy))
VANTREL_TYPE(UnitShopItemContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopItemContext",
    FIELD(TypeId), FIELD(Name), FIELD(Kind), FIELD(Attack), FIELD(Defense), FIELD(ReconDefense), FIELD(Speed),
    FIELD(HasCount), FIELD(AvailableCount), FIELD(IsAvailable), FIELD(IsSelected), FIELD(IsFutureUnit),
    FIELD(IsRecommended), FIELD(RankInfoContext), FIELD(Missing), METHOD(OnSelectCallback), METHOD(OnOpenCallback))
VANTREL_TYPE(UnitShopTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopTabContext",
    FIELD(Collection), FIELD(ScrollIndex))
VANTREL_TYPE(UnitShopQueueTabContext, RefreshableContext,
    "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopQueueTabContext",
    FIELD(Queues), FIELD(IsEmptyQueue))
VANTREL_TYPE(UnitShopContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopContext",
    FIELD(Infantry), FIELD(Armoured), FIELD(Artillery), FIELD(Aerospace), FIELD(Queue), FIELD(Tabs), FIELD(BuyContext),
    FIELD(ShowSelected), FIELD(AvailableAmount), FIELD(AmountQueues))

using Type = Ref<const SceneObjectType>;

/// Returns the price for getting troops at once, or null if this isn't possible.
static Ref<Resources> GetInstantPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) {
    return Features()->InstantTroopsBuyingEnabled ? user.Shop().GetInstantTroopsPrice(type, count) : nullptr;
}

/// Returns the largest number of troops that the player can choose.
int32_t UnitBuyingContext::GetMaxQuantity(const UserReadGuard& user) const {
    const auto& type = *CurrentUnitType();
    if (const auto limit = GetQueue(user, type).CountLimit; limit > 0) return static_cast<int32_t>(limit);
    // With gold, the player can buy more troops than the resources allow. Limit the number, so that the slider stays
    // usable.
    constexpr int32_t AtOnce = 100;
    const auto each = GetInstantPrice(user, type, 1);
    const int32_t forGold =
        each ? UnitBuyingQuantityHelper::CaltulateAvalaibelQuantity(*user.Resources().Raw(), *each) : 0;
    return std::max(UnitInfoDefaultContext::GetMaxQuantity(user), std::min(forGold, AtOnce));
}

/// Returns how many of these troops the player's quests still require, or 0.
static int32_t CountForQuests(const UserReadGuard& user, int32_t typeId) {
    int64_t count = 0;
    for (const auto& state : user.Quests().OpenedStates()) {
        const auto wanted = QuestWrapperReadOnly::GetCompletionByTroops(*state);
        if (wanted && state->StateId == QuestStateId::InProgress &&
            static_cast<int32_t>(wanted->TroopsTypeId) == typeId)
            count = std::max(count, wanted->CountRequired - std::max<int64_t>(wanted->CountBuilt, 0));
    }
    return static_cast<int32_t>(count);
}

int32_t UnitBuyingContext::GetDefaultQuantity(const UserReadGuard& user) const {
    const int32_t wanted = CountForQuests(user, CurrentUnitType()->Id);
    return std::min(wanted > 0 ? wanted : UnitInfoDefaultContext::GetDefaultQuantity(user), AvailableCount.Value());
}

void UnitBuyingContext::OnSelectMaxForQueue() {
    Quantity->SetValue(Quantity->Value() == AvailableCount ? Quantity->MinQuantity : AvailableCount);
}

/// Shows the price in gold of the chosen number of troops, and how many the player can afford.
void UnitBuyingContext::ShowQuantity(const UserReadGuard& user) {
    UnitInfoDefaultContext::ShowQuantity(user);
    const auto queue = GetQueue(user, *CurrentUnitType());
    const int32_t affordable = GetAffordable(user);
    AvailableCount.Set(queue.CountLimit > 0 ? static_cast<int32_t>(std::clamp<int64_t>(queue.Free(), 0, affordable))
                                            : affordable);
    _instantPrice = GetInstantPrice(user, *CurrentUnitType(), std::max(Count(), 1));
    InstantBuyPrice->SetPrice(user, _instantPrice);
    const auto unit = user.Shop().GetInstantPrice(*CurrentUnitType(), 1);
    const auto clean = unit ? ToInt64(RoundHalfAwayFromZero(unit->GoldMoney * std::max(Count(), 1))) : 0;
    CleanInstantBuyPrice.Set(_instantPrice && clean > ToInt64(_instantPrice->GoldMoney) ? clean : 0);
    SalePercent.Set(static_cast<int32_t>(user.GlobalEvents().StaticDiscounts->BlackMarket()));
}

/// Returns how many purchases for gold are left today.
static int32_t LeftToday(const UserReadGuard& user) {
    return StaticData::Current()->BlackMarketData->TroopsPurchasesDailyLimit -
           user.BlackMarket().TroopsPurchasesCount();
}

/// Buys the chosen troops for gold, without training time.
void UnitBuyingContext::OnInstantBuy() {
    if (!CurrentUnitType() || Count() < 1 || !_instantPrice) return;
    if (LeftToday(AppModel::ReadUserOrUseCurrent()) < 1)
        return ShowMessage("popups-unitInfoBlackMarketContext-errorMessage");
    const auto order = New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(CurrentUnitType(), Count(), {}), true);
    CheckConsumption(*CurrentUnitType(), Count(), [self = Ref(this), price = _instantPrice, order] {
        self->Buy<BuyCmd>(price, order, {self.Get(), &UnitBuyingContext::MarkAsDirty});
    });
}

int32_t UnitShopItemContext::KeyOf(const State& state) { return state.Type->Id; }

void UnitShopItemContext::Set(const State& state) {
    _onSelect = state.OnSelect;
    const bool isSameType = std::exchange(_type, state.Type) == state.Type;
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
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows a troop type in the shop with its values, and what is missing to train it.
void UnitShopItemContext::Refresh(const UserReadGuard& user) {
    if (!_type) return;
    const auto object = user.Buying().GetBuyingObject(_type);
    IsAvailable.Set(object && !object->Buyable().IsLocked());
    const auto required = New<UnitRequiredObjectsContext>();
    required->Set(user, _type, UnitSource::Default, true);
    if (required->ShowRequired)
        Missing.SetFormat("{0} {1}", (*required->RequiredItems)[0]->Name, (*required->RequiredItems)[0]->Level);
    else
        Missing.Set("");
    IsFutureUnit.Set(_type->TroopsInfo->IsFutureTroop());
    RankInfoContext->Set(_type, New<UnitRankInfoProvider>(false), TroopsOwnerType::Own);

    const auto& info = *_type->TroopsInfo;
    const auto& battle = *info.GetLevelInfo(1)->BattleParameters;
    const bool isRecon = info.KindId == TroopsKindId::Recon;
    const TroopsPowerParams generals{.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    const auto& troops = user.Troops();
    Kind.Set(static_cast<int32_t>(info.KindId));
    Attack.Set(!isRecon && battle.Attack > 0 ? TroopsTexts::Whole(troops.GetAttackPower(*_type, {})) : "");
    Defense.Set(battle.GetAverageDefence() > 0 ? TroopsTexts::Whole(troops.GetAverageDefenderPower(*_type, generals))
                                               : "");
    ReconDefense.Set(isRecon ? TroopsTexts::Whole(troops.GetReconPower(*_type, generals)) : "");
    Speed.Set(TroopsTexts::Whole(troops.GetSpeed(*_type, true, false, false)));
    RefreshOnNormalized(user);
}

/// Updates how many of these troops the player has and how many they can afford.
void UnitShopItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!_type) return;
    const auto countIn = [this](const Dictionary<int32_t, int64_t>& troops) {
        return troops ? troops.GetValueOrDefault(_type->Id) : 0;
    };
    HasCount.Set(countIn(user.Troops().Get()->CountByType) +
                 countIn(TroopsFilterHelper::GetFilteredTroops(user, TroopsFilterCategories::ThisUserInBunker, {})));
    const auto price = user.Shop().GetPrice(*_type, 1, true);
    AvailableCount.Set(price ? UnitBuyingQuantityHelper::CaltulateAvalaibelQuantity(*user.Resources().Raw(), *price)
                             : 0);
}

void UnitShopItemContext::Select(int32_t typeId) {
    IsSelected.Set(typeId == TypeId);
    if (IsSelected) IsRecommended.Set(false);
}

void UnitShopItemContext::OnSelectCallback() {
    if (Missing.Value() != "") return OnOpenCallback();
    _onSelect.SafeInvoke(IsSelected ? 0 : TypeId.Value());
}

void UnitShopItemContext::OnOpenCallback() {
    if (IsFutureUnit && !AppModel::ReadUserOrUseCurrent().FutureCity().FutureCityAvailable())
        return AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
    AppViewModel::Forms()->Open(FormType::UnitInfoForm,
                                New<UnitInfoState>(_type, UnitSource::Default, TroopsOwnerType::Own));
}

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

/// Returns the troop types that this tab sells. Those that the player can already train come first.
List<Type> UnitShopTabContext::GetTroops(const UserReadGuard& user) const {
    const auto groups = GroupsOf(_tab);
    const auto types = StaticData::Current()->SceneObjectTypes.Where([&](const Type& type) {
        return type->IsTroop() && type->SaleableInfo && type->SaleableInfo->Limit != 0 &&
               !type->TroopsInfo->IsStrategy() && groups.Contains(type->TroopsInfo->GroupId);
    });
    // Troops that the player can train now come first, each group sorted by price.
    return types.OrderBy([&](const Type& type) {
        const auto object = user.Buying().GetBuyingObject(type);
        const auto level = type->SaleableInfo->GetLevelInfo(1);
        const auto price = level && level->Price ? level->Price : Resources::Empty();
        return std::tuple(!object || object->Buyable().IsLocked(), price->FuturePlasma, price->Biochips);
    });
}

/// Lists the troop types, and scrolls to the one that a quest asks for.
void UnitShopTabContext::Refresh(const UserReadGuard& user) {
    Collection->Set(GetTroops(user).Select([this](const Type& type) {
        return UnitShopItemContext::State{type, _onSelect};
    }));
    auto& wanted = QuestsUtils::Hints().QuestTroopTypeId;
    for (int32_t i = 0; wanted && i < Collection->Count(); ++i) {
        const auto item = (*Collection)[i];
        if (item->TypeId != *wanted) continue;
        item->IsRecommended.Set(true);
        ScrollIndex.Set(i);
        wanted.reset();
    }
}

/// Marks the row of the selected troop type. Returns false if this tab doesn't sell it.
bool UnitShopTabContext::Select(int32_t typeId) {
    bool isFound = false;
    for (int32_t i = 0; i < Collection->Count(); ++i) {
        const auto item = (*Collection)[i];
        item->Select(typeId);
        isFound |= item->IsSelected;
    }
    return isFound;
}

/// Creates the training queues, one for each kind of troops.
void UnitShopQueueTabContext::Initialize(const UserReadGuard&) {
    using enum TroopsGroupId;
    List<UnitShopQueueItemContext::State> queues{{Infantry, "forms-unitShop-queueTab-infantryBlock"},
                                                 {Armoured, "forms-unitShop-queueTab-armouredBlock"},
                                                 {Artillery, "forms-unitShop-queueTab-artilleryBlock"},
                                                 {Aerospace, "forms-unitShop-queueTab-aerospaceBlock"},
                                                 {Infantry2, "forms-unitShop-queueTab-intelligenceBlock"}};
    if (Features()->FutureCity->Enabled) queues.Insert(0, {FutureUnits1, "forms-unitShop-queueTab-futureUnitsBlock"});
    Queues->Set(queues);
}
void UnitShopQueueTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}
/// Counts the orders in all queues except that of the traps, which the defence centre shows.
static int32_t CountOrders(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    return factory.GetAmountOrders() - factory.GetAllOrders(static_cast<int32_t>(TroopsGroupId::Traps)).Count();
}

void UnitShopQueueTabContext::Refresh(const UserReadGuard& user) { IsEmptyQueue.Set(CountOrders(user) == 0); }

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
}

void UnitShopContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-unitShop-headerTitle");
    HelpText.SetLocalizedValue("helperWizard-descriptions-unitShopForm");
    Tabs->SetTab(TabNavigation->CurrentIndex());
    AmountQueues.Set(CountOrders(user));
    ShowLimit(user);
}

/// Shows how many troops the player may still buy today, or when the next ones are available.
void UnitShopContext::ShowLimit(const UserReadGuard& user) {
    if (const int32_t left = LeftToday(user); left > 0) {
        AvailableAmount.SetLocalizedValue("forms-blackMarket-troops-limit", left);
        Subscriber.DisableOnNormalized();
        return;
    }
    const auto tomorrow = AppModel::ServerTime().UtcNow().Date() + TimeSpan::FromHours(24);
    AvailableAmount.SetLocalizedValue(
        "forms-blackMarket-troops-availableAfter",
        FormatHelper::GetDateTimeString(tomorrow - user.Normalization().Time(), DateFormatModes::Full));
    Subscriber.EnableOnNormalized(user);
}

void UnitShopContext::OnItemSelect(int32_t typeId) {
    bool isFound = false;
    for (const auto& tab : List<Ref<UnitShopTabContext>>{Infantry, Armoured, Artillery, Aerospace})
        isFound |= tab->Select(typeId);
    ShowSelected.Set(isFound);
    BuyContext->Set(isFound ? StaticData::GetObjectType(typeId) : nullptr);
}

}
