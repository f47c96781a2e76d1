#include "screens/purchase/ItemChecks.h"

#include <algorithm>
#include <limits>

#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/ResourcesKit.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticMonsterData.h"
#include "model/config/StaticRaidData.h"
#include "model/army/TroopsGroupId.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventorySlotCommands.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserInventoryData.h"
#include "model/map/RaidWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormsHelper.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/purchase/ReplacementAlertContext.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/DropRateDetailsProvider.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The reason why the player can't or shouldn't use an item. `Text` is empty if there is no reason. If `IsQuestion` is
/// true, the player decides whether to use the item anyway.
struct Objection {
    String Text;
    bool IsQuestion = false;
    String Details = nullptr;
    /// Label and action of a button that solves the problem.
    String ButtonText = nullptr;
    Action<> OnButton = nullptr;
    /// Label and action of a second button. Without an action, the button only closes the message.
    String SecondButtonText = nullptr;
    Action<> OnSecondButton = nullptr;
    /// Set if using `NewItem` would end the effect of `OldItem`. The popup then compares the two effects.
    Ref<const BlackMarketItem> OldItem = nullptr, NewItem = nullptr;
};

template <class... Args>
static Objection Refuse(const char* key, const Args&... args) {
    return {Localized(key, args...)};
}
static Objection Question(const char* key) { return {Localized(key), true}; }

static String NameOf(const BlackMarketItem& item) { return LocalizedText::TextOf(item.Name); }
static Ref<const BlackMarketItem> ItemOf(const EffectItem& effect) {
    return StaticData::Current()->BlackMarketData->GetType(effect.ActiveState->BlackMarketItemTypeId);
}
/// Returns the name of the item that has started a running effect. If no item has started it, returns the name of the
/// effect with its strength, so that the player can compare it with a new item.
static String NameOf(const EffectItem& effect) {
    const auto item = ItemOf(effect);
    if (item) return NameOf(*item);
    return Format("{0} {1}", Localized(Format("controls-EffectType-{0}", effect.TypeId)),
                  TrophyDataFactory::GetStrength(effect))
        .Trim();
}
/// Returns a question that asks whether the new item may replace the running effects. The question names all of them,
/// but the popup compares the new item only with the first one.
static Objection AskToReplace(const List<Ref<EffectItem>>& running, const BlackMarketItem& item) {
    const auto names = running.Select([](const auto& effect) { return NameOf(*effect); });
    return {.Text = Localized(running.Count() > 1 ? "controls-alertPopup-replacesActiveItems"
                                                  : "controls-alertPopup-alreadyHasActiveItem",
                              String::Join(", ", names), NameOf(item)),
            .IsQuestion = true,
            .OldItem = ItemOf(*running[0]),
            .NewItem = Ref(&item)};
}

/// Players can't have a shield against attacks while they attack somebody, or a shield against scouts while they scout.
/// Returns true if the player's troops are on the way to do this. Robbing a raid location doesn't count as an attack.
static bool WouldEndSoon(const UserReadGuard& user, EffectTypeId shield) {
    const auto endsShield = [shield](const Ref<Unit>& unit) {
        if (unit->StateMovingBack) return false;
        const auto order = unit->TroopsPayload->Order;
        const bool isAgainstScouts = shield != EffectTypeId::UserFullProtection;
        if (isAgainstScouts) return order == TroopsOrderId::Intelligence;
        return ShieldHelper::IsAggressiveOrder(order, unit->TargetTypeId == MapObjectTypeId::RaidLocation);
    };
    return user.Units().Get().Where(UnitIs::TroopsPayload && UnitIs::Moving && UnitIs::ThisUser).Any(endsShield);
}

/// Checks an item that activates a shield. Refuses it if a shield of this type is active, or if the player's own troops
/// are on the way to attack or to scout. Asks the player first if the shield is of little use: a planned joint attack
/// would end it, beginners are protected anyway, or it would replace the other type of shield.
static Objection CheckShield(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto type = item.EffectData->TypeId;
    if (user.Effect().IsActiveEffectForCurrentUser(type)) return Refuse("controls-alertPopup-shiled-isActive");
    if (WouldEndSoon(user, type)) return Refuse("controls-alertPopup-cannotUseShieldWhenAttack");
    const bool isPlanningAttack = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks().Count() > 0;
    if (type == EffectTypeId::UserFullProtection && isPlanningAttack)
        return Question("controls-alertPopup-jointAttackEndsShield");
    if (UserNoteManager::IsUserUnderNoviceProtection(AppModel::UserNotes()[AppModel::UserId()]))
        return Question("controls-alertPopup-alreadyHasNoviceProtection");
    const auto otherShield = user.Effect().GetActiveEffectForCurrentUser(ShieldHelper::InvertShieldEffectType(type));
    return otherShield ? AskToReplace({otherShield}, item) : Objection{};
}

