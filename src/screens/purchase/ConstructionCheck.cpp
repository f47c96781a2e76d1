#include "screens/purchase/ConstructionCheck.h"

#include "core/AppModel.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

/// Some levels of buildings and technologies cost upgrade kits. Returns the text for a player who has too few kits of
/// this type, a `BlackMarketPackType`.
static String GetRequiredItemsText(int32_t packType) {
    using enum BlackMarketPackType;
    const BlackMarketPackType type{packType};
    if (type != UpgradeTechnology1 && type != UpgradeTechnology2)
        return Localized("forms-formRequirement_buildingUpgrade_description");
    return Localized(
        "forms-formRequirement_technologyUpgrade_description",
        Localized(type == UpgradeTechnology2 ? "forms-blackMarketItems_technologyHigherLevelUpgradeHeader"
                                             : "forms-blackMarketItems_technologyUpgradeHeader"));
}

/// Returns the key of the message that explains why the player can't build or research an object. Returns null if there
/// is no message for this status.
static const char* RefusalOf(BuyableStatus status, bool isTechnology) {
    switch (status) {
    case BuyableStatus::RequiredObjectsMissing: return "controls-upgradeObjectControll-warning-MissingRequiredObject";
    case BuyableStatus::ObjectsLimitReached:
        return isTechnology ? "controls-upgradeObjectControll-warning-TechnologyHasAlreadyBeenResearched"
                            : "controls-upgradeObjectControll-warning-ObjectsLimitReached";
    case BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel:
        return "controls-upgradeObjectControll-warning-ExistingObjectsOfSameTypeShouldHaveMaxLevel";
    case BuyableStatus::LowUserLevel: return "controls-upgradeObjectControll-warning-LowUserLevel";
    case BuyableStatus::UniversalConstructionWorkerNeeds:
        return "controls-upgradeObjectControll-warning-UniversalConstractionWorkerNeeds";
    default: return nullptr;
    }
}

/// Returns true if only a specially trained worker can construct this building. This applies to the city of the future,
/// but not to decorations and defences there.
static bool NeedsTrainedWorker(const UserReadGuard& user, const SceneObjectType& type) {
    return type.IsBuilding() && type.BuildingInfo->IsFutureBuilding() && type.BuildingInfo->IsFunctional() &&
           user.FutureCity().FutureCityAvailable();
}

bool CheckConstruction(const UserRef<SceneObject>& ref, const Ref<Resources>& price, bool isInstant,
                       const Action<>& onReady) {
    const auto user = AppModel::ReadUser();
    const auto& object = *ref.Get(user);
    const auto& buyable = object.Buyable();
    BuyableStatus status = isInstant ? buyable.StatusForInstantBuying : buyable.Status;
    bool areTrainedWorkersBusy = false;
    if (NeedsTrainedWorker(user, *object.Type())) {
        const auto trained = user.Workers().Workers().Where([](const auto& worker) { return worker->IsUpgraded; });
        if (!trained.Any([](const auto& worker) { return worker->State == WorkerState::Ready; })) {
            status = BuyableStatus::UniversalConstructionWorkerNeeds;
            areTrainedWorkersBusy = trained.Count() > 0;
        }
    }
    const auto isItem = [](const auto& required) {
        return required->RequiredType == RequiredType::BlackMarketPackItem;
    };
    AdditionalResources more;
    std::optional<int32_t> items;
    const auto item = buyable.MissingObjects ? buyable.MissingObjects.FirstOrDefault(isItem) : nullptr;
    if (item) {
        items = item->TypeId;
        more.SetPacks(item->TypeId, item->Count - user.BlackMarket().GetPackItemsCount(item->TypeId));
    }
    const bool lacksAchievement = buyable.MissingObjects && buyable.MissingObjects.Any([](const auto& required) {
        return required->RequiredType == RequiredType::Achievement;
    });
    more.ConstructionBlocks = buyable.MissingConstructionBlocks;
    const bool isTechnology = object.IsTechnology();
    const bool isBegun = object.ConstructionInfo->ConstructionStartTime.has_value();
    if (items && (isTechnology || status == BuyableStatus::RequiredObjectsMissing)) {
        MiniBankHelper::OpenMissingResourcesPopup(nullptr, more, MissingResourcesMode::VariaResourcesInfo,
                                                  GetRequiredItemsText(*items), onReady);
        return false;
    }
    if (status == BuyableStatus::NotEnoughResources) {
        MiniBankHelper::OpenMissingResourcesPopup(price, more, MissingResourcesMode::ResourcesPacksOffers,
                                                  nullptr, onReady);
        return false;
    }
    // If the player pays gold to finish the construction at once, it needs no free worker.
    if (areTrainedWorkersBusy && isInstant) return true;
    if (status == BuyableStatus::ObjectsOfSameGroupInProgress || areTrainedWorkersBusy) {
        if (!isBegun) AppViewModel::Popups()->Open(New<ConstructionAvailabilityState>(ref));
        return false;
    }
    const auto* refusal = status == BuyableStatus::RequiredObjectsMissing && lacksAchievement
                              ? "controls-upgradeObjectControll-warning-MissingAchievement"
                              : RefusalOf(status, isTechnology);
    if (refusal) ShowMessage(refusal);
    return !refusal;
}

