#include "screens/purchase/ItemChecks.h"

#include <algorithm>
#include <limits>

#include "core/AppModel.h"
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
#include "model/config/TroopsGroupId.h"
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
#include "model/map/TroopsWrapper.h"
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
#include "model/sector/TroopsFactoryWrapper.h"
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

/// A reason against using an item. `Text` is empty if there is no reason. If `IsQuestion` is true, the player may use
/// the item anyway.
struct Objection {
    String Text;
    bool IsQuestion = false;
    String Details = nullptr;
    /// Label and action of a button that solves the problem.
    String WayOut = nullptr;
    Action<> Leave = nullptr;
    /// Label and action of the second button. If they are null, this button only closes the message.
    String OtherWayOut = nullptr;
    Action<> LeaveOtherwise = nullptr;
    /// The item whose effect would be replaced, and the new item.
    Ref<const BlackMarketItem> OldItem = nullptr, NewItem = nullptr;
};

template <class... Args>
static Objection No(const char* key, const Args&... args) {
    return {Localized(key, args...)};
}
static Objection Question(const char* key) { return {Localized(key), true}; }

static String NameOf(const BlackMarketItem& item) { return LocalizedText::TextOf(item.Name); }
static Ref<const BlackMarketItem> ItemOf(const EffectItem& effect) {
    return StaticData::Current()->BlackMarketData->GetType(effect.ActiveState->BlackMarketItemTypeId);
}
/// Returns the name of a running effect, or of the item that has started it.
static String NameOf(const EffectItem& effect) {
    const auto item = ItemOf(effect);
    if (item) return NameOf(*item);
    // Add the strength of the effect, so that the player can compare it with the new item.
    return Format("{0} {1}", Localized(Format("controls-EffectType-{0}", effect.TypeId)),
                  TrophyDataFactory::GetStrength(effect))
        .Trim();
}
/// Asks whether the new item shall replace the running effects.
static Objection Replaces(const List<Ref<EffectItem>>& running, const BlackMarketItem& item) {
    const auto names = running.Select([](const auto& effect) { return NameOf(*effect); });
    return {.Text = Localized(running.Count() > 1 ? "controls-alertPopup-replacesActiveItems"
                                                  : "controls-alertPopup-alreadyHasActiveItem",
                              String::Join(", ", names), NameOf(item)),
            .IsQuestion = true,
            .OldItem = ItemOf(*running[0]),
            .NewItem = Ref(&item)};
}

/// Returns true if the player has marches that attack. They would end this shield.
static bool IsAttacking(const UserReadGuard& user, EffectTypeId shield) {
    return user.Units()
        .Get()
        .Where(UnitIs::TroopsPayload && UnitIs::Moving && UnitIs::ThisUser)
        .Any([shield](const Ref<Unit>& unit) {
            if (unit->StateMovingBack) return false;
            const auto order = unit->TroopsPayload->Order;
            return shield == EffectTypeId::UserFullProtection
                       ? ShieldHelper::IsAggressiveOrder(order, unit->TargetTypeId == MapObjectTypeId::RaidLocation)
                       : order == TroopsOrderId::Intelligence;
        });
}

/// Returns what speaks against using a shield now.
static Objection AgainstShield(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto type = item.EffectData->TypeId;
    if (user.Effect().IsActiveEffectForCurrentUser(type)) return No("controls-alertPopup-shiled-alreadyHasSameEffect");
    if (IsAttacking(user, type)) return No("controls-alertPopup-cannotUseShieldWhenAttack");
    const bool isPlanning = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks().Count() > 0;
    if (type == EffectTypeId::UserFullProtection && isPlanning)
        return Question("controls-alertPopup-jointAttackEndsShield");
    if (UserNoteManager::IsUserUnderNoviceProtection(AppModel::UserNotes()[AppModel::UserId()]))
        return Question("controls-alertPopup-alreadyHasNoviceProtection");
    const auto other = user.Effect().GetActiveEffectForCurrentUser(ShieldHelper::InvertShieldEffectType(type));
    return other ? Replaces({other}, item) : Objection{};
}