// Effects of the same group replace each other. An effect that increases both the attack and the defence belongs to
// both groups.
static bool IsAttackGroup(EffectTypeId type) {
    return type == EffectTypeId::UserAttackPowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}
static bool IsDefenceGroup(EffectTypeId type) {
    return type == EffectTypeId::UserDefensePowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}

/// An effect can come from an item or from another source, for example from the player's dragon. Returns the sources
/// that have nothing to do with items: if the player uses an item, their effects stay active beside the effect of the
/// item. The item replaces or extends effects from all other sources.
static EffectSource IndependentSources(EffectTypeId type) {
    using enum EffectTypeId;
    switch (type) {
    case DynamicMinesBonusMining:
    case ExternalSlotsRobberyResult:
    case UserFakeArmy:
    case AirTrainingBoost:
    case ArtilleryTrainingBoost: return ~EffectSource::BlackMarketItem;  // all except items
    // `DailyRewardProgram` is missing here, so an item replaces or extends a daily reward that increases the
    // defence of the base.
    case SectorDefensePowerBonus: return EffectSource::Dragon | EffectSource::TemporarySector;
    default: return EffectSource::Dragon | EffectSource::DailyRewardProgram | EffectSource::TemporarySector;
    }
}

bool ItemChecks::IsIndependentOfItems(const EffectItem& effect) {
    const auto source = effect.Source.value_or(EffectSource());
    return source != EffectSource() && (source & ~IndependentSources(effect.TypeId)) == EffectSource();
}

/// Returns the active effects that an item with this effect would replace or extend. For example, an item that
/// increases the attack affects all active effects that increase the attack.
static List<Ref<EffectItem>> FindRunning(const UserReadGuard& user, EffectTypeId type) {
    return user.Effect().GetActiveEffectsAppliedToCurrentUser().Where([=](const Ref<EffectItem>& effect) {
        const auto other = effect->TypeId;
        const bool isSameKind = other == type || (IsAttackGroup(type) && IsAttackGroup(other)) ||
                                (IsDefenceGroup(type) && IsDefenceGroup(other));
        return isSameKind && effect->ActiveState && !ItemChecks::IsIndependentOfItems(*effect);
    });
}

/// Checks an item that adds a temporary slot for an outpost. If the player already has all temporary slots, the item
/// extends one of them instead. If there is no room for another outpost around the base, the item can also only extend
/// a slot, but then the player is asked first. Refuses the item if it can't extend any slot.
static Objection CheckExternalSlot(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto temporarySlots = ExternalBuildingSlotHelper::GetTemporarySlots(user);
    const auto maxTemporarySlots = item.EffectData->ParallelUsage.value_or(0);
    const bool hasAllSlots = temporarySlots.Count() >= maxTemporarySlots;
    const bool hasRoom = ExternalBuildingSlotHelper::HasCellForAnotherSlot(user);
    if (hasRoom && !hasAllSlots) return {};
    const bool canExtend = temporarySlots.Any(
        [&](const auto& slot) { return ExternalBuildingSlotHelper::CanBeExtended(user, *slot, item); });
    if (canExtend) return hasRoom ? Objection{} : Question("popups-alert-onlyExtendSlot-description");
    return Refuse(hasAllSlots ? "popups-alert-allSlotsExtended-description"
                              : "popups-alert-slotNotAllowed-description");
}

/// Refuses an item that makes joint attacks stronger if its effect has already been extended as often as allowed. Asks
/// players who aren't allowed to start joint attacks first, because the item is useless for them.
static Objection CheckJointAttackBonus(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto running = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    const auto& limit = item.EffectData->ActivationInRowLimit;
    const bool isSameItem = running && running->ActiveState->BlackMarketItemTypeId == BlackMarketItemId{item.Id};
    const bool isLimitReached = isSameItem && limit && running->ActiveState->UsageInRow >= *limit;
    if (isLimitReached) return Refuse("popups-alertPopup-prolongProhibited", *limit);
    const auto permission = AlliancePermissionType::CooperativeAttackInitiation;
    return user.Alliance().Permissions().HasPermission(permission)
               ? Objection{}
               : Question("items-increaseJointAttackPowerItem-noPermissionUse");
}

/// Returns the troops group whose training becomes faster by this effect, so that the caller can check whether the
/// player can train such troops yet. Returns null for effects that need no such check.
static std::optional<TroopsGroupId> FindTrained(EffectTypeId type) {
    switch (type) {
    case EffectTypeId::ArmoredTrainingBoost: return TroopsGroupId::Armoured;
    case EffectTypeId::ArtilleryTrainingBoost: return TroopsGroupId::Artillery;
    case EffectTypeId::AirTrainingBoost: return TroopsGroupId::Aerospace;
    default: return {};
    }
}

