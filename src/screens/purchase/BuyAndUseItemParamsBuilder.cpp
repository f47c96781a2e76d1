#include "screens/purchase/BuyAndUseItemParamsBuilder.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "services/text/Localizer.h"

namespace vantrel {

using State = BuyAndUseItemParamsBuilder::State;

static bool Gives(const BlackMarketItem& item, EffectTypeId effect) {
    const auto& boost = item.ResourcesBoostData;
    switch (effect) {
    case EffectTypeId::UraniumMiningBoost: return boost && boost->Resources->Uranium > 0;
    case EffectTypeId::TitaniteMiningBoost: return boost && boost->Resources->Titanite > 0;
    case EffectTypeId::MoneyMiningBoost: return boost && boost->Resources->Money > 0;
    case EffectTypeId::FuturePlasmaMiningBoost: return boost && boost->Resources->FuturePlasma > 0;
    case EffectTypeId::MoneyConsumptionReduce: return item.ResourceConsumptionData != nullptr;
    default: return item.EffectData && item.EffectData->TypeId == effect;
    }
}

List<Ref<const BlackMarketItem>> BuyAndUseItemParamsBuilder::FindItems(const UserReadGuard& user,
                                                                       const Func<bool(const BlackMarketItem&)>& helps) {
    return StaticData::Current()->BlackMarketData->Items.Where([&](const auto& item) {
        return helps(*item) && ((item->HasPrice() && item->CanBePurchased()) || user.BlackMarket().HasItems(item->Id));
    });
}

/// `header` and `description` are keys of texts.
static State Offer(const UserReadGuard& user, const String& header, const char* description,
                   std::optional<DateTime> deadline, const Func<bool(const BlackMarketItem&)>& helps) {
    const auto items = BuyAndUseItemParamsBuilder::FindItems(user, helps);
    if (items.Count() == 0) return nullptr;
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localizer::Instance()->Localize(header);
    state->Description = Localizer::Instance()->Localize(description);
    state->ClosingTime = deadline;
    state->Items = items;
    return state;
}

/// Items for attack and defence help with either. They aren't sold.
static bool GivesPower(const BlackMarketItem& item, EffectTypeId effect) {
    const bool isPower = effect == EffectTypeId::UserAttackPowerBonus || effect == EffectTypeId::UserDefensePowerBonus;
    return Gives(item, effect) || (isPower && Gives(item, EffectTypeId::UserAttackAndDefensePowerBonus));
}

State BuyAndUseItemParamsBuilder::Build(EffectTypeId effect, std::optional<DateTime> deadline) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto state = Offer(user, Format("controls-EffectType-{0}", effect), "popups-buyAndUseItem-description", deadline,
                             [effect](const auto& item) { return GivesPower(item, effect); });
    if (state && effect == EffectTypeId::UserFullProtection &&
        user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserProtectionIntelligence))
        state->Info = Localizer::Instance()->Localize("popups-shield-intelligenceProtectionWillReplace");
    return state;
}

State BuyAndUseItemParamsBuilder::BuildForMine(EffectTypeId effect, std::optional<DateTime> deadline) {
    return Offer(AppModel::ReadUserOrUseCurrent(), "popup-prolongPopup-boosts-title", "popups-buyAndUseItem-description",
                 deadline, [effect](const auto& item) {
                     return GivesPower(item, effect) || Gives(item, EffectTypeId::DynamicMinesBonusMining);
                 });
}

State BuyAndUseItemParamsBuilder::Build(DailyQuestKind kind, std::optional<DateTime> deadline) {
    return Offer(AppModel::ReadUserOrUseCurrent(), "popups-dailyQuest-unlocDailyQuestPopup-title",
                 "popups-dailyQuest-unlocDailyQuestPopup-itemsExist", deadline,
                 [kind](const auto& item) { return item.ResetDaily && item.ResetDaily->DailyQuestKind == kind; });
}

State BuyAndUseItemParamsBuilder::BuildForDiscardSkills(std::optional<DateTime> deadline) {
    return Offer(AppModel::ReadUserOrUseCurrent(), "popups-buyAndUseItem-discardSkills-title",
                 "popups-buyAndUseItem-discardSkills-description", deadline,
                 [](const auto& item) { return item.DiscardSkillsData != nullptr; });
}

}
