#include "screens/purchase/BuyAndUseItemParamsBuilder.h"

#include <algorithm>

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
#include "model/settings/FeatureSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/ItemChecks.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

using State = BuyAndUseItemParamsBuilder::State;

/// Returns true if the player can start this effect with the item. Most effects are in the item's `EffectData`, but
/// those on mining and upkeep are in other members.
static bool StartsEffect(const BlackMarketItem& item, EffectTypeId effect) {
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

List<Ref<const BlackMarketItem>> BuyAndUseItemParamsBuilder::FindItems(
    const UserReadGuard& user, const Func<bool(const BlackMarketItem&)>& helps) {
    return StaticData::Current()->BlackMarketData->Items.Where([&](const auto& item) {
        if (!helps(*item)) return false;
        return user.BlackMarket().HasItems(item->Id) ||
               (item->HasPrice() && item->CanBePurchased() && ItemChecks::FindObstacle(user, *item) == "");
    });
}

State BuyAndUseItemParamsBuilder::Build(const String& header, const char* description,
                                        const Func<bool(const BlackMarketItem&)>& helps,
                                        std::optional<DateTime> deadline) {
    const auto items = FindItems(AppModel::ReadUser(), helps);
    if (items.Count() == 0) return nullptr;
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localized(header);
    state->Description = Localized(description);
    state->ClosingTime = deadline;
    state->Items = items;
    return state;
}

void BuyAndUseItemParamsBuilder::Offer(const State& items) {
    if (items)
        AppViewModel::Popups()->Open(items);
    else
        ShowMessage("popups-buyAndUseItem-nothing");
}

/// Returns a filter for items with this effect. If `effect` increases the attack or the defence, items that increase
/// both also fit, unless such an item is active already. Items that increase both are never offered for sale here: the
/// player must own them.
static Func<bool(const BlackMarketItem&)> MakeEffectFilter(const UserReadGuard& user, EffectTypeId effect) {
    static constexpr auto Both = EffectTypeId::UserAttackAndDefensePowerBonus;
    const bool isAttackOrDefence =
        effect == EffectTypeId::UserAttackPowerBonus || effect == EffectTypeId::UserDefensePowerBonus;
    const bool acceptsBoth =
        effect == Both || (isAttackOrDefence && !user.Effect().IsActiveEffectForCurrentUser(Both));
    return [effect, acceptsBoth](const BlackMarketItem& item) {
        if (!StartsEffect(item, Both)) return StartsEffect(item, effect);
        return acceptsBoth && AppModel::ReadUser().BlackMarket().HasItems(item.Id);
    };
}

/// Some items change how large the player's army looks to enemy scouts. `Power` is the size that the scouts see, in
/// percent of the real size. Returns true if the army looks larger.
static bool MakesArmyLarger(const BlackMarketItem& item) { return item.EffectData->Power.value_or(100) >= 100; }

namespace {

struct Texts {
    EffectTypeId Effect;
    const char *Header, *Description;
};
using enum EffectTypeId;
constexpr Texts TextsByEffect[] = {
    {UserFullProtection, "popups-shield-title", "popups-shield-description"},
    {UserProtectionIntelligence, "popups-shield-title", "popups-shield-description"},
    {UserAutoMoveTroopsBunker, "popup-prolongPopup-autoHide-title", "popup-prolongPopup-autoHide-description"},
    {SectorDefensePowerBonus, "popup-prolongPopup-sectorDefencePowerBonus-title",
     "popup-prolongPopup-sectorDefencePowerBonus-description"},
    {UserAttackPowerBonus, "popup-prolongPopup-userAttackPowerBonus-title",
     "popup-prolongPopup-userAttackPowerBonus-description"},
    {UserDefensePowerBonus, "popup-prolongPopup-userDefensePowerBonus-title",
     "popup-prolongPopup-userDefensePowerBonus-description"},
    {UserAttackAndDefensePowerBonus, "popup-prolongPopup-userAttackAndDefensePowerBonus-title",
     "popup-prolongPopup-userAttackAndDefensePowerBonus-description"},
    {UserBonusBattleExperience, "forms-blackMarket-misc-expBoostsHeader",
     "popups-blackMarketItem-expBoost-description"},
    {ArtilleryTrainingBoost, "forms-blackMarketItem-trainingBonusArtillery-title",
     "forms-blackMarketItem-artilleryTrainingBoost-description"},
    {AirTrainingBoost, "forms-blackMarketItem-trainingBonusAir-title",
     "forms-blackMarketItem-airTrainingBoost-description"},
    {GeneralXPBoost, "controls-popup-generalXpBoost-header", "controls-popup-generalXpBoost-description"},
    {BunkerTroopsCapacity, "popups-buyAndApply-bunkerTroopsCapacity-title",
     "popups-buyAndApply-bunkerTroopsCapacity-description"},
    {UraniumMiningBoost, "popup-prolongPopup-uraniumMiningBoost-title",
     "popup-prolongPopup-uraniumMiningBoost-description"},
    {TitaniteMiningBoost, "popup-prolongPopup-titaniteMiningBoost-title",
     "popup-prolongPopup-titaniteMiningBoost-description"},
    {MoneyMiningBoost, "popup-prolongPopup-moneyMiningBoost-title", "popup-prolongPopup-moneyMiningBoost-description"},
    {FuturePlasmaMiningBoost, "popup-prolongPopup-futurePlasmaMiningBoost-title",
     "popup-prolongPopup-futurePlasmaMiningBoost-description"},
    {MoneyConsumptionReduce, "popup-prolongPopup-moneyConsumptionReduce-title",
     "popup-prolongPopup-moneyConsumptionReduce-description"}};
}

/// `UserFakeArmy` has two texts, because such an item can make the army look larger or smaller.
const char* BuyAndUseItemParamsBuilder::GetDescription(const BlackMarketItem& item) {
    const auto effect = item.EffectData->TypeId;
    if (effect == UserFakeArmy)
        return MakesArmyLarger(item) ? "forms-blackMarketItem-fakearmy-description"
                                     : "forms-blackMarketItem-shrinkarmy-description";
    const auto texts = std::ranges::find(TextsByEffect, effect, &Texts::Effect);
    return texts == std::end(TextsByEffect) ? nullptr : texts->Description;
}

/// Some servers don't support items with this effect.
static bool IsSupported(EffectTypeId effect) {
    switch (effect) {
    case UserFullProtection: return Features()->FullProtectionEnabled;
    case MoneyConsumptionReduce: return Features()->ConsumptionBoostsEnabled;
    default: return true;
    }
}

State BuyAndUseItemParamsBuilder::Build(EffectTypeId effect, std::optional<DateTime> deadline,
                                        std::optional<int32_t> itemId) {
    if (!IsSupported(effect)) return nullptr;
    const auto user = AppModel::ReadUser();
    if (effect == UserFakeArmy) {
        // Some of these items make the army look larger to enemy scouts, and others make it look smaller. Offer only
        // items that work in the same direction as the active one. If none is active, offer those that make the army
        // look larger.
        const auto activeItem = itemId ? StaticData::Current()->BlackMarketData->GetType(*itemId) : nullptr;
        const bool makesLarger = !activeItem || !activeItem->EffectData || MakesArmyLarger(*activeItem);
        return Build(
            makesLarger ? "forms-blackMarketItem-fakearmy-title" : "forms-blackMarketItem-shrinkarmy-title",
            makesLarger ? "forms-blackMarketItem-fakearmy-description" : "forms-blackMarketItem-shrinkarmy-description",
            [makesLarger](const auto& item) {
                return StartsEffect(item, UserFakeArmy) && MakesArmyLarger(item) == makesLarger;
            },
            deadline);
    }
    const auto texts = std::ranges::find(TextsByEffect, effect, &Texts::Effect);
    const bool hasTexts = texts != std::end(TextsByEffect);
    const auto state = Build(hasTexts ? String(texts->Header) : Format("controls-EffectType-{0}", effect),
                             hasTexts ? texts->Description : "popups-buyAndUseItem-description",
                             MakeEffectFilter(user, effect), deadline);
    // Only one shield can be active. Warn the player if full protection would replace the protection against scouts.
    const bool replacesOtherShield =
        effect == UserFullProtection && user.Effect().GetActiveEffectForCurrentUser(UserProtectionIntelligence);
    if (state && replacesOtherShield) state->Info = Localized("popups-shield-intelligenceProtectionWillReplace");
    return state;
}

State BuyAndUseItemParamsBuilder::BuildForMine(EffectTypeId effect, std::optional<DateTime> deadline) {
    return Build(
        "popup-prolongPopup-boosts-title", "popup-prolongPopup-boosts-description",
        [gives = MakeEffectFilter(AppModel::ReadUser(), effect)](const auto& item) {
            return gives(item) || StartsEffect(item, EffectTypeId::DynamicMinesBonusMining);
        },
        deadline);
}

State BuyAndUseItemParamsBuilder::Build(DailyQuestKind kind, std::optional<DateTime> deadline) {
    return Build(
        "popups-dailyQuest-unlocDailyQuestPopup-title", "popups-dailyQuest-unlocDailyQuestPopup-itemsExist",
        [kind](const auto& item) { return item.ResetDaily && item.ResetDaily->DailyQuestKind == kind; }, deadline);
}

State BuyAndUseItemParamsBuilder::BuildForDiscardSkills(std::optional<DateTime> deadline) {
    return Build("popups-buyAndUseItem-discardSkills-title", "popups-buyAndUseItem-discardSkills-description",
                 [](const auto& item) { return item.DiscardSkillsData != nullptr; }, deadline);
}

}