/// Returns the reason why the player can't start this effect now. Returns a question if it would replace a running
/// effect.
static Objection CheckEffect(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& effect = *item.EffectData;
    const auto trained = FindTrained(effect.TypeId);
    if (trained && !user.Troops().Factory().IsOrderEnabled(static_cast<int32_t>(*trained)))
        return Refuse("popup-blackMarket-cantTrainThem");
    const auto all = FindRunning(user, effect.TypeId);
    const auto running = all.FirstOrDefault();
    const bool isForBunker =
        effect.TypeId == EffectTypeId::UserAutoMoveTroopsBunker || effect.TypeId == EffectTypeId::BunkerTroopsCapacity;
    if (isForBunker && !user.Sector().HasActiveBunker()) return Refuse("items-blackMarketItem-autoHide-lowLevel");
    const bool isSameItem = running && static_cast<int32_t>(running->ActiveState->BlackMarketItemTypeId) == item.Id;
    switch (effect.TypeId) {
        using enum EffectTypeId;
    case UserFullProtection:
    case UserProtectionIntelligence: return CheckShield(user, item);
    case UserAutoMoveTroopsBunker: return running ? Refuse("popup-blackMarket-autoHideIsActive") : Objection{};
    case UserBonusBattleExperience: return running ? Refuse("forms-myItems-expBoost-isAlreadyActive") : Objection{};
    case ExternalSlotsRobberyResult:
        return running ? Refuse("controls-alertPopup-alreadyHasSameEffect") : Objection{};
    case UserAttackPowerBonus:
    case UserDefensePowerBonus:
    case UserAttackAndDefensePowerBonus:
    case SectorDefensePowerBonus: {
        // If the item has the type and the strength of all running effects, it extends them. Otherwise it replaces
        // them.
        const bool isExtended = all.All([&](const auto& each) {
            return each->TypeId == effect.TypeId && each->ActiveState->Power == effect.Power;
        });
        return isExtended ? Objection{} : AskToReplace(all, item);
    }
    case DynamicMinesBonusMining:
        if (isSameItem) return Refuse("popup-blackMarket-sameEffectIsActive", NameOf(item));
        return running ? AskToReplace(all, item) : Objection{};
    case UserFakeArmy:
    case AirTrainingBoost:
    case ArtilleryTrainingBoost:
        if (isSameItem) return Refuse("popup-blackMarket-sameEffectIsActive", NameOf(item));
        return running ? Refuse("popup-blackMarket-fakeOrShrinkArmyIsActive", NameOf(item), NameOf(*running))
                       : Objection{};
    case AdditionalExternalSlots: return CheckExternalSlot(user, item);
    case CooperativeAttackOffenceBonus: return CheckJointAttackBonus(user, item);
    case BunkerTroopsCapacity: return running ? Question("popups-alert-bunkerTroopsCapacity-restart") : Objection{};
    default: return {};
    }
}

static String LongestBoost() {
    return FormatHelper::GetDateTimeString(TimeSpan::FromHours(StaticData::Current()->BoostLimitHours),
                                           DateFormatModes::Full, {.IgnoreWeeks = true});
}

/// Returns why the player can't or shouldn't use an item that increases the production of resources. The item is
/// refused if the boost would last longer than allowed. If an active boost has another strength, the item would replace
/// it and its remaining time would be lost, so the player is asked first.
static Objection CheckProduction(const UserReadGuard& user, const BlackMarketItem& item) {
    static constexpr struct {
        double Resources::* Percentage;
        BoostTypeId Boost;
        EffectTypeId Effect;
    } Kinds[] = {{&Resources::Titanite, BoostTypeId::ResourcesTitanite, EffectTypeId::TitaniteMiningBoost},
                 {&Resources::Uranium, BoostTypeId::ResourcesUranium, EffectTypeId::UraniumMiningBoost},
                 {&Resources::Money, BoostTypeId::ResourcesMoney, EffectTypeId::MoneyMiningBoost},
                 {&Resources::FuturePlasma, BoostTypeId::ResourcesFuturePlasma, EffectTypeId::FuturePlasmaMiningBoost}};
    const auto period = TimeSpan::FromSeconds(item.ResourcesBoostData->DurationSeconds);
    // An item doesn't replace the effects of the dragon and of skins, so they aren't included.
    const auto running =
        user.Effect().GetAllActiveEffects(/*includeDragonEffects=*/false, /*includeSkinEffects=*/false);
    auto replaced = List<Ref<EffectItem>>::New();
    for (const auto& [resource, boost, effectType] : Kinds) {
        const auto percentage = static_cast<int32_t>((*item.ResourcesBoostData->Resources).*resource);
        if (percentage <= 0) continue;
        constexpr std::optional<BoostSource> AnySource;
        const bool isWithinTimeLimit = user.ConstructionData()->ValidateBoostActivation(
            user.Normalization().Time(), boost, percentage, period, AnySource, BoostBehaviourType::Prolong);
        if (!isWithinTimeLimit) return Refuse("items-blackMarketResourceBoostContext-boostError", LongestBoost());
        replaced.AddRange(running.Where([&, type = effectType](const auto& effect) {
            return effect->TypeId == type && effect->ActiveState->Power != percentage;
        }));
    }
    return replaced.Count() > 0 ? AskToReplace(replaced, item) : Objection{};
}

