#include "screens/troops/training/UnitBuyingContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/TroopsStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UnitInfoBaseContext, RefreshableContext,
    FIELD(Quantity), FIELD(RequiredResources), METHOD(StartTrainingUnits))
VANTREL_TYPE(UnitInfoDefaultContext, UnitInfoBaseContext,
    FIELD(TrainingTimeLimitExceeded), FIELD(QueueSizeLimitExceeded), FIELD(QueueTrainingTime), FIELD(FullTrainingTime))
VANTREL_TYPE(UnitInfoBlackMarketContext, UnitInfoBaseContext)

UnitInfoBaseContext::UnitInfoBaseContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantityChanged); }

void UnitInfoBaseContext::Set(const Ref<const SceneObjectType>& type) {
    _isAnother |= _type != type;
    _type = type;
    MarkAsDirtyAndResubscribe();
}

void UnitInfoBaseContext::Subscribe(const UserReadGuard& user) {
    if (_type) Subscriber.EnableOnNormalized(user);
}
void UnitInfoBaseContext::Refresh(const UserReadGuard& user) {
    if (!_type) return;
    ShowQuantity(user);
    const bool wasTypeChanged = std::exchange(_isAnother, false);
    if (wasTypeChanged) Quantity->SetValue(GetDefaultQuantity(user));
}
void UnitInfoBaseContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (_type) ShowQuantity(user);
}
void UnitInfoBaseContext::OnQuantityChanged() {
    if (_type) ShowQuantity(AppModel::ReadUser());
}

void UnitInfoBaseContext::ShowQuantity(const UserReadGuard& user) {
    RequiredResources->SetPrice(user, GetPrice(user, *_type, std::max(Count(), 1)));
}

void UnitInfoBaseContext::CheckConsumption(const SceneObjectType& type, int32_t count, Action<> action) {
    const auto user = AppModel::ReadUser();
    if (user.Troops().IsOperationSafe(type.Id, count)) return action();
    vantrel::Ask(Choice(TroopsTexts::GetUpkeepQuestion(user, type.Id, count)), action);
}

/// Trains or buys the selected troops, after the player has confirmed a high upkeep and the price.
void UnitInfoBaseContext::StartTrainingUnits() {
    if (!_type || Count() < 1 || IsBusy) return;
    CheckConsumption(*_type, Count(),
                     [self = Ref(this), type = _type, count = Count()] { self->PayAndGet(type, count); });
}

/// Trains or buys troops, after the player has confirmed the price. If the player lacks resources, first offers packs
/// of resources. After the player has bought them, calls this function again.
void UnitInfoBaseContext::PayAndGet(const Ref<const SceneObjectType>& type, int32_t count) {
    const auto price = GetPrice(AppModel::ReadUser(), *type, count);
    const Action<> again = [self = Ref(this), type, count] { self->PayAndGet(type, count); };
    if (MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers, again)) return;
    MiniBankHelper::ValidatePurchase(
        {.Price = price,
         .OnOkCallback = [self = Ref(this), type, count] { self->BuyUnits(type, count); },
         .DescriptionText =
             Localized("popup-purchaseConformation-item", count, LocalizedText::TextOf(type->Name))});
}

static TimeSpan Times(TimeSpan each, int32_t count) { return TimeSpan(each.Ticks() * count); }

/// Troops of the future city are trained in an additional queue. Returns the index of this queue, or null for troops
/// that use the normal queues.
static std::optional<int32_t> AdditionalQueueOf(const SceneObjectType& type) {
    constexpr int32_t FutureQueue = 1;
    return type.TroopsInfo->IsFutureTroop() ? std::optional(FutureQueue) : std::nullopt;
}

/// Returns how full the training queue for this troop type is, and its limits. The limits are for the training time and
/// for the number of troops.
UnitInfoDefaultContext::Queue UnitInfoDefaultContext::GetQueue(const UserReadGuard& user, const SceneObjectType& type) {
    const int32_t group = TroopsFactoryWrapper::GetGroupId(type, AdditionalQueueOf(type));
    const auto& factory = user.Troops().Factory();
    const auto& construction = *user.ConstructionData();
    Queue queue{.Time = factory.GetGroupQueueTime(group),
                .Count = factory.GetAllOrders(group).Sum(&TroopsOrder::TotalCount)};
    if (const auto& hours = construction.TroopsQueueHoursLimit)
        queue.TimeLimit = TimeSpan::FromHours(hours.GetValueOrDefault(group));
    if (const auto& counts = construction.TroopsQueueCountLimit) queue.CountLimit = counts.GetValueOrDefault(group);
    return queue;
}