/// Besides resources, some levels cost upgrade kits and construction blocks. The player gets them back when the
/// construction of the next level is cancelled. Adds texts such as "2 research kits" to `refund`.
static void AddItems(List<String>& refund, const SceneObject& object) {
    static constexpr std::pair<BlackMarketPackType, const char*> Kits[] = {
        {BlackMarketPackType::UpgradeBuilding, "forms-buildingInfo-upgradeControl-buildingKits"},
        {BlackMarketPackType::UpgradeTechnology1, "forms-buildingInfo-upgradeControl-researchKits"},
        {BlackMarketPackType::UpgradeTechnology2, "forms-buildingInfo-upgradeControl-advancedResearchKits"},
    };
    const int32_t nextLevel = object.Level() + 1;
    const auto kits = ShopWrapper::GetBlackMarketPacksPrice(*object.Type(), nextLevel);
    for (const auto& [type, text] : Kits)
        if (const int32_t count = kits ? kits.GetValueOrDefault(static_cast<int32_t>(type)) : 0)
            refund.Add(Localized(text, count));
    if (const int32_t blocks = ShopWrapper::GetConstructionBlockPrice(*object.Type(), nextLevel))
        refund.Add(Localized("forms-buildingInfo-upgradeControl-constructionBlocks", blocks));
}

/// The player gets back a part of the price, but loses the resources that don't fit into the stores. The popup lists
/// both.
Ref<AlertPopupContextState> CancelQuestion(const UserRef<SceneObject>& object) {
    const auto user = AppModel::ReadUser();
    const auto& owned = *object.Get(user);
    const auto compensation = user.Shop().GetCompensation(owned);  // a part of the price
    const auto freeStorage = user.Resources().GetRoom();  // null if the stores have no limit
    const auto refunded = compensation->Clone();
    if (freeStorage) refunded->ThresholdMax(*freeStorage);
    const auto lost = Resources::Subtract(*compensation, *refunded);
    auto refundTexts = ResourcesCapacityHelper::GetAmountTexts(*refunded);
    AddItems(refundTexts, owned);
    return Warning(Localized("forms-buildingInfo-upgradeControl-cancelQuestion", String::Join(", ", refundTexts),
                             String::Join(", ", ResourcesCapacityHelper::GetAmountTexts(*lost))));
}

Action<> UnlessTooLateToCancel(const UserRef<SceneObject>& object, const Action<>& cancel) {
    return [object, cancel] {
        const auto owned = object.Get(AppModel::ReadUser());
        if (owned && ShopWrapper::CanStillCancel(*owned))
            cancel();
        else
            ShowMessage("errorCodes-tooLateToCancel");
    };
}

}