/// Returns why the player can't or shouldn't use an item that lowers the upkeep of the troops. If an active boost has
/// another strength, the item would replace it, so the player is asked first. An item with the same strength extends
/// the boost, up to a limit.
static Objection CheckConsumption(const UserReadGuard& user, const ResourceConsumptionData& boost) {
    const auto& resources = *boost.Resources;
    auto type = BoostTypeId::ResourcesConsumptionUranium;
    if (resources.Money > 0)
        type = BoostTypeId::ResourcesConsumptionMoney;
    else if (resources.Titanite > 0)
        type = BoostTypeId::ResourcesConsumptionTitanite;
    const auto boosts = user.ConstructionData()->GetActiveConsumptionBonusBoosts(BoostSource::BlackMarketItem);
    const auto running =
        boosts ? boosts.FirstOrDefault([type](const auto& each) { return each->TypeId == type; }) : nullptr;
    if (!running) return {};
    const auto percentage = resources.GetAny();  // each item lowers the upkeep of only one resource
    constexpr double RoundingError = 0.001;
    if (std::abs(running->BoostPercentage - percentage) > RoundingError)
        return Question("popup-resourcesConsumptionReduce-confirmation");
    const bool isWithinTimeLimit = ConstructionData::ValidateConsumptionBoostActivation(
        user.Normalization().Time(), running, static_cast<int32_t>(percentage),
        TimeSpan::FromSeconds(boost.DurationSeconds));
    return isWithinTimeLimit ? Objection{} : Refuse("items-consumptionBoostItem-boostError", LongestBoost());
}

/// Refuses an item for daily quests if the player has no daily quests yet.
static Objection CheckDailyQuests(const UserReadGuard& user) {
    if (user.Quests().DailyQuestData()) return {};
    return Refuse(QuestsHelper::GetDailyQuestsObstacle(), Features()->DailyQuestsRequiredLevel);
}

/// Returns the reason why the player can't get new daily quests of this kind now, for example because there is no room
/// for more.
static Objection CheckNewQuests(const UserReadGuard& user, DailyQuestKind kind) {
    if (const auto generalObjection = CheckDailyQuests(user); !String::IsNullOrEmpty(generalObjection.Text))
        return generalObjection;
    const auto vipLevel = user.Vip().ActiveState() ? user.Vip().VipLevel() : 0;
    if (kind == DailyQuestKind::Vip && vipLevel == 0) return Refuse("controls-resetDailyQuests-noActiveVipAlert");
    if (kind == DailyQuestKind::Alliance && !user.Alliance().HasAlliance())
        return Refuse("controls-resetDailyQuests-noAllianceAlert");
    if (user.BlackMarket().ResetDailyQuestCount() >= Features()->BlackMarket->UsedBlackMarketItemResetDailyLimit)
        return Refuse("forms-dailyQuestsForm-limitExceededDailyQuestAlert");
    if (user.Quests().GetDailyQuestCountByKind(kind) >= QuestsHelper::GetMaxDailyQuestsByKindAndVip(kind, vipLevel))
        return Refuse("forms-dailyQuestsForm-fullDailyQuestAlert");
    return {};
}

/// Infestations are raid locations for the troops of the Future City. Returns how many unfinished ones the player can
/// have at the same time. `wonLevel` is the highest level of an infestation that the player has won.
static int32_t GetMostInfestations(int32_t wonLevel) {
    const auto& raids = StaticData::Current()->RaidData;
    const auto& byLevel = raids ? raids->MaxNumberOfFutureLocationsByLevelUp : nullptr;
    if (!byLevel || byLevel.Count() == 0) return std::numeric_limits<int32_t>::max();
    // The player can have twice the number in the list. If the list has no entry for this level, the limit is its last
    // number, which isn't doubled.
    return wonLevel < byLevel.Count() ? 2 * byLevel[wonLevel] : byLevel[byLevel.Count() - 1];
}