Ref<Resources> UnitInfoDefaultContext::GetPrice(const UserReadGuard& user, const SceneObjectType& type,
                                                int32_t count) const {
    const auto price = user.Shop().GetPrice(type, /*level=*/1, /*withDiscount=*/true);
    return price ? price->Scale(count) : nullptr;
}

int32_t UnitInfoDefaultContext::GetAffordable(const UserReadGuard& user) const {
    const auto price = GetPrice(user, *CurrentUnitType(), 1);
    return price ? UnitBuyingQuantityHelper::CalculateAvailableQuantity(*user.Resources().Raw(), *price) : 0;
}

int32_t UnitInfoDefaultContext::GetMaxQuantity(const UserReadGuard& user) const {
    return _byQuest ? 1 : std::max(GetAffordable(user), 1);
}

int32_t UnitInfoDefaultContext::GetDefaultQuantity(const UserReadGuard& user) const {
    const auto last = user.Troops().Factory().GetLastCount(CurrentUnitType()->Id);
    return static_cast<int32_t>(std::clamp<int64_t>(last, 1, std::max(GetAffordable(user), 1)));
}

/// Shows the price and the training time of the selected number of troops, and whether the queue has room for them.
void UnitInfoDefaultContext::ShowQuantity(const UserReadGuard& user) {
    Quantity->SetRange(1, GetMaxQuantity(user));
    UnitInfoBaseContext::ShowQuantity(user);
    const auto format = [](TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::Full); };
    const auto queue = GetQueue(user, *CurrentUnitType());
    const bool isNext = queue.Count == 0;
    const auto trainingTime = TroopsTexts::GetOrderTime(user, *CurrentUnitType(), std::max(Count(), 1), isNext);
    FullTrainingTime.Set(format(trainingTime));
    const bool hasTimeLimit = queue.TimeLimit > TimeSpan();
    QueueTrainingTime.Set(hasTimeLimit ? format(std::max(queue.TimeLimit - queue.Time, TimeSpan())) : "");
    TrainingTimeLimitExceeded.Set(hasTimeLimit && trainingTime + queue.Time > queue.TimeLimit);
    QueueSizeLimitExceeded.Set(queue.CountLimit > 0 && Count() > queue.Free());
}

void UnitInfoDefaultContext::Follow(BuyCmd& order) const {
    order.Follow(CmdEvent::Starting, [] {
        AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(UnitShopTab::Queue));
    });
}

int64_t UnitInfoDefaultContext::Queue::FreeFor(TimeSpan timeForOne, TimeSpan savedTime) const {
    // The training time in the queue must stay at least one second below the limit.
    const auto freePlaces = ToInt64(((TimeLimit + savedTime - Time).TotalSeconds() - 1) / timeForOne.TotalSeconds());
    return CountLimit > 0 ? std::min(freePlaces, Free()) : freePlaces;
}

/// Creates the command that trains the troops for resources.
Ref<BuyCmd> UnitInfoDefaultContext::OrderOf(const Ref<const SceneObjectType>& type, int64_t count) const {
    const auto order = New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(type, count, AdditionalQueueOf(*type)),
                                         /*instantBuy=*/false);
    Follow(*order);
    return order;
}

/// Asks whether to train only `fittingCount` troops, because the queue has no room for more. If this number is 0, shows
/// `fullMessage` instead.
void UnitInfoDefaultContext::OfferPart(const Ref<const SceneObjectType>& type, int64_t fittingCount,
                                       const String& question, const String& fullMessage) {
    if (fittingCount < 1) return AppViewModel::Dialogs()->OpenMessageBox(fullMessage);
    Ask(question, OrderOf(type, fittingCount));
}

/// Returns the building that trains this group of troops.
static int32_t BuildingOf(TroopsGroupId group) {
    using enum TroopsGroupId;
    switch (group) {
    case Artillery: return BuildingTypeId::BuildingIdArtillerySystemsCenter;
    case Armoured: return BuildingTypeId::BuildingIdMotorizedInfantryFactory;
    case Aerospace: return BuildingTypeId::BuildingIdAirbase;
    case FutureInfantry:
    case FutureArmoured:
    case FutureArtillery:
    case FutureAerospace: return BuildingTypeId::FutureBarracks;
    default: return BuildingTypeId::BuildingIdBarracks;
    }
}