// There are effects for attack, for defence and for both. Effects with a common part replace each other.
static bool IsAttackGroup(EffectTypeId type) {
    return type == EffectTypeId::UserAttackPowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}
static bool IsDefenseGroup(EffectTypeId type) {
    return type == EffectTypeId::UserDefensePowerBonus || type == EffectTypeId::UserAttackAndDefensePowerBonus;
}

/// Returns other sources of this effect. Their effects are active in addition to the effect of an item.
static EffectSource SourcesBeside(EffectTypeId type) {
    using enum EffectTypeId;
    switch (type) {
        case DynamicMinesBonusMining:
        case ExternalSlotsRobberyResult:
        case UserFakeArmy:
        case AirTrainingBoost:
        case ArtilleryTrainingBoost: return ~EffectSource::BlackMarketItem;
        case SectorDefensePowerBonus: return EffectSource::Dragon | EffectSource::TemporarySector;
        default: return EffectSource::Dragon | EffectSource::DailyRewardProgram | EffectSource::TemporarySector;
    }
}

bool ItemChecks::IsBesideItems(const EffectItem& effect) {
    const auto source = effect.Source.value_or(EffectSource());
    return source != EffectSource() && (source & ~SourcesBeside(effect.TypeId)) == EffectSource();
}

/// Returns the active effects that the item would replace or extend.
static List<Ref<EffectItem>> FindRunning(const UserReadGuard& user, EffectTypeId type) {
    return user.Effect().GetActiveEffectsAppliedToCurrentUser().Where([=](const Ref<EffectItem>& effect) {
        const auto other = effect->TypeId;
        const bool isSame = other == type || (IsAttackGroup(type) && IsAttackGroup(other)) ||
                            (IsDefenseGroup(type) && IsDefenseGroup(other));
        return isSame && effect->ActiveState && !ItemChecks::IsBesideItems(*effect);
    });
}

/// If there is no room for another outpost, the item could only extend the time of an existing slot.
static Objection AgainstExternalSlot(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto lent = ExternalBuildingSlotHelper::GetLentSlots(user);
    const bool hasAll = lent.Count() >= item.EffectData->ParallelUsage.value_or(0);
    const bool hasRoom = ExternalBuildingSlotHelper::HasRoomForAnother(user);
    if (hasRoom && !hasAll) return {};
    const bool canProlong =
        lent.Any([&](const auto& slot) { return !ExternalBuildingSlotHelper::IsProlonged(user, *slot, item); });
    if (canProlong) return hasRoom ? Objection{} : Question("popups-alert-onlyExtendSlot-description");
    return No(hasAll ? "popups-alert-allSlotsExtended-description" : "popups-alert-slotNotAllowed-description");
}

/// This effect can be extended only a limited number of times in a row.
static Objection AgainstJointAttackBonus(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto running = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    const auto& limit = item.EffectData->ActivationInRowLimit;
    const bool isSame = running && running->ActiveState->BlackMarketItemTypeId == BlackMarketItemId{item.Id};
    return isSame && limit && running->ActiveState->UsageInRow >= *limit
               ? No("popups-alertPopup-prolongProhibited", *limit)
               : Objection{};
}

/// Returns the troops group that the effect is about. Returns null for groups that the player can always train.
static std::optional<TroopsGroupId> FindTrained(EffectTypeId type) {
    switch (type) {
        case EffectTypeId::ArmoredTrainingBoost: return TroopsGroupId::Armoured;
        case EffectTypeId::ArtilleryTrainingBoost: return TroopsGroupId::Artillery;
        case EffectTypeId::AirTrainingBoost: return TroopsGroupId::Aerospace;
        default: return {};
    }
}