/// Checks an item that adds infestations, which the code also calls future locations. The player must first unlock the
/// Future City and win the infestations for beginners. Then the item is refused if the player has too many unfinished
/// infestations, or has used the item too often today.
static Objection CheckFutureLocations(const UserReadGuard& user) {
    const auto& data = *StaticData::Current();
    const auto& raids = user.Raids();
    if (!user.FutureCity().FutureCityAvailable())
        return Refuse("forms-radar-refreshFutureInfestations-futureCityIsNotOpened");
    if (raids.FutureMaxWonLevel() < data.MaxFutureLocationLevelNovice)
        return Refuse("forms-radar-refreshFutureInfestations-tutorialFutureInfestationsNotClosed");
    if (raids.GetActiveFutureInfestationsCount() >= GetMostInfestations(raids.FutureMaxWonLevel()))
        return Refuse("forms-radar-refreshFutureInfestations-nonFutureInfestationsWon");
    return raids.TodayFutureBonusRefreshesCount() >= data.FutureBonusRefreshesMaxCount
               ? Refuse("forms-radar-refreshFutureInfestations-itemAlreadyUsedToday")
               : Objection{};
}

/// Returns true if the player has a finished building of this type.
static bool HasBuilding(const UserReadGuard& user, int32_t typeId) {
    return user.Sector().HasActiveBuilding(typeId, /*level=*/1, /*count=*/1);
}

/// Checks an item that adds raid locations. The player needs a base on the map, a radar and a research centre, and must
/// have won the raids for beginners. Then the item is refused if the player has too many unfinished locations, or has
/// used the item too often today. If only the radar is missing, offers to build one.
static Objection CheckRaidLocations(const UserReadGuard& user) {
    const auto& data = *StaticData::Current();
    const auto& raids = user.Raids();
    if (!user.MapPos()) return Refuse("forms-radar-addExtraLocationsItem-userNotOnMap");
    if (!FormsHelper::HasRadar(user)) {
        if (!FormsHelper::CanBuildRadar(user)) return Refuse("forms-radar-openRadarMissingError");
        return {.Text = Localized("forms-radar-openRadarMissingError"),
                .ButtonText = Localized("forms-radar-radarMissingGoToBuildingShop"),
                .OnButton = &FormsHelper::OpenShopForRadar};
    }
    if (!HasBuilding(user, BuildingTypeId::BuildingIdResearchCenter))
        return Refuse("forms-radar-addExtraLocationsItem-researchCenterNotBuild");
    if (raids.MaxWonLevel() < data.MaxLocationLevelNovice)
        return Refuse("forms-radar-addExtraLocationsItem-tutorialLocationsNotClosed");
    if (raids.GetActiveRaidLocationsCount() >= data.MaxActiveLocations)
        return Refuse("forms-radar-addExtraLocationsItem-userHasTooMuchLocations");
    return raids.TodayBonusRefreshesCount() >= data.BonusRefreshesMaxCount
               ? Refuse("forms-radar-addExtraLocationsItem-itemAlreadyUsedToday")
               : Objection{};
}

/// Checks a chest with gems. The player needs the gem lab to open it. If the lab is finished, asks for a confirmation
/// that also shows what the chest can contain.
static Objection CheckGemChest(const UserReadGuard& user, const BlackMarketItem& item, int32_t count) {
    static constexpr auto Lab = BuildingTypeId::BuildingIdGemsLab;
    constexpr int32_t UnderConstruction = 0;  // the level of a building until it is finished
    if (!user.Sector().GetBuildingByType(Lab, UnderConstruction))
        return {.Text = Localized("popups-gems-openGemsChestPopup-attentionArticle-buildingDoesNotExist"),
                .ButtonText = Localized("forms-buildingInfo-construction-build"),
                .OnButton = [] {
                    // If there is no lab, `OpenIfBuilt` shows what the player needs to build it.
                    FormManagerExtensions::OpenIfBuilt(Lab, FormType::GemsForm);
                }};
    if (!HasBuilding(user, Lab)) return Refuse("popup-openGemChest-gemLabLocked");
    return {.Text = Localized("popup-openChestPopup-conformationMessage", count),
            .IsQuestion = true,
            .Details = DropRateDetailsProvider::GetDropRateDetails(item)};
}

/// Checks a scroll, which brings a new general. If the player has no room for another general, offers to buy more room.
static Objection CheckScroll(const UserReadGuard& user) {
    const auto& generals = user.Generals();
    if (generals.GeneralsCollection().Count() < generals.CollectionSize()) return {};
    if (generals.CollectionExtendedTimes() >= StaticData::Current()->GeneralsData->GeneralCollectionSlotPrices.Count())
        return Refuse("controls-alertPopup-cantExetendGeneralSlot");
    return {.Text = Localized("controls-popup-extendGeneralSlots-full"),
            .ButtonText = Localized("controls-popup-extendGeneralSlots-header"),
            .OnButton = &GeneralsHelper::ShowUnlockGeneralSlotsPopup};
}

static bool HasMarchToCallBack(const UserReadGuard& user) {
    return user.Units().Get().Any([&](const Ref<Unit>& unit) {
        return unit->OwnerUserId == user.Id() && user.Units().IsCancellable(*unit);
    });
}

