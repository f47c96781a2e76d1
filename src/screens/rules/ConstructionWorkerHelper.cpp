#include "screens/rules/ConstructionWorkerHelper.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExtensionCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localizer.h"

namespace vantrel {

const BaseWorkerWrapper& ConstructionWorkerHelper::WorkersOf(const UserReadGuard& user, WorkerTypes type) {
    switch (type) {
        case WorkerTypes::BuildWorker: return user.Workers();
        case WorkerTypes::ResearchWorker: return user.Researchers();
        case WorkerTypes::DestroyWorker: return user.InventoryDestroyers();
    }
    throw ArgumentException("Invalid worker TypeId!");
}

List<int32_t> ConstructionWorkerHelper::GetPlaces(const UserReadGuard& user, WorkerTypes type) {
    auto places = List<int32_t>::New();
    for (int32_t i = 0; i < WorkersOf(user, type).MaxCount(); ++i) places.Add(i);
    return places;
}

List<Ref<const BlackMarketItem>> ConstructionWorkerHelper::GetAdditionalWorkers(const UserReadGuard& user, WorkerTypes type) {
    auto items = List<Ref<const BlackMarketItem>>::New();
    for (const auto id : WorkersOf(user, type).AdditionalWorkerIds())
        if (const auto item = StaticData::Current()->BlackMarketData->GetType(id)) items.Add(item);
    return items;
}

int32_t ConstructionWorkerHelper::GetItemsCount(const UserReadGuard& user, WorkerTypes type) {
    return GetAdditionalWorkers(user, type).Sum([&](const auto& item) { return user.BlackMarket().GetItemsCount(item->Id); });
}

void ConstructionWorkerHelper::BuyWorker(WorkerTypes type) {
    const auto price = WorkersOf(AppModel::ReadUserOrUseCurrent(), type).GetWorkerNextPrice();
    if (!price) return;
    const auto texts = Localizer::Instance();
    MiniBankHelper::ValidatePurchase({.Price = price->Clone(),
                                      .OnOkCallback = [] { New<BuyConstructionWorkerCmd>()->BlockUi()->Execute(); },
                                      .DescriptionText = texts->Localize("forms-buildingShop-workers_buyAlert"),
                                      .ButtonText = texts->Localize("popups-purchaseConformationPopup-button-confirm"),
                                      .ForceConfirmGoldMoney = true});
}

}
