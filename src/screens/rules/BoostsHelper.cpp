/*
 * Works out which way of speeding something up a player is offered, and opens the boost form that
 * matches the thing being sped up. The questions read the caller's user guard together with the
 * static black market data and keep no state of their own. The opening methods wrap their target
 * in a state object and pass it with a form type to the form manager, so the form learns what it
 * works on from that state alone.
 */
#include "screens/rules/BoostsHelper.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "screens/forms/BoostStates.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

// With constinit the logger is initialized at compile time, so it can be used whatever the order
// in which other files' globals are set up.
static constinit Logger Log("BoostsHelper");

// A missing price counts as free. Otherwise only GoldMoney and Topazes decide, and both must be
// below 1; a price made up of other resources is also free by this test.
bool BoostsHelper::IsFree(const Ref<const Resources>& price) { return !price || (price->GoldMoney < 1 && price->Topazes < 1); }

// The first match wins: a free boost, then a help request, then items, with crystals as the
// fallback that needs no check. Without a helpType the alliance is not consulted at all.
BoostTypes BoostsHelper::GetBoostType(const UserReadGuard& user, bool hasFreeBoost,
                                      std::optional<AllianceHelpRequestTypeId> helpType, SceneLayer layer) {
    if (hasFreeBoost) return BoostTypes::FreeBoost;
    if (helpType && user.Alliance().Help().CanCreateNewRequest(*helpType, std::nullopt)) return BoostTypes::HelpRequest;
    return HasTimeBoostItems(user, layer) ? BoostTypes::BoostWithItems : BoostTypes::BoostWithCrystals;
}

// Items and crystals share the general boost text; only the free boost and the help request have
// their own.
String BoostsHelper::GetBoostButtonText(BoostTypes type) {
    return Localizer::Instance()->Localize(type == BoostTypes::FreeBoost     ? "forms-techInfo-freeBoost"
                                           : type == BoostTypes::HelpRequest ? "clanHelp-createRequest-button-constructionSupportRequest"
                                                                             : "forms-techInfo-boost");
}

// An item counts when it has boost data with a positive time, passes isMeant and is owned by the
// user. The null test must stay ahead of the others, because they dereference BoostData. A type
// with no entry in the static data gives false.
static bool HasAny(const UserReadGuard& user, BlackMarketItemTypeId type, const Func<bool(const BoostData&)>& isMeant) {
    const auto items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId().GetValueOrDefault(type);
    return items && items.Any([&](const auto& item) {
        return item->BoostData && item->BoostData->TimeSeconds > 0 && isMeant(*item->BoostData) && user.BlackMarket().HasItems(item->Id);
    });
}

bool BoostsHelper::HasTimeBoostItems(const UserReadGuard& user, SceneLayer layer) {
    return HasAny(user, BlackMarketItemTypeId::BoostItems, [layer](const BoostData& boost) {
        // Boosts marked All fit every layer, so they count besides those made for the requested
        // one.
        return boost.ApplicableForLayer == SceneLayer::All || boost.ApplicableForLayer == layer;
    });
}

bool BoostsHelper::HasTroopsHiringBoostsItems(const UserReadGuard& user) {
    return HasAny(user, BlackMarketItemTypeId::TroopsHiringBoostItems, [](const BoostData&) { return true; });
}

// Takes the free part off the remaining time, so the result is negative once less is left than the
// free boost covers: 4 minutes left with 5 free gives -1 minute. No remaining time gives an empty
// span.
TimeSpan BoostsHelper::GetBoostLeftTime(const UserReadGuard& user, std::optional<TimeSpan> leftTime) {
    return leftTime ? *leftTime - user.Shop().GetFreeBoostMinutes() : TimeSpan();
}

// Adds the orders' times up as if they ran one after another; an order that reports no time adds
// nothing. With 10 minutes, none and 5 minutes the total is 15.
TimeSpan BoostsHelper::GetTotalQeueueTime(const UserReadGuard& user, const List<Ref<TroopsOrder>>& orders, bool includeWaiting) {
    TimeSpan total;
    for (const auto& order : orders)
        total = total + user.Troops().Factory().GetOrderTotalTimeLeft(order, includeWaiting).value_or(TimeSpan());
    return total;
}