/// Returns what speaks against starting this effect now, for example a running one.
static Objection AgainstEffect(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& effect = *item.EffectData;
    const auto trained = FindTrained(effect.TypeId);
    if (trained && !user.Troops().Factory().IsOrderEnabled(static_cast<int32_t>(*trained)))
        return No("popup-blackMarket-cantTrainThem");
    const auto all = FindRunning(user, effect.TypeId);
    const auto running = all.FirstOrDefault();
    const bool isForBunker =
        effect.TypeId == EffectTypeId::UserAutoMoveTroopsBunker || effect.TypeId == EffectTypeId::BunkerTroopsCapacity;
    if (isForBunker && !user.Sector().HasActiveBunker()) return No("items-blackMarketItem-autoHide-lowLevel");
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
        case SectorDefensePowerBonus: {
            const bool isLonger = all.All([&](const auto& each) {
                return each->TypeId == effect.TypeId && each->ActiveState->Power == effect.Power;
            });
            return isLonger ? Objection{} : Replaces(all, item);
        }
        case DynamicMinesBonusMining:
            if (isSameItem) return No("popup-blackMarket-sameEffectIsActive", NameOf(item));
            return running ? Replaces(all, item) : Objection{};
        case UserFakeArmy:
        case AirTrainingBoost:
        case ArtilleryTrainingBoost:
            if (isSameItem) return No("popup-blackMarket-sameEffectIsActive", NameOf(item));
            return running ? No("popup-blackMarket-fakeOrShrinkArmyIsActive", NameOf(item), NameOf(*running))
                           : Objection{};
        case AdditionalExternalSlots: return AgainstExternalSlot(user, item);
        case CooperativeAttackOffenceBonus: return AgainstJointAttackBonus(user, item);
        case BunkerTroopsCapacity: return running ? Question("popups-alert-bunkerTroopsCapacity-restart") : Objection{};
        default: return {};
    }
}

static String LongestBoost() {
    return FormatHelper::GetDateTimeString(TimeSpan::FromHours(StaticData::Current()->BoostLimitHours),
                                           DateFormatModes::Full, {.IgnoreWeeks = true});
}

/// An item with a different strength would end the remaining time of the active effect.
static Objection AgainstProduction(const UserReadGuard& user, const BlackMarketItem& item) {
    static constexpr struct {
        double Resources::* Percentage;
        BoostTypeId Boost;
        EffectTypeId Effect;
    } Kinds[] = {{&Resources::Titanite, BoostTypeId::ResourcesTitanite, EffectTypeId::TitaniteMiningBoost},
                 {&Resources::Uranium, BoostTypeId::ResourcesUranium, EffectTypeId::UraniumMiningBoost},
                 {&Resources::Money, BoostTypeId::ResourcesMoney, EffectTypeId::MoneyMiningBoost},
                 {&Resources::FuturePlasma, BoostTypeId::ResourcesFuturePlasma, EffectTypeId::FuturePlasmaMiningBoost}};
    const auto period = TimeSpan::FromSeconds(item.ResourcesBoostData->DurationSeconds);
    const auto running = user.Effect().GetAllActiveEffects(false, true);
    auto replaced = List<Ref<EffectItem>>::New();
    for (const auto& [resource, boost, effectType] : Kinds) {
        const auto percentage = static_cast<int32_t>((*item.ResourcesBoostData->Resources).*resource);
        if (percentage <= 0) continue;
        if (!user.ConstructionData()->ValidateBoostActivation(user.Normalization().Time(), boost, percentage, period,
                                                              {}, BoostBehaviorType::Prolong))
            return No("items-blackMarketResourceBoostContext-boostError", LongestBoost());
        replaced.AddRange(running.Where([&, type = effectType](const auto& effect) {
            return effect->TypeId == type && effect->ActiveState->Power != percentage;
        }));
    }
    return replaced.Count() > 0 ? Replaces(replaced, item) : Objection{};
}