/// Returns the reason why the player can't use this item now, or a question if using it has a disadvantage. Returns an
/// empty objection if there is neither.
static Objection CheckUse(const UserReadGuard& user, const BlackMarketItem& item, int32_t count) {
    if (item.ResearcherData && !ConstructionWorkerHelper::HasWork(user, WorkerTypes::ResearchWorker))
        return Refuse("forms-radar-addExtraLocationsItem-researchCenterNotBuild");
    if (!ItemChecks::HasRoom(user, item))
        return Refuse(item.GeneralsEnergyRefillData ? "popup-blackMarket-energyIsFull" : "popup-blackMarket-noRoom");
    if (item.ResetDaily) return CheckNewQuests(user, item.ResetDaily->DailyQuestKind);
    if (item.RaidLocationsBonusData) {
        const bool isFuture = item.ItemTypeId() == BlackMarketItemTypeId::RefreshFutureInfestationsItems;
        return isFuture ? CheckFutureLocations(user) : CheckRaidLocations(user);
    }
    if (item.CancelUnitData && !HasMarchToCallBack(user)) return Refuse("popup-blackMarket-noMarchToCallBack");
    if (item.AllianceCityTeleportData) return {AllianceCityHelper::FindTeleportObstacle(user)};
    if (item.ChestData) return CheckGemChest(user, item, count);
    if (item.GeneralScrollData) return CheckScroll(user);
    if (item.SubscriptionBonusData && !user.Subscriptions().IsActive()) return Refuse("items-subscriptionGift-isOver");
    if (item.GeneralsEnergyRefillData) {
        // The item only fills the energy up to its maximum, which is normally 100. Most of the item would be wasted if
        // the player already has 90 or more.
        constexpr double NearlyFull = 90;
        return user.Generals().Monsters().EnergyPoints() >= NearlyFull
                   ? Question("controls-alertPopup-energyRefillItem-havelotofenergy")
                   : Objection{};
    }
    if (item.EffectData) return CheckEffect(user, item);
    if (item.ResourcesBoostData) return CheckProduction(user, item);
    if (item.ResourceConsumptionData) return CheckConsumption(user, *item.ResourceConsumptionData);
    return {};
}

/// Returns true if the objection is empty. Otherwise shows it in a popup and returns false. If the objection is a
/// question and the player agrees, the popup calls `goOn`.
static bool HasNoObjection(const Objection& objection, const Action<>& goOn) {
    if (String::IsNullOrEmpty(objection.Text)) return true;
    if (objection.OldItem) {  // this popup compares the two items
        AppViewModel::Alerts()->Open(
            New<ReplacementAlertState>(objection.Text, objection.OldItem, objection.NewItem, goOn));
        return false;
    }
    const auto box = New<AlertPopupContextState>();
    box->Message = objection.Text;
    box->AdditionalText = objection.Details;
    box->IsCancellable = true;
    if (objection.OnButton) {
        box->Buttons = DialogResult::Ok | DialogResult::Cancel;
        box->FirstButtonText = objection.ButtonText;
        box->SecondButtonText = objection.SecondButtonText;
        Ask(box, objection.OnButton, objection.OnSecondButton);
    } else if (objection.IsQuestion) {
        box->Buttons = DialogResult::Yes | DialogResult::No;
        Ask(box, goOn);
    } else {
        AppViewModel::Dialogs()->OpenMessageBox(box);
    }
    return false;
}

/// Returns the fixed content of a chest. Returns null for other items.
static Ref<const UserPrize> GetContent(const BlackMarketItem& item) {
    if (item.BluelightBonusData) return item.BluelightBonusData->Prize;
    const auto& packs = StaticData::Current()->BlackMarketData->StaticBonusPacks;
    return item.StaticBonusPackData && packs ? packs.GetValueOrDefault(item.Id) : nullptr;
}

/// Runs all checks before an item is used. If something is lost by using it, for example resources that don't fit into
/// the stores, asks the player first.
void ItemChecks::BeforeUse(const Ref<const BlackMarketItem>& item, int32_t count, Action<> use) {
    const auto findObjection = [&] {
        const auto user = AppModel::ReadUser();
        return CheckUse(user, *item, count);
    };
    // If there is a question, the popup calls `use` when the player agrees.
    if (!HasNoObjection(findObjection(), use)) return;
    const auto& teleport = item->SectorTeleportData;
    if (teleport) {
        const bool isPlaceChosen = !teleport->Random;
        if (!TeleportHelper::CheckTeleportItemUse(AppModel::ReadUser(), isPlaceChosen)) return;
    }
    // If the screws don't fit into the store, `CheckIfOutOfStockScrews` asks the player, calls `use` itself and returns
    // true.
    const auto& screws = item->ExternalBuildingPrizeData;
    if (screws && ResourcesCapacityHelper::CheckIfOutOfStockScrews(AppModel::ReadUser(), screws->Screws * count, use))
        return;
    const auto content = GetContent(*item);
    // `TakeReward` calls `use`. If much of the content doesn't fit into the stores, it asks the player first.
    ResourcesCapacityHelper::TakeReward(content ? content->Scale(count) : nullptr, use);
}