FormType BoostsHelper::GetBoostFormType(const SceneObjectType& type) {
    return type.IsBuilding()        ? FormType::BuildingBoostForm
           : type.IsTechnology()    ? FormType::TechnologyBoostForm
           : type.IsInventoryItem() ? FormType::InventoryItemBoostForm
                                    : FormType::None;
}

void BoostsHelper::OpenBoostForm(const UserRef<SceneObject>& target) {
    if (target.IsNull()) return Log.Error("SceneObject UserRef is null");
    // The temporary read guard lives until the end of this statement, so it is gone before the
    // form opens; only the form type is kept from it.
    const auto type = GetBoostFormType(*target.Get(AppModel::ReadUserOrUseCurrent())->Type());
    AppViewModel::Forms()->Open(type, New<SceneObjectBoostState>(target));
}

// The target's type picks the BoostStateOf instance, so the overloads below differ only in their
// form type.
template <class T>
static void Open(FormType type, const UserRef<T>& target) {
    AppViewModel::Forms()->Open(type, New<BoostStateOf<T>>(target));
}
void BoostsHelper::OpenBoostForm(const UserRef<Unit>& target) { Open(FormType::UnitsMovingBoostForm, target); }
void BoostsHelper::OpenBoostForm(const UserRef<QuestState>& target) { Open(FormType::DailyQuestBoostForm, target); }
void BoostsHelper::OpenBoostForm(const UserRef<Ability>& target) { Open(FormType::DragonAbilityBoostForm, target); }
void BoostsHelper::OpenBoostForm(const UserRef<Skill>& target) { Open(FormType::SkillBoostForm, target); }
void BoostsHelper::OpenBoostForm(const UserRef<TroopsOrder>& target) { Open(FormType::TroopsOrderBoostForm, target); }
void BoostsHelper::OpenBoostForm(const UserRef<Location>& target) { Open(FormType::EmitterUpgradingBoostForm, target); }
// Shares its target type with the overload above; the extra argument selects this one and travels
// in the state, since the location alone does not tell which fortification is meant.
void BoostsHelper::OpenBoostForm(const UserRef<Location>& target, TowerFortificationTypeId fortification) {
    AppViewModel::Forms()->Open(FormType::FortificationUpgradingBoostForm, New<FortificationUpgradingBoostState>(target, fortification));
}

static void Open(FormType type, int32_t id) { AppViewModel::Forms()->Open(type, New<IdBoostState>(id)); }
void BoostsHelper::OpenTroopsTierBoostForm(int32_t tierId) { Open(FormType::TroopsTierUpgradingBoostForm, tierId); }
void BoostsHelper::OpenTroopsQueueBoostForm(int32_t troopsGroupId) { Open(FormType::TroopsQueueBoostForm, troopsGroupId); }
void BoostsHelper::OpenExternalBuildingBoostForm(int32_t buildingId) { Open(FormType::ExternalBuildingBoostForm, buildingId); }

// Coefficient boosts use icons 0 and 1, the others 2 to 4. Each limit belongs to the smaller icon:
// a coefficient of 0.25 gives 0 and 0.3 gives 1, while a value of 900 gives 2, 901 gives 3 and
// 1801 gives 4.
int32_t BoostsHelper::GetTowerBoostIconId(const BlackMarketItem& item) {
    if (!item.BoostTowerUpgradeData) throw ArgumentNullException("BlackMarketItem.BoostTowerUpgradeData");
    const auto value = item.BoostTowerUpgradeData->BoostValue;
    if (item.BoostTowerUpgradeData->IsCoefficient) return value <= 0.25 ? 0 : 1;
    return value <= 15 * 60 ? 2 : value <= 30 * 60 ? 3 : 4;
}

}