/// Returns what speaks against lowering the upkeep now.
static Objection AgainstConsumption(const UserReadGuard& user, const ResourceConsumptionData& boost) {
    const auto& resources = *boost.Resources;
    const auto type = resources.Money > 0      ? BoostTypeId::ResourcesConsumptionMoney
                      : resources.Titanite > 0 ? BoostTypeId::ResourcesConsumptionTitanite
                                               : BoostTypeId::ResourcesConsumptionUranium;
    const auto boosts = user.ConstructionData()->GetActiveConsumptionBonusBoosts(BoostSource::BlackMarketItem);
    const auto running =
        boosts ? boosts.FirstOrDefault([type](const auto& each) { return each->TypeId == type; }) : nullptr;
    if (!running) return {};
    const auto percentage = resources.GetAny();
    if (std::abs(running->BoostPercentage - percentage) > 0.001)
        return Question("popup-resourcesConsumptionReduce-confirmation");
    const bool fits = ConstructionData::ValidateConsumptionBoostActivation(
        user.Normalization().Time(), running, static_cast<int32_t>(percentage),
        TimeSpan::FromSeconds(boost.DurationSeconds));
    return fits ? Objection{} : No("items-consumptionBoostItem-boostError", LongestBoost());
}

/// New players have no daily quests yet.
static Objection AgainstDailyQuests(const UserReadGuard& user) {
    return user.Quests().DailyQuestData() ? Objection{} : No("forms-dailyQuestsForm-lowUserLevel");
}

/// Returns what speaks against getting new daily quests now.
static Objection AgainstNewQuests(const UserReadGuard& user, DailyQuestKind kind) {
    if (const auto none = AgainstDailyQuests(user); !String::IsNullOrEmpty(none.Text)) return none;
    const auto vipLevel = user.Vip().ActiveState() ? user.Vip().VipLevel() : 0;
    if (kind == DailyQuestKind::Vip && vipLevel == 0) return No("controls-resetDailyQuests-noActiveVipAlert");
    if (kind == DailyQuestKind::Alliance && !user.Alliance().HasAlliance())
        return No("controls-resetDailyQuests-noAllianceAlert");
    if (user.BlackMarket().ResetDailyQuestCount() >= Features()->BlackMarket->UsedBlackMarketItemResetDailyLimit)
        return No("forms-dailyQuestsForm-limitExceededDailyQuestAlert");
    if (user.Quests().GetDailyQuestCountByKind(kind) >= QuestsHelper::GetMaxDailyQuestsByKindAndVip(kind, vipLevel))
        return No("forms-dailyQuestsForm-fullDailyQuestAlert");
    return {};
}

/// Returns the largest number of open locations. Above it, the player must win some of them before new ones appear.
static int32_t GetMostInfestations(int32_t wonLevel) {
    const auto& raids = StaticData::Current()->RaidData;
    const auto& byLevel = raids ? raids->MaxNumberOfFutureLocationsByLevelUp : nullptr;
    if (!byLevel || byLevel.Count() == 0) return std::numeric_limits<int32_t>::max();
    return wonLevel < byLevel.Count() ? 2 * byLevel[wonLevel] : byLevel[byLevel.Count() - 1];
}