String ItemChecks::FindQuestion(const BlackMarketItem& item) {
    const auto objection = CheckUse(AppModel::ReadUser(), item, 1);
    if (!objection.IsQuestion || objection.OnButton || objection.OldItem) return "";
    return String::IsNullOrEmpty(objection.Details) ? objection.Text
                                                    : Format("{0}\n{1}", objection.Text, objection.Details);
}

/// There is a limit for workers, for construction blocks, for the energy of the generals and for slots of outposts.
bool ItemChecks::HasRoom(const UserReadGuard& user, const BlackMarketItem& item) {
    using Workers = ConstructionWorkerHelper;
    if (item.ConstructionWorkersData) return Workers::HasPlaceOrCanExtend(user, WorkerTypes::BuildWorker);
    if (item.ResearcherData) return Workers::HasPlaceOrCanExtend(user, WorkerTypes::ResearchWorker);
    if (item.InventoryItemDestroyerData) return Workers::HasPlaceOrCanExtend(user, WorkerTypes::DestroyWorker);
    // Construction blocks only pay for the levels of the logistics centre. So the player can't take more of them if all
    // levels are paid, or if the blocks would be more than all levels cost.
    if (const auto& blocks = item.ConstructionPointsData)
        return user.Invitation().GetLeftConstructionBlocks() > 0 &&
               user.Invitation().ConstructionBlocks() + blocks->ConstructionPoints <=
                   InvitationWrapper::GetMaxConstructionBlocks();
    if (item.GeneralsEnergyRefillData)
        return user.Generals().Monsters().EnergyPoints() < StaticData::Current()->MonsterData->MaxEnergyPoints;
    if (const auto& slots = item.AdditionalExternalSlotsData)
        return user.ExternalBuildings().IsExternalSlotsAvailable() &&
               user.ExternalBuildings().GetItemAdditionalSlotsCount() + slots->Count <=
                   Features()->ExternalSlots->AdditionalSlotsCountLimit;
    return true;
}

/// The limit depends on the player's level.
std::optional<int32_t> ItemChecks::GetKitsLeftToday(const UserReadGuard& user) {
    const auto& limits = StaticData::Current()->ResourcesKitsLimits;
    if (!limits) return std::nullopt;
    const auto limit =
        limits.FirstOrDefault([&](const auto& each) { return each->UpperUserLevel >= user.Experience().Level(); });
    if (!limit) return std::nullopt;
    return std::max(limit->MaxKitsBoughtPerDay - user.BlackMarket().BoughtLimitedResourceItemsCount(), 0);
}

bool ItemChecks::IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item) {
    return item.PurchaseLimit >= 1 && user.BlackMarket().GetPurchasedItemsCount(item.Id) >= item.PurchaseLimit;
}

/// The player can own only a limited number of items from certain groups. Returns the limit if the player has reached
/// it for the group of `item`. Otherwise returns null.
static std::optional<int32_t> FindReachedLimit(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& limits = StaticData::Current()->PurchaseBlackMarketItemGroupLimits;
    if (!limits) return std::nullopt;
    const auto isInGroup = [](const PurchaseBlackMarketItemGroupLimit& group, const BlackMarketItem& each) {
        return (group.BlackMarketItemIds && group.BlackMarketItemIds.Contains(each.Id)) ||
               (group.EffectTypeIds && each.EffectData &&
                group.EffectTypeIds.Contains(static_cast<int32_t>(each.EffectData->TypeId)));
    };
    const auto now = user.Normalization().Time();
    const auto group = limits.FirstOrDefault([&](const Ref<const PurchaseBlackMarketItemGroupLimit>& each) {
        return isInGroup(*each, item) && (!each->From || *each->From <= now) && (!each->To || *each->To >= now);
    });
    if (!group) return std::nullopt;
    const auto ownedCount =
        user.BlackMarket().GetItemsCount([&](const BlackMarketItem& each) { return isInGroup(*group, each); });
    return ownedCount >= group->TotalLimit ? std::optional(group->TotalLimit) : std::nullopt;
}