/// Orders the troops. If the queue hasn't enough room, offers to order only as many as fit. The message also advises
/// the player to upgrade the building that trains these troops, unless it has its highest level.
void UnitInfoDefaultContext::BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) {
    const auto user = AppModel::ReadUser();
    const auto queue = GetQueue(user, *type);
    const TimeSpan timeForOne = TroopsTexts::GetTrainingTimeWithBonuses(user, *type);
    const bool isNext = queue.Count == 0;
    const TimeSpan trainingTime = TroopsTexts::GetOrderTime(user, *type, count, isNext);
    const int32_t buildingId = BuildingOf(type->TroopsInfo->GroupId);
    const auto building = user.Sector().GetBuildingByType(buildingId);
    const bool hasMaxLevel = building && building->Level() == building->MaxLevel();
    const auto buildingType = StaticData::GetObjectType(buildingId);
    const String buildingName = buildingType ? LocalizedText::TextOf(buildingType->Name) : nullptr;

    const bool isTooLong = queue.TimeLimit > TimeSpan() && trainingTime + queue.Time > queue.TimeLimit;
    if (isTooLong) {
        const auto format = [](TimeSpan time) {
            return FormatHelper::GetDateTimeString(time, DateFormatModes::Short, {.LongNames = true});
        };
        // A beginner's first troops are trained faster, so the queue has room for more troops.
        const auto savedTime = Times(timeForOne, count) - trainingTime;
        const auto fittingCount = queue.FreeFor(timeForOne, savedTime);
        if (hasMaxLevel)
            return OfferPart(type, fittingCount,
                             Localized("forms-unitInfo-trainingTimeLimitExceededAlert-maxLevelReached", count,
                                       format(queue.TimeLimit), format(queue.Time), fittingCount),
                             Localized("forms-unitInfo-fullQueueAler-maxLevelReached"));
        return OfferPart(type, fittingCount,
                         Localized("forms-unitInfo-trainingTimeLimitExceededAlert", count, buildingName,
                                   format(queue.TimeLimit), format(queue.Time), fittingCount),
                         Localized("forms-unitInfo-fullQueueAlert", buildingName));
    }

    const bool areTooMany = queue.CountLimit > 0 && count > queue.Free();
    if (!areTooMany) return (void)Do(OrderOf(type, count));
    if (hasMaxLevel)
        return OfferPart(type, queue.Free(),
                         Localized("forms-unitInfo-croppedQueue-maxBuildingLevel", count, queue.CountLimit, queue.Count,
                                   queue.Free()),
                         Localized("forms-unitInfo-fullQueueSizeLimit-maxBuildingLevel"));
    OfferPart(type, queue.Free(),
              Localized("forms-unitInfo-croppedQueue-nonMaxBuildingLevel", count, queue.CountLimit, queue.Count,
                        queue.Free(), buildingName),
              Localized("forms-unitInfo-fullQueueSizeLimit-nonMaxBuildingLevel", buildingName));
}

Ref<Resources> UnitInfoBlackMarketContext::GetPrice(const UserReadGuard& user, const SceneObjectType& type,
                                                    int32_t count) const {
    return user.Shop().GetBlackMarketPrice(type.Id, count);
}

/// Shows the price. Limits the slider to the smallest and the largest number that the player can buy at once.
void UnitInfoBlackMarketContext::ShowQuantity(const UserReadGuard& user) {
    const auto& offers = StaticData::Current()->BlackMarketData->AvailableTroopsTypes();
    const auto offer = offers.FirstOrDefault(
        [&](const auto& each) { return static_cast<int32_t>(each->TroopsTypeId) == CurrentUnitType()->Id; });
    Quantity->SetRange(offer ? offer->LeastCount() : 1, static_cast<int32_t>(offer ? offer->MaxCount : 0));
    UnitInfoBaseContext::ShowQuantity(user);
}

void UnitInfoBlackMarketContext::BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) {
    const auto order = New<BuyBlackMarketOfferInput>();
    order->TypeId = type->Id;
    order->Number = count;
    Do(New<BuyBlackMarketOfferCmd>(order), [this] { Quantity->Reset(); });
}

}