/// Returns what speaks against getting more raid locations now.
static Objection AgainstRaidLocations(const UserReadGuard& user, bool isFuture) {
    const auto& data = *StaticData::Current();
    const auto& raids = user.Raids();
    if (isFuture) {
        if (!user.FutureCity().FutureCityAvailable())
            return No("forms-radar-refreshFutureInfestations-futureCityIsNotOpened");
        if (raids.FutureMaxWonLevel() < data.MaxFutureLocationLevelNovice)
            return No("forms-radar-refreshFutureInfestations-tutorialFutureInfestationsNotClosed");
        if (raids.GetActiveFutureInfestationsCount() >= GetMostInfestations(raids.FutureMaxWonLevel()))
            return No("forms-radar-refreshFutureInfestations-nonFutureInfestationsWon");
        return raids.TodayFutureBonusRefreshesCount() >= data.FutureBonusRefreshesMaxCount
                   ? No("forms-radar-refreshFutureInfestations-itemAlreadyUsedToday")
                   : Objection{};
    }
    if (!user.MapPos()) return No("forms-radar-addExtraLocationsItem-userNotOnMap");
    if (!FormsHelper::HasRadar(user) && !FormsHelper::CanBuildRadar(user))
        return No("forms-radar-openRadarMissingError");
    if (!FormsHelper::HasRadar(user))
        return {.Text = Localized("forms-radar-openRadarMissingError"),
                .WayOut = Localized("forms-radar-radarMissingGoToBuildingShop"),
                .Leave = &FormsHelper::OpenShopForRadar};
    if (!user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdResearchCenter, 1, 1))
        return No("forms-radar-addExtraLocationsItem-researchCenterNotBuild");
    if (raids.MaxWonLevel() < data.MaxLocationLevelNovice)
        return No("forms-radar-addExtraLocationsItem-tutorialLocationsNotClosed");
    if (raids.GetActiveRaidLocationsCount() >= data.MaxActiveLocations)
        return No("forms-radar-addExtraLocationsItem-userHasTooMuchLocations");
    return raids.TodayBonusRefreshesCount() >= data.BonusRefreshesMaxCount
               ? No("forms-radar-addExtraLocationsItem-itemAlreadyUsedToday")
               : Objection{};
}

/// Opening a chest with gems requires the gem lab. The possible content is shown first.
static Objection AgainstGemChest(const UserReadGuard& user, const BlackMarketItem& item, int32_t count) {
    static constexpr auto Lab = BuildingTypeId::BuildingIdGemsLab;
    const auto text = [](const char* key) { return Localized(key); };
    if (!user.Sector().GetBuildingByType(Lab, 0))
        return {.Text = text("popups-gems-openGemsChestPopup-attentionArticle-buildingDoesNotExist"),
                .WayOut = text("forms-buildingInfo-construction-build"),
                .Leave = [] {
                    FormManagerExtensions::OpenIfBuilt(Lab, FormType::GemsForm, FormNavigation::CreateEmpty());
                }};
    if (!user.Sector().HasActiveBuilding(Lab, 1, 1)) return No("popup-openGemChest-gemLabLocked");
    return {.Text = Localized("popup-openChestPopup-conformationMessage", count),
            .IsQuestion = true,
            .Details = DropRateDetailsProvider::GetDropRateDetails(item)};
}

/// Returns what speaks against getting a general from a scroll now: there may be no room for another one.
static Objection AgainstScroll(const UserReadGuard& user) {
    const auto& generals = user.Generals();
    if (generals.GeneralsCollection().Count() < generals.CollectionSize()) return {};
    if (generals.CollectionExtendedTimes() >= StaticData::Current()->GeneralsData->GeneralCollectionSlotPrices.Count())
        return No("controls-alertPopup-cantExetendGeneralSlot");
    return {.Text = Localized("controls-popup-extendGeneralSlots-full"),
            .WayOut = Localized("controls-popup-extendGeneralSlots-header"),
            .Leave = &GeneralsHelper::ShowUnlockGeneralSlotsPopup};
}

static bool HasMarchToCallBack(const UserReadGuard& user) {
    return user.Units().Get().Any([&](const Ref<Unit>& unit) {
        return unit->OwnerUserId == user.Id() && user.Units().IsCancelable(*unit);
    });
}