/// Checks a chest with equipment. Its content goes to the player's storage immediately, so the storage needs a free
/// slot for each item. If there are too few, offers to open the storage or to buy slots.
static Objection CheckInventoryChest(const UserReadGuard& user, const BlackMarketItem& item) {
    auto takenSlots = List<int32_t>::New();
    bool hasEnoughSlots = true;
    for (int32_t i = 0; i < item.InventoryItemData->Count && hasEnoughSlots; ++i) {
        const auto slot = user.Inventory().GetNextUnlockedStorageSlotExcept(takenSlots);
        hasEnoughSlots = slot != nullptr;
        if (slot) takenSlots.Add(slot->Id);
    }
    if (hasEnoughSlots) return {};

    const Action<> openStorage = [] { AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm); };
    if (!user.Inventory().HasLockedSlots())
        return {.Text = Localized("forms-formHero_inventoryControlDescription_noSlotsInStoreAlert"),
                .ButtonText = Localized("items-specialPackItem-goTo"),
                .OnButton = openStorage};
    const Action<> buySlots = [price = user.Inventory().GetLockedSlotsPrice()] {
        MiniBankHelper::ValidatePurchase(
            {.Price = price,
             .OnOkCallback = [] { New<BuyInventoryStorageSlotsCmd>()->BlockUi()->Execute(); },
             .AlwaysAsks = true});
    };
    return {.Text = Localized("forms-blackMarket-artefacts-hasntEmptySlots"),
            .ButtonText = Localized("items-specialPackItem-buySlots"),
            .OnButton = buySlots,
            .SecondButtonText = Localized("items-specialPackItem-goTo"),
            .OnSecondButton = openStorage};
}

/// Returns the reason why the player can't buy an item with an effect now, or an empty objection. For example, the
/// player can have only one shield of each type, whether it is active or not used yet.
static Objection CheckPurchaseOfEffect(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto type = item.EffectData->TypeId;
    switch (type) {
        using enum EffectTypeId;
    case UserFullProtection:
    case UserProtectionIntelligence: {
        const bool hasShield = user.Effect().IsActiveEffectForCurrentUser(type) ||
                               user.BlackMarket().HasItems(item.Id) ||
                               ShieldHelper::HasSimilarItem(user, BlackMarketItemId{item.Id});
        return hasShield ? Refuse("controls-alertPopup-shiled-alreadyHasSameEffect") : Objection{};
    }
    case AdditionalExternalSlots: {
        const auto limit = item.EffectData->ParallelUsage.value_or(0);
        return user.BlackMarket().GetItemsCount(item.Id) < limit
                   ? Objection{}
                   : Refuse("popups-alert-limitReached-description", limit);
    }
    case UserAutoMoveTroopsBunker: {
        // The items for this effect differ in duration, but the player can have only one of them.
        const auto hidesTroops = [](const BlackMarketItem& other) {
            return other.EffectData && other.EffectData->TypeId == UserAutoMoveTroopsBunker;
        };
        return user.BlackMarket().GetItemsCount(hidesTroops) > 0 || user.Effect().IsActiveEffectForCurrentUser(type)
                   ? Refuse("popup-blackMarket-autoHideIsActive")
                   : Objection{};
    }
    default: return {};
    }
}

/// Returns the reason why the player can't buy this item now, or an empty objection.
static Objection CheckPurchase(const UserReadGuard& user, const BlackMarketItem& item) {
    if (ItemChecks::IsSoldOut(user, item)) return Refuse("forms-blackMarket-soldOut", item.PurchaseLimit);
    if (item.IsInventoryChestItem()) return CheckInventoryChest(user, item);
    if (item.ResetDaily) return CheckDailyQuests(user);
    if (item.GeneralScrollData &&
        user.BlackMarket().GetItemsCount(item.Id) >= StaticData::Current()->GeneralsData->MaxScrollsOfType)
        return Refuse("controls-alertPopup-ScrollItem-PurchaseLimitIsReached");
    if (item.VipActivatorData && user.Vip().ActiveState())
        return Refuse("forms-blackMarket-buyVipActivator-message-activationInProgress");
    // Packs of resources have a daily limit. Packs of construction items also contain `ResourcesData`, but the limit
    // doesn't apply to them.
    const bool isLimitedPack = item.ResourcesData && item.ResourcesData->Resources->ConstructionItems <= 0;
    if (isLimitedPack && ItemChecks::GetKitsLeftToday(user) == 0)
        return Refuse("forms-blackMarket-items-boughtResourceItemsLimitWasReached");
    if (const auto limit = FindReachedLimit(user, item))
        return Refuse("forms-blackMarket-miningBoost-buyLimitReached", *limit);
    return item.EffectData ? CheckPurchaseOfEffect(user, item) : Objection{};
}

String ItemChecks::FindObstacle(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto objection = CheckPurchase(user, item);
    return objection.OnButton || String::IsNullOrEmpty(objection.Text) ? String("") : objection.Text;
}

bool ItemChecks::CanBuy(const BlackMarketItem& item) {
    const auto find = [&] {
        const auto user = AppModel::ReadUser();
        return CheckPurchase(user, item);
    };
    return HasNoObjection(find(), nullptr);
}

}
