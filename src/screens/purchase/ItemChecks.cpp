#include "screens/purchase/ItemChecks.h"

#include "core/AppModel.h"
#include "model/config/ResourcesKit.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/rules/ShieldHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// A reason against it; without a text there is none. The player may go on in spite of a question.
struct Objection {
    String Text;
    bool IsQuestion = false;
};

template <class... Args>
static Objection No(const char* key, const Args&... args) {
    return {Localizer::Instance()->Localize(key, args...)};
}
static Objection Ask(const char* key) { return {Localizer::Instance()->Localize(key), true}; }

static String NameOf(const BlackMarketItem& item) { return LocalizedText::TextOf(item.Name); }
static String NameOf(const EffectItem& effect) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(effect.ActiveState->BlackMarketItemTypeId);
    return item ? NameOf(*item) : Localizer::Instance()->Localize(Format("controls-EffectType-{0}", effect.TypeId));
}
static Objection Replaces(const EffectItem& running, const BlackMarketItem& item) {
    return {Localizer::Instance()->Localize("controls-alertPopup-alreadyHasActiveItem", NameOf(running), NameOf(item)), true};
}

/// Marches that a shield would have to protect while they attack.
static bool IsAttacking(const UserReadGuard& user, EffectTypeId shield) {
    return user.Units().Get().Where(UnitIs::TroopsPayload && UnitIs::Moving && UnitIs::ThisUser).Any([shield](const Ref<Unit>& unit) {
        if (unit->StateMovingBack) return false;
        const auto order = unit->TroopsPayload->Order;
        return shield == EffectTypeId::UserFullProtection
                   ? ShieldHelper::IsAggressiveOrder(order, unit->TargetTypeId == MapObjectTypeId::RaidLocation)
                   : order == TroopsOrderId::Intelligence;
    });
}

static Objection AgainstShield(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto type = item.EffectData->TypeId;
    if (user.Effect().IsActiveEffectForCurrentUser(type)) return No("controls-alertPopup-shiled-alreadyHasSameEffect");
    if (IsAttacking(user, type)) return No("controls-alertPopup-cannotUseShieldWhenAttack");
    if (UserNoteManager::IsUserUnderNoviceProtection(AppModel::UserNotes()[AppModel::UserId()]))
        return Ask("controls-alertPopup-alreadyHasNoviceProtection");
    const auto other = user.Effect().GetActiveEffectForCurrentUser(ShieldHelper::InvertShieldEffectType(type));
    return other ? Replaces(*other, item) : Objection{};
}

// Attack and defence of the army, and both together, replace one another.
static bool IsAttackGroup(EffectTypeId type) {
    return type == EffectTypeId::UserAttackPowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}
static bool IsDefenseGroup(EffectTypeId type) {
    return type == EffectTypeId::UserDefensePowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}

/// Of the same group, from an item. The dragon's and daily rewards stand beside them.
static Ref<EffectItem> FindRunning(const UserReadGuard& user, EffectTypeId type) {
    return user.Effect().GetActiveEffectsAppliedToCurrentUser().FirstOrDefault([type](const Ref<EffectItem>& effect) {
        const auto other = effect->TypeId;
        const bool isSame = other == type || (IsAttackGroup(type) && IsAttackGroup(other)) || (IsDefenseGroup(type) && IsDefenseGroup(other));
        const auto source = effect->Source;
        return isSame && effect->ActiveState && source != EffectSource::Dragon && source != EffectSource::DailyRewardProgram &&
               source != EffectSource::TemporarySector;
    });
}