/// Returns what speaks against using this item now.
static Objection AgainstUse(const UserReadGuard& user, const BlackMarketItem& item, int32_t count) {
    if (item.ResearcherData && !ConstructionWorkerHelper::HasWork(user, WorkerTypes::ResearchWorker))
        return No("forms-radar-addExtraLocationsItem-researchCenterNotBuild");
    if (!ItemChecks::HasRoom(user, item))
        return No(item.GeneralsEnergyRefillData ? "popup-blackMarket-energyIsFull" : "popup-blackMarket-noRoom");
    if (item.ResetDaily) return AgainstNewQuests(user, item.ResetDaily->DailyQuestKind);
    if (item.RaidLocationsBonusData)
        return AgainstRaidLocations(user, item.ItemTypeId() == BlackMarketItemTypeId::RefreshFutureInfestationsItems);
    if (item.CancelUnitData && !HasMarchToCallBack(user)) return No("popup-blackMarket-noMarchToCallBack");
    if (item.AllianceCityTeleportData) return {AllianceCityHelper::FindTeleportObstacle(user)};
    if (item.ChestData) return AgainstGemChest(user, item, count);
    if (item.GeneralScrollData) return AgainstScroll(user);
    if (item.SubscriptionBonusData && !user.Subscriptions().IsActive()) return No("items-subscriptionGift-isOver");
    if (item.GeneralsEnergyRefillData) {
        constexpr double IsMuch = 90;
        return user.Generals().Monsters().EnergyPoints() >= IsMuch
                   ? Question("controls-alertPopup-energyRefillItem-havelotofenergy")
                   : Objection{};
    }
    if (item.EffectData) return AgainstEffect(user, item);
    if (item.ResourcesBoostData) return AgainstProduction(user, item);
    if (item.ResourceConsumptionData) return AgainstConsumption(user, *item.ResourceConsumptionData);
    return {};
}

/// Returns true if there is no objection. Otherwise shows it and returns false. If it is a question, `goOn` is called
/// when the player agrees.
static bool Pass(const Objection& objection, const Action<>& goOn) {
    if (String::IsNullOrEmpty(objection.Text)) return true;
    if (objection.OldItem) {
        AppViewModel::Alerts()->Open(
            PopupType::ReplacementAlertPopup,
            New<ReplacementAlertState>(objection.Text, objection.OldItem, objection.NewItem, goOn));
        return false;
    }
    const auto box = New<AlertPopupContextState>();
    box->Message = objection.Text;
    box->AdditionalText = objection.Details;
    box->IsCancellable = true;
    if (objection.Leave) {
        box->Buttons = DialogResult::Ok | DialogResult::Cancel;
        box->FirstButtonText = objection.WayOut;
        box->SecondButtonText = objection.OtherWayOut;
        Ask(box, objection.Leave, objection.LeaveOtherwise);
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

/// Runs all checks before an item is used, asks the player if necessary, and then uses it.
void ItemChecks::BeforeUse(const Ref<const BlackMarketItem>& item, int32_t count, Action<> use) {
    const auto find = [&] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        return AgainstUse(user, *item, count);
    };
    if (!Pass(find(), use)) return;
    const auto& teleport = item->SectorTeleportData;
    if (teleport && !TeleportHelper::CheckTeleportItemUse(AppModel::ReadUserOrUseCurrent(), !teleport->Random)) return;
    const auto& screws = item->ExternalBuildingPrizeData;
    if (screws &&
        ResourcesCapacityHelper::CheckIfOutOfStockScrews(AppModel::ReadUserOrUseCurrent(), screws->Screws * count, use))
        return;
    const auto content = GetContent(*item);
    if (!content || ResourcesCapacityHelper::IsEnoughResourcesCapacity(content->Scale(count), use)) use();
}

String ItemChecks::FindQuestion(const BlackMarketItem& item) {
    const auto objection = AgainstUse(AppModel::ReadUserOrUseCurrent(), item, 1);
    if (!objection.IsQuestion || objection.Leave || objection.OldItem) return "";
    return String::IsNullOrEmpty(objection.Details) ? objection.Text
                                                    : Format("{0}\n{1}", objection.Text, objection.Details);
}

/// Returns true if the player has room for what the item brings, such as another worker.
bool ItemChecks::HasRoom(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto hasPlace = &ConstructionWorkerHelper::HasRoomForAdditional;
    if (item.ConstructionWorkersData) return hasPlace(user, WorkerTypes::BuildWorker);
    if (item.ResearcherData) return hasPlace(user, WorkerTypes::ResearchWorker);
    if (item.InventoryItemDestroyerData) return hasPlace(user, WorkerTypes::DestroyWorker);
    if (const auto& blocks = item.ConstructionPointsData)
        return user.Invitation().GetLeftConstructionBlocks() > 0 &&
               user.Invitation().ConstructionBlocks() + blocks->ConstructionPoints <=
                   InvitationWrapperReadOnly::GetMaxConstructionBlocks();
    if (item.GeneralsEnergyRefillData)
        return user.Generals().Monsters().EnergyPoints() < StaticData::Current()->MonsterData->MaxEnergyPoints;
    const auto& slots = user.ExternalBuildings();
    return !item.AdditionalExternalSlotsData ||
           (slots.IsExternalSlotsAvailable() &&
            slots.GetItemAdditionalSlotsCount() + item.AdditionalExternalSlotsData->Count <=
                Features()->ExternalSlots->AdditionalSlotsCountLimit);
}

/// Returns how many packs of resources the player can still buy today, or nothing if there is no limit.
std::optional<int32_t> ItemChecks::GetKitsLeftToday(const UserReadGuard& user) {
    const auto& limits = StaticData::Current()->ResourcesKitsLimits;
    const auto limit =
        limits
            ? limits.FirstOrDefault([&](const auto& each) { return each->UpperUserLevel >= user.Experience().Level(); })
            : nullptr;
    if (!limit) return std::nullopt;
    return std::max(limit->MaxKitsBoughtPerDay - user.BlackMarket().BoughtLimitedResourceItemsCount(), 0);
}

bool ItemChecks::IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item) {
    return item.PurchaseLimit >= 1 && user.BlackMarket().GetPurchasedItemsCount(item.Id) >= item.PurchaseLimit;
}

