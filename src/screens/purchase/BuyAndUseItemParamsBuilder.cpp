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

State BuyAndUseItemParamsBuilder::Build(const String& header, const char* description,
                                        const Func<bool(const BlackMarketItem&)>& helps, std::optional<DateTime> deadline) {
    const auto items = FindItems(AppModel::ReadUserOrUseCurrent(), helps);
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
    const auto state = Build(Format("controls-EffectType-{0}", effect), "popups-buyAndUseItem-description",
                             [effect](const auto& item) { return GivesPower(item, effect); }, deadline);
    if (state && effect == EffectTypeId::UserFullProtection &&
        user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserProtectionIntelligence))
        state->Info = Localizer::Instance()->Localize("popups-shield-intelligenceProtectionWillReplace");
    return state;
}

State BuyAndUseItemParamsBuilder::BuildForMine(EffectTypeId effect, std::optional<DateTime> deadline) {
    return Build("popup-prolongPopup-boosts-title", "popups-buyAndUseItem-description",
                 [effect](const auto& item) {
                     return GivesPower(item, effect) || Gives(item, EffectTypeId::DynamicMinesBonusMining);
                 },
                 deadline);
}

State BuyAndUseItemParamsBuilder::Build(DailyQuestKind kind, std::optional<DateTime> deadline) {
    return Build("popups-dailyQuest-unlocDailyQuestPopup-title", "popups-dailyQuest-unlocDailyQuestPopup-itemsExist",
                 [kind](const auto& item) { return item.ResetDaily && item.ResetDaily->DailyQuestKind == kind; }, deadline);
}

State BuyAndUseItemParamsBuilder::BuildForDiscardSkills(std::optional<DateTime> deadline) {
    return Build("popups-buyAndUseItem-discardSkills-title", "popups-buyAndUseItem-discardSkills-description",
                 [](const auto& item) { return item.DiscardSkillsData != nullptr; }, deadline);
}

}