static Objection AgainstEffect(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& effect = *item.EffectData;
    const auto running = FindRunning(user, effect.TypeId);
    const bool isSameItem = running && static_cast<int32_t>(running->ActiveState->BlackMarketItemTypeId) == item.Id;
    switch (effect.TypeId) {
        using enum EffectTypeId;
        case UserFullProtection:
        case UserProtectionIntelligence: return AgainstShield(user, item);
        case UserAutoMoveTroopsBunker: return running ? No("popup-blackMarket-autoHideIsActive") : Objection{};
        case UserBonusBattleExperience: return running ? No("forms-myItems-expBoost-isAlreadyActive") : Objection{};
        case ExternalSlotsRobberyResult: return running ? No("controls-alertPopup-alreadyHasSameEffect") : Objection{};
        case UserAttackPowerBonus:
        case UserDefensePowerBonus:
        case UserAttackAndDefensePowerBonus:
        case SectorDefensePowerBonus:
        case CooperativeAttackOffenceBonus:
            // The same again makes it longer.
            return running && running->ActiveState->Power != effect.Power ? Replaces(*running, item) : Objection{};
        case DynamicMinesBonusMining:
            if (isSameItem) return No("popup-blackMarket-sameEffectIsActive", NameOf(item));
            return running ? Replaces(*running, item) : Objection{};
        case UserFakeArmy:
        case AirTrainingBoost:
        case ArtilleryTrainingBoost:
            if (isSameItem) return No("popup-blackMarket-sameEffectIsActive", NameOf(item));
            return running ? No("popup-blackMarket-fakeOrShrinkArmyIsActive", NameOf(item), NameOf(*running)) : Objection{};
        case GeneralXPBoost: return {};
        default: return {};
    }
}

static String LongestBoost() {
    return FormatHelper::GetDateTimeString(TimeSpan::FromHours(StaticData::Current()->BoostLimitHours), DateFormatModes::Full, {.IgnoreWeeks = true});
}

static Objection AgainstProduction(const UserReadGuard& user, const ResourceBoostData& boost) {
    const auto& resources = *boost.Resources;
    const auto period = TimeSpan::FromSeconds(boost.DurationSeconds);
    const auto fits = [&](double percentage, BoostTypeId type) {
        return percentage <= 0 || user.ConstructionData()->ValidateBoostActivation(user.Normalization().Time(), type, static_cast<int32_t>(percentage),
                                                                                     period, {}, BoostBehaviorType::Prolong);
    };
    const bool all = fits(resources.Titanite, BoostTypeId::ResourcesTitanite) && fits(resources.Uranium, BoostTypeId::ResourcesUranium) &&
                     fits(resources.Money, BoostTypeId::ResourcesMoney) && fits(resources.FuturePlasma, BoostTypeId::ResourcesFuturePlasma);
    return all ? Objection{} : No("items-blackMarketResourceBoostContext-boostError", LongestBoost());
}

static Objection AgainstConsumption(const UserReadGuard& user, const ResourceConsumptionData& boost) {
    const auto& resources = *boost.Resources;
    const auto type = resources.Money > 0      ? BoostTypeId::ResourcesConsumptionMoney
                      : resources.Titanite > 0 ? BoostTypeId::ResourcesConsumptionTitanite
                                               : BoostTypeId::ResourcesConsumptionUranium;
    const auto boosts = user.ConstructionData()->GetActiveConsumptionBonusBoosts(BoostSource::BlackMarketItem);
    const auto running = boosts ? boosts.FirstOrDefault([type](const auto& each) { return each->TypeId == type; }) : nullptr;
    if (!running) return {};
    const auto percentage = resources.GetAny();
    if (std::abs(running->BoostPercentage - percentage) > 0.001) return Ask("popup-resourcesConsumptionReduce-confirmation");
    const bool fits = ConstructionData::ValidateConsumptionBoostActivation(user.Normalization().Time(), running, static_cast<int32_t>(percentage),
                                                                           TimeSpan::FromSeconds(boost.DurationSeconds));
    return fits ? Objection{} : No("items-consumptionBoostItem-boostError", LongestBoost());
}

static Objection AgainstUse(const UserReadGuard& user, const BlackMarketItem& item) {
    if (item.EffectData) return AgainstEffect(user, item);
    if (item.ResourcesBoostData) return AgainstProduction(user, *item.ResourcesBoostData);
    if (item.ResourceConsumptionData) return AgainstConsumption(user, *item.ResourceConsumptionData);
    return {};
}

void ItemChecks::BeforeUse(const Ref<const BlackMarketItem>& item, Action<> use) {
    const auto objection = AgainstUse(AppModel::ReadUserOrUseCurrent(), *item);
    if (String::IsNullOrEmpty(objection.Text)) return use();
    if (!objection.IsQuestion) return AppViewModel::Dialogs()->OpenMessageBox(objection.Text);
    AppViewModel::Dialogs()->OpenMessageBox(objection.Text, DialogResult::Yes | DialogResult::No, [use](DialogResult answer) {
        if (answer == DialogResult::Yes) use();
    });
}