/// Some items have a limit for the total number that a player can own.
static std::optional<int32_t> FindReachedLimit(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto& limits = StaticData::Current()->PurchaseBlackMarketItemGroupLimits;
    const auto now = user.Normalization().Time();
    const auto limit = limits ? limits.FirstOrDefault([&](const Ref<const PurchaseBlackMarketItemGroupLimit>& each) {
        const bool isMeant = (each->BlackMarketItemIds && each->BlackMarketItemIds.Contains(item.Id)) ||
                             (each->EffectTypeIds && item.EffectData &&
                              each->EffectTypeIds.Contains(static_cast<int32_t>(item.EffectData->TypeId)));
        return isMeant && (!each->From || *each->From <= now) && (!each->To || *each->To >= now);
    })
                              : nullptr;
    if (!limit) return std::nullopt;
    const auto has = user.BlackMarket().GetItemsCount([&](const BlackMarketItem& other) {
        return (limit->BlackMarketItemIds && limit->BlackMarketItemIds.Contains(other.Id)) ||
               (limit->EffectTypeIds && other.EffectData &&
                limit->EffectTypeIds.Contains(static_cast<int32_t>(other.EffectData->TypeId)));
    });
    return has >= limit->TotalLimit ? std::optional(limit->TotalLimit) : std::nullopt;
}

