/*
 * Works out which way of finishing a job earlier a button offers, its text, and the times around
 * free completion. The functions keep no state: each reads the player's data through the
 * `UserReadGuard` passed in, and the item definitions from `StaticData`. An item counts only if
 * its definition fits the scene and the player owns it. `IsSoonFree` builds on `GetBoostLeftTime`,
 * so both use the same free period from the shop data.
 */
#include "screens/boosts/BoostsHelper.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/BoostState.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

BoostTypes BoostsHelper::GetBoostType(const UserReadGuard& user, bool hasFreeBoost,
                                      std::optional<AllianceHelpRequestTypeId> helpType, SceneLayer layer) {
    // The order matters: a free finish wins even if the alliance could help, and items are looked
    // up only when neither applies.
    if (hasFreeBoost) return BoostTypes::FreeBoost;
    if (helpType && user.Alliance().Help().CanCreateNewRequest(*helpType, std::nullopt)) return BoostTypes::HelpRequest;
    return HasTimeBoostItems(user, layer) ? BoostTypes::BoostWithItems : BoostTypes::BoostWithCrystals;
}

String BoostsHelper::GetBoostButtonText(BoostTypes type) {
    switch (type) {
    case BoostTypes::FreeBoost: return Localized("forms-techInfo-freeBoost");
    case BoostTypes::HelpRequest: return Localized("clanHelp-createRequest-button-constructionSupportRequest");
    // Items and gold share this text. `JobContext` sets its own text for items and doesn't call
    // this function in that case.
    default: return Localized("forms-techInfo-boost");
    }
}

static bool HasBoostItem(const UserReadGuard& user, BlackMarketItemTypeId type,
                         const Func<bool(const BoostData&)>& isSuitable) {
    // A type without definitions gives an empty result, which counts as having no item.
    const auto items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId().GetValueOrDefault(type);
    return items && items.Any([&](const auto& item) {
        // `BoostData` must be checked before it is dereferenced. The player's stock is checked
        // last, only for items that fit.
        return item->BoostData && item->BoostData->TimeSeconds > 0 && isSuitable(*item->BoostData) &&
               user.BlackMarket().HasItems(item->Id);
    });
}

bool BoostsHelper::HasTimeBoostItems(const UserReadGuard& user, SceneLayer layer) {
    return HasBoostItem(user, BlackMarketItemTypeId::BoostItems, [layer](const BoostData& boost) {
        return boost.ApplicableForLayer == SceneLayer::All || boost.ApplicableForLayer == layer;
    });
}

TimeSpan BoostsHelper::GetBoostLeftTime(const UserReadGuard& user, std::optional<TimeSpan> leftTime) {
    // An unknown remaining time gives zero, the same as a job that has just become free.
    return leftTime ? *leftTime - user.Shop().GetFreeBoostMinutes() : TimeSpan();
}

bool BoostsHelper::IsSoonFree(const UserReadGuard& user, TimeSpan leftTime) {
    // The free period counts twice: with 5 free minutes, 9 minutes left gives 4 <= 5, so true, but
    // 11 gives 6, so false. A job with no time left is never "soon" free.
    return leftTime > TimeSpan() && GetBoostLeftTime(user, leftTime) <= user.Shop().GetFreeBoostMinutes();
}

TimeSpan BoostsHelper::GetTotalQueueTime(const UserReadGuard& user, const List<Ref<TroopsOrder>>& orders,
                                         bool includeWaiting) {
    TimeSpan total;
    for (const auto& order : orders)
        total = total + user.Troops().Factory().GetOrderTotalTimeLeft(order, includeWaiting).value_or(TimeSpan());
    return total;
}

void BoostsHelper::OpenBoostForm(const Ref<BoostState>& target) { AppViewModel::Forms()->Open(target->Form(), target); }

}