// Buying.

/// Packs of resources are only sold some times a day, by the player's level.
static bool IsKitLimitReached(const UserReadGuard& user) {
    const auto limit = StaticData::Current()->ResourcesKitsLimits
                           ? StaticData::Current()->ResourcesKitsLimits.FirstOrDefault([&](const auto& each) { return each->UpperUserLevel >= user.Experience().Level(); })
                           : nullptr;
    return limit && user.BlackMarket().BoughtResourceItemsCount() >= limit->MaxKitsBoughtPerDay;
}

/// Some items only as many as the player may have together.
static std::optional<int32_t> FindReachedLimit(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& limits = StaticData::Current()->PurchaseBlackMarketItemGroupLimits;
    const auto now = user.Normalization().Time();
    const auto limit = limits ? limits.FirstOrDefault([&](const Ref<const PurchaseBlackMarketItemGroupLimit>& each) {
        const bool isMeant = (each->BlackMarketItemIds && each->BlackMarketItemIds.Contains(item.Id)) ||
                             (each->EffectTypeIds && item.EffectData && each->EffectTypeIds.Contains(static_cast<int32_t>(item.EffectData->TypeId)));
        return isMeant && (!each->From || *each->From <= now) && (!each->To || *each->To >= now);
    }) : nullptr;
    if (!limit) return std::nullopt;
    const auto has = user.BlackMarket().GetItemsCount([&](const BlackMarketItem& other) {
        return (limit->BlackMarketItemIds && limit->BlackMarketItemIds.Contains(other.Id)) ||
               (limit->EffectTypeIds && other.EffectData && limit->EffectTypeIds.Contains(static_cast<int32_t>(other.EffectData->TypeId)));
    });
    return has >= limit->TotalLimit ? std::optional(limit->TotalLimit) : std::nullopt;
}

static Objection AgainstPurchase(const UserReadGuard& user, const BlackMarketItem& item) {
    if (item.VipActivatorData && user.Vip().ActiveState()) return No("forms-blackMarket-buyVipActivator-message-activationInProgress");
    if (item.ResourcesData && IsKitLimitReached(user)) return No("forms-blackMarket-items-boughtResourceItemsLimitWasReached");
    if (const auto limit = FindReachedLimit(user, item)) return No("forms-blackMarket-miningBoost-buyLimitReached", *limit);
    switch (item.EffectData ? item.EffectData->TypeId : EffectTypeId::None) {
        using enum EffectTypeId;
        case UserFullProtection:
        case UserProtectionIntelligence:
            if (user.Effect().IsActiveEffectForCurrentUser(item.EffectData->TypeId) ||
                ShieldHelper::IsUserHasOneSimilarItem(user, BlackMarketItemId{item.Id}))
                return No("controls-alertPopup-shiled-alreadyHasSameEffect");
            return {};
        case AdditionalExternalSlots: {
            const auto limit = item.EffectData->ParallelUsage.value_or(0);
            return user.BlackMarket().GetItemsCount(item.Id) < limit ? Objection{} : No("popups-alert-limitReached-description", limit);
        }
        case UserAutoMoveTroopsBunker: {
            const bool has = user.BlackMarket().GetItemsCount([](const BlackMarketItem& other) {
                return other.EffectData && other.EffectData->TypeId == UserAutoMoveTroopsBunker;
            }) > 0;
            return has || user.Effect().IsActiveEffectForCurrentUser(UserAutoMoveTroopsBunker) ? No("popup-blackMarket-autoHideIsActive") : Objection{};
        }
        default: return {};
    }
}

bool ItemChecks::CanBuy(const BlackMarketItem& item) {
    const auto objection = AgainstPurchase(AppModel::ReadUserOrUseCurrent(), item);
    if (String::IsNullOrEmpty(objection.Text)) return true;
    AppViewModel::Dialogs()->OpenMessageBox(objection.Text);
    return false;
}

}