/// The items in such a chest go to the storage immediately, so there must be enough free slots.
static Objection AgainstInventoryChest(const UserReadGuard& user, const BlackMarketItem& item) {
    auto taken = List<int32_t>::New();
    for (int32_t i = 0; i < item.InventoryItemData->Count; ++i) {
        const auto slot = user.Inventory().GetNextUnlockedStorageSlotExcept(taken);
        if (slot) {
            taken.Add(slot->Id);
            continue;
        }
        const auto text = [](const char* key) { return Localized(key); };
        const Action<> toStorage = [] { AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm); };
        if (!user.Inventory().HasLockedSlots())
            return {.Text = text("forms-formHero_inventoryControlDescription_noSlotsInStoreAlert"),
                    .WayOut = text("items-specialPackItem-goTo"),
                    .Leave = toStorage};
        return {.Text = text("forms-blackMarket-artefacts-hasntEmptySlots"),
                .WayOut = text("items-specialPackItem-buySlots"),
                .Leave =
                    [price = user.Inventory().GetLockedSlotsPrice()] {
                        MiniBankHelper::ValidatePurchase(
                            {.Price = price,
                             .OnOkCallback = [] { New<BuyInventoryStorageSlotsCmd>()->BlockUi()->Execute(); },
                             .AlwaysAsks = true});
                    },
                .OtherWayOut = text("items-specialPackItem-goTo"),
                .LeaveOtherwise = toStorage};
    }
    return {};
}

/// Returns what speaks against buying this item now.
static Objection AgainstPurchase(const UserReadGuard& user, const BlackMarketItem& item) {
    if (ItemChecks::IsSoldOut(user, item)) return No("forms-blackMarket-soldOut", item.PurchaseLimit);
    if (item.IsInventoryChestItem()) return AgainstInventoryChest(user, item);
    if (item.ResetDaily) return AgainstDailyQuests(user);
    if (item.GeneralScrollData &&
        user.BlackMarket().GetItemsCount(item.Id) >= StaticData::Current()->GeneralsData->MaxScrollsOfType)
        return No("controls-alertPopup-ScrollItem-PurchaseLimitIsReached");
    if (item.VipActivatorData && user.Vip().ActiveState())
        return No("forms-blackMarket-buyVipActivator-message-activationInProgress");
    if (item.ResourcesData && item.ResourcesData->Resources->ConstructionItems <= 0 &&
        ItemChecks::GetKitsLeftToday(user) == 0)
        return No("forms-blackMarket-items-boughtResourceItemsLimitWasReached");
    if (const auto limit = FindReachedLimit(user, item))
        return No("forms-blackMarket-miningBoost-buyLimitReached", *limit);
    switch (item.EffectData ? item.EffectData->TypeId : EffectTypeId::None) {
        using enum EffectTypeId;
        case UserFullProtection:
        case UserProtectionIntelligence:
            if (user.Effect().IsActiveEffectForCurrentUser(item.EffectData->TypeId) ||
                user.BlackMarket().HasItems(item.Id) ||
                ShieldHelper::IsUserHasOneSimilarItem(user, BlackMarketItemId{item.Id}))
                return No("controls-alertPopup-shiled-alreadyHasSameEffect");
            return {};
        case AdditionalExternalSlots: {
            const auto limit = item.EffectData->ParallelUsage.value_or(0);
            return user.BlackMarket().GetItemsCount(item.Id) < limit
                       ? Objection{}
                       : No("popups-alert-limitReached-description", limit);
        }
        case UserAutoMoveTroopsBunker: {
            const bool has = user.BlackMarket().GetItemsCount([](const BlackMarketItem& other) {
                return other.EffectData && other.EffectData->TypeId == UserAutoMoveTroopsBunker;
            }) > 0;
            return has || user.Effect().IsActiveEffectForCurrentUser(UserAutoMoveTroopsBunker)
                       ? No("popup-blackMarket-autoHideIsActive")
                       : Objection{};
        }
        default: return {};
    }
}

String ItemChecks::FindObstacle(const UserReadGuard& user, const BlackMarketItem& item) {
    const auto objection = AgainstPurchase(user, item);
    return objection.Leave || String::IsNullOrEmpty(objection.Text) ? String("") : objection.Text;
}

bool ItemChecks::CanBuy(const BlackMarketItem& item) {
    const auto find = [&] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        return AgainstPurchase(user, item);
    };
    return Pass(find(), nullptr);
}

}
