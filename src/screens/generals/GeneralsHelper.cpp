#include "screens/generals/GeneralsHelper.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralCommands.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static const StaticGeneralsData& Data() { return *StaticData::Current()->GeneralsData; }

/// Returns the march that the general takes part in, or null.
static Ref<Unit> GetUnit(const UserReadGuard& user, int64_t generalId) {
    return user.Units().Get().FirstOrDefault(UnitIs::WithGeneral(generalId));
}

bool GeneralsHelper::AreOpen(const UserReadGuard& user) {
    return Features()->Generals->Enabled &&
           user.Generals().HasCompletedWizard(GeneralsQuestId::BuildGeneralsBuildingPrototypeId);
}

/// Returns what a general is doing now: available, dead, active in the base, on the way, or staying with troops
/// somewhere else. If the player is choosing a general to improve, `improving` is the kind of improvement. Then returns
/// `MaxImprove` for each general who already has the maximum, even if the general is dead or away.
GeneralState GeneralsHelper::GetState(const UserReadGuard& user, const UserGeneralInfo& general, Improving improving) {
    using enum GeneralState;
    if (CheckGeneralHasMaxImproveLevel(user, general, improving)) return MaxImprove;
    if (general.IsDead()) return Dead;
    if (user.Generals().IsActive(general.Id)) return AtSector;
    const auto unit = GetUnit(user, general.Id);
    if (!unit) return Available;
    // After the arrival, the general still counts as travelling until the server reports the result of the march.
    if (unit->StateMovingForward || unit->StatePendingArrival || unit->StatePendingDepartureBack)
        return InTravelForward;
    return unit->StateMovingBack ? InTravelBack : AtGarrison;
}

/// Returns true if the general has already reached the limit of this improvement, for example the highest level. `None`
/// means that the player selects a general for something else, so the result is always false.
bool GeneralsHelper::CheckGeneralHasMaxImproveLevel(const UserReadGuard&, const UserGeneralInfo& general,
                                                    Improving improving) {
    switch (improving) {
    case Improving::LevelAndRank:
        return general.Rank == GeneralRank::SixStars && general.Level == GeneralsWrapper::GetMaxLevel(general);
    case Improving::AwakeningLevel: return general.AwakeningLevel == Data().MaxAwakeningLevel;
    case Improving::Skills: return IsAllSkillsMaxLevel(general);
    default: return false;
    }
}

bool GeneralsHelper::IsAllSkillsMaxLevel(const UserGeneralInfo& general) {
    return Data().GetType(static_cast<int32_t>(general.TypeId))->SkillTypes.All([&](int32_t skill) {
        return general.SkillLevels &&
               general.SkillLevels.GetValueOrDefault(skill) >= Data().MaxSkillPointsCanBeDistributed;
    });
}

bool GeneralsHelper::IsAtMaxLevel(const UserVantrelDataGeneral& general) {
    return general.Level == GeneralsWrapper::GetMaxLevel(general);
}

bool GeneralsHelper::AreTwins(const UserGeneralInfo& one, const UserGeneralInfo& other) {
    return one.TypeId == other.TypeId && one.Rarity == other.Rarity;
}

GeneralsHelper::Generals GeneralsHelper::GetGeneralsForAwakening(const Generals& generals) {
    const auto maxLevel = Data().MaxAwakeningLevel;
    for (const auto& first : generals)
        for (const auto& second : generals) {
            const bool canAwaken = first->AwakeningLevel < maxLevel || second->AwakeningLevel < maxLevel;
            if (first != second && canAwaken && AreTwins(*first, *second)) return Generals{first, second};
        }
    return Generals::New();
}

GeneralsHelper::General GeneralsHelper::GetGeneralForSkillUp(const UserReadGuard& user, const Generals& generals) {
    return generals.FirstOrDefault([&](const General& general) {
        return user.BlackMarket().HasItems(static_cast<int32_t>(GetSkillImprovementItem(general->Rarity)));
    });
}

/// Using up generals raises the predator's level. If the predator already has the highest level, it adds a star
/// instead. The player then needs enough other generals with the same number of stars.
GeneralsHelper::Generals GeneralsHelper::GetValidPredators(const Generals& generals) {
    if (generals.Count() < 2) return Generals::New();
    return generals.Where([&](const General& general) {
        if (!IsAtMaxLevel(*general)) return true;
        // The rank is the number of stars. A general with N stars needs N other generals with N stars to get another
        // star. `sameRankCount` also counts the general itself, so it must be greater than N.
        const int32_t sameRankCount =
            generals.Count([&](const General& other) { return other->Rank == general->Rank; });
        return sameRankCount > static_cast<int32_t>(general->Rank);
    });
}

/// Opens the screen with the player's troops in a joint attack. On this screen, the player can call the troops back
/// together with the general.
static void OpenTroopsInAttack(const Unit& unit) {
    const auto attack = AppModel::ReadUser().Alliance().CooperativeAttack().FindAllianceCooperativeAttack(
        unit.TargetUserId, *unit.CooperativeAttackId);
    // Each participant of a joint attack has a slot with their troops.
    constexpr int32_t NoSlot = -1;
    const int32_t ownSlot =
        attack ? attack->Slots.FindIndex([](const auto& slot) { return slot->UserId == AppModel::UserId(); }) : NoSlot;
    AppViewModel::Forms()->Open(
        New<TroopsInfoState>(TroopsFilterSettings::CooperativeAttack(
                                 unit.OwnerUserId, unit.TargetUserId, unit.UnitId, *unit.CooperativeAttackId,
                                 TroopsOrderId::Reinforcement, ownSlot),
                             TroopsFilterCategories::ThisUserInCooperativeAttack));
}

/// `unit` is the player's troops that stay at another place together with a general. Opens a screen where the player
/// can call them back. The screen depends on the place: a joint attack, a dynamic mine (which exists only for some
/// time), or any other place.
static void OpenTroops(const Unit& unit) {
    if (unit.CooperativeAttackId) return OpenTroopsInAttack(unit);
    constexpr auto Category = TroopsFilterCategories::ThisUserInOtherSector;
    const auto makeSettings = [&](std::optional<int64_t> unitId) {
        return TroopsFilterSettings::ComplexSetting(unit.OwnerUserId, unit.TargetUserId, unitId,
                                                    MapObjectTypeId::UserOrLocation, TroopsOrderId::Reinforcement);
    };
    const auto location = unit.TargetIsLocation() ? AppModel::LocationNotes()[unit.TargetLocationId()] : nullptr;
    if (location && location->IsDynamicMine()) {
        const auto state = New<TroopsInfoState>(makeSettings(unit.UnitId), Category);
        state->DynamicLocationNote = location;
        return AppViewModel::Forms()->Open(state);
    }
    // At other places, the player selects from all of their troops there, and not only from those in `unit`.
    constexpr std::optional<int64_t> AnyUnit;
    TroopsSendingHelper::Open(New<TroopsSendingState>(makeSettings(AnyUnit), Category));
}

static const char* GetMaxImproveKey(GeneralImprovingParam improving) {
    switch (improving) {
    case GeneralImprovingParam::LevelAndRank: return "forms-generalsCenter-craft-alreadyImproved";
    case GeneralImprovingParam::AwakeningLevel: return "forms-generalsCenter-awaking-maxLevelAlert";
    default: return "forms-generalsCenter-skills-maxLevelAlert";
    }
}

void GeneralsHelper::ValidateGeneralState(int64_t generalId, Action<> onAvailable, Improving improving,
                                          std::vector<GeneralState> allowedStates) {
    const auto user = AppModel::ReadUser();
    const auto general = user.Generals().Get(generalId);
    if (!general) return;
    const GeneralState state = GetState(user, *general, improving);
    const auto unit = GetUnit(user, generalId);
    if (std::ranges::count(allowedStates, state) > 0) return onAvailable();
    switch (state) {
        using enum GeneralState;
    case Dead:
        // A revived general may still be on the way home, so check the state again after the revival.
        return AppViewModel::Popups()->Open(
            New<GeneralBusyState>(generalId, [generalId, onAvailable, improving, allowedStates] {
                ValidateGeneralState(generalId, onAvailable, improving, allowedStates);
            }));
    case InTravelForward:
        return Ask(Choice(Localized("controls-generalState-travelForwardAlert"),
                          Localized("controls-generalState-travelForwardAlert-boost")),
                   [] { AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits)); });
    case AtSector:
        return Ask(Choice(Localized("controls-generalState-deactivateAlert")), [generalId, onAvailable] {
            New<ActivateGeneralCmd>(std::nullopt, generalId)->IfOk(onAvailable)->Execute();
        });
    case AtGarrison:
        if (!unit) return;
        return Ask(Choice(Localized("controls-generalState-garnisonAlert"),
                          Localized("controls-generalState-garnisonAlert-toGarnison")),
                   [unit] { OpenTroops(*unit); });
    case InTravelBack:
        if (!unit) return;
        return Ask(Choice(Localized("controls-generalState-travelBackAlert"),
                          Localized("controls-generalState-travelBackAlert-boost")),
                   [unit] { BoostsHelper::OpenBoostForm(UserRef(AppModel::ReadUser(), unit)); });
    case MaxImprove: return ShowMessage(GetMaxImproveKey(improving));
    default: return;
    }
}

/// A type of generals. `Name` is a part of the key of its description, for example
/// `popups-generalsCollectionInfo-spiesGeneral-description`.
struct Specialization {
    GeneralTypeId Type;
    const char* Name;
};
static constexpr std::array Specializations{
    Specialization{GeneralTypeId::SectorAttackGeneral1, "sectorAttackGeneral"},
    Specialization{GeneralTypeId::SectorDefenceGeneral1, "sectorDefenseGeneral"},
    Specialization{GeneralTypeId::DynamicMineAttackGeneral1, "deportAttackGeneral"},
    Specialization{GeneralTypeId::DynamicMineDefenceGeneral1, "deportDefenseGeneral"},
    Specialization{GeneralTypeId::AllianceCityAttackGeneral1, "acAttackGeneral"},
    Specialization{GeneralTypeId::AllianceCityDefenceGeneral1, "acDefenseGeneral"},
    Specialization{GeneralTypeId::TowerAttackGeneral1, "emiterAttackGeneral"},
    Specialization{GeneralTypeId::TowerDefenceGeneral1, "emiterDefenseGeneral"},
    Specialization{GeneralTypeId::SpyAttackDefenceGeneral1, "spiesGeneral"},
    Specialization{GeneralTypeId::TitaniteUraniumGeneral1, "resourcesTUGeneral"},
    Specialization{GeneralTypeId::TitaniteMoneyGeneral1, "resourcesTMGeneral"},
    Specialization{GeneralTypeId::UraniumMoneyGeneral1, "resourcesUMGeneral"},
    Specialization{GeneralTypeId::RaidLocationAttack, "locationAttackGeneral"},
    Specialization{GeneralTypeId::RaidLocationDefence, "locationDefenseGeneral"},
    Specialization{GeneralTypeId::RobberyGeneral, "robberyGeneral"}};
/// Returns the position of the general's specialisation for sorting, or -1 if it is unknown.
static int32_t GetSortPosition(GeneralTypeId type) {
    const auto found = std::ranges::find(Specializations, type, &Specialization::Type);
    return found == Specializations.end() ? -1 : static_cast<int32_t>(found - Specializations.begin());
}

/// Returns the position of a state for sorting. Available generals come first, or second after dead generals if
/// `isDeadFirst` is true.
static int32_t GetPositionOfState(GeneralState state, bool isDeadFirst) {
    using enum GeneralState;
    static constexpr std::array Order{Available, MaxImprove, InTravelBack, InTravelForward, Dead, AtSector, AtGarrison};
    if (isDeadFirst && state == Dead) return -1;
    return static_cast<int32_t>(std::find(Order.begin(), Order.end(), state) - Order.begin());
}

/// Returns the number by which generals are sorted. Smaller numbers come first, so the number is negative if generals
/// with greater values must come first.
static int64_t GetChosenSortKey(const UserGeneralInfo& general, GeneralsSortOrder order) {
    switch (order) {
        using enum GeneralsSortOrder;
    case Rank: return -static_cast<int32_t>(general.Rank);
    case Rarity: return -static_cast<int32_t>(general.Rarity);
    case Level: return -general.Level;
    case Specialization: return GetSortPosition(general.TypeId);
    case Element: return static_cast<int32_t>(general.Element);
    case DeadFirst: return general.DeadUntil ? -general.DeadUntil->Ticks() : 0;  // the longest delay comes first
    }
    return 0;
}

/// Sorts generals for a list. Available generals come before generals that are away or dead. Then the order that the
/// player has selected decides. If two generals are still equal, the better one comes first.
GeneralsHelper::Generals GeneralsHelper::SortGenerals(const UserReadGuard& user, const Generals& generals,
                                                      GeneralsSortOrder order, Improving improving) {
    const bool isDeadFirst = order == GeneralsSortOrder::DeadFirst;
    return generals.OrderBy([&](const General& general) {
        return std::tuple(GetPositionOfState(GetState(user, *general, improving), isDeadFirst),
                          GetChosenSortKey(*general, order), -general->AwakeningLevel,
                          -static_cast<int32_t>(general->Rarity), -static_cast<int32_t>(general->Rank), -general->Level,
                          GetSortPosition(general->TypeId), static_cast<int32_t>(general->Element));
    });
}

const List<String>& GeneralsHelper::GetSortOrdersList() {
    static const List<String> keys{
        "forms-generalsCenter-sortOrder-rank",    "forms-generalsCenter-sortOrder-rarity",
        "forms-generalsCenter-sortOrder-level",   "forms-generalsCenter-sortOrder-specialization",
        "forms-generalsCenter-sortOrder-element", "forms-generalsCenter-sortOrder-deadFirst"};
    return keys;
}

static constexpr const char* StoredGeneralsSortOrderKey = "StoredGeneralsSortOrderKey";
GeneralsSortOrder GeneralsHelper::GetGeneralsSortOrder() {
    return GeneralsSortOrder{AppModel::Settings().Local.GetInt(StoredGeneralsSortOrderKey)};
}
void GeneralsHelper::SaveGeneralsSortOrder(GeneralsSortOrder order) {
    AppModel::Settings().Local.SetInt(StoredGeneralsSortOrderKey, static_cast<int32_t>(order));
    AppModel::Settings().Local.Save();
}

List<GeneralTypeId> GeneralsHelper::GetAllTypes() {
    return Data()
        .GeneralTypeInfos.Keys()
        .Select([](int32_t type) { return GeneralTypeId{type}; })
        .OrderBy([](GeneralTypeId type) { return GetSortPosition(type); });
}

String GeneralsHelper::GetGeneralName(GeneralTypeId type) {
    return LocalizedText::TextOf(Data().GetType(static_cast<int32_t>(type))->VisualData->Name);
}
String GeneralsHelper::GetGeneralSpecializationName(GeneralTypeId type) {
    return LocalizedText::TextOf(Data().GetType(static_cast<int32_t>(type))->VisualData->SpecializationName);
}
String GeneralsHelper::GetGeneralDescription(GeneralTypeId type) {
    const int32_t place = GetSortPosition(type);
    if (place < 0) return "";
    return Localized(String("popups-generalsCollectionInfo-") + Specializations[static_cast<size_t>(place)].Name +
                     "-description");
}
String GeneralsHelper::GetGeneralRarenessText(GeneralRarity rarity) {
    static constexpr const char* Keys[] = {"first", "second", "third", "fourth", "fifth"};
    return Localized(Format("forms-generalsCenter-rareness-{0}", Keys[static_cast<int32_t>(rarity) - 1]));
}
String GeneralsHelper::GetStars(GeneralRank rank) {
    String stars = "";
    for (int32_t i = 0; i < static_cast<int32_t>(rank); ++i) stars += "★";
    return stars;
}
String GeneralsHelper::GetRecoveryTime(GeneralRank rank) {
    const auto info = StaticData::Current()->GeneralsData->RankInfos.GetValueOrDefault(static_cast<int32_t>(rank));
    return FormatHelper::TimeLeft(info ? info->FreezingTime : TimeSpan(), DateFormatModes::Short);
}

BlackMarketItemId GeneralsHelper::GetSkillImprovementItem(GeneralRarity rarity) {
    static constexpr int32_t BeforeFirst = 17002;
    return BlackMarketItemId{BeforeFirst + static_cast<int32_t>(rarity)};
}

/// The price rises each time. Does nothing if the player has already bought all places.
void GeneralsHelper::ShowUnlockGeneralSlotsPopup() {
    const auto state = New<PurchaseOfferState>();
    const auto times = AppModel::ReadUser().Generals().CollectionExtendedTimes();
    if (times >= Data().GeneralCollectionSlotPrices.Count()) return;
    state->Title = Localized("controls-popup-extendGeneralSlots-header");
    state->Text = Localized("controls-popup-extendGeneralSlots-quantity", Data().SlotsOpeningCount);
    state->Price = Data().GeneralCollectionSlotPrices[times]->Clone();
    state->OnBuy = [] { New<BuyNextSlotsCmd>()->BlockUi()->Execute(); };
    AppViewModel::Popups()->Open(PopupType::SlotsUnlockPopup, state);
}

void GeneralsHelper::SendGeneralOnMonster(int64_t monsterId, bool fromGlobalMap) {
    const bool hasEnergy = AppModel::ReadUser().Generals().Monsters().EnergyPoints() >=
                           StaticData::Current()->MonsterData->MonsterHitPrice;
    if (hasEnergy) return SelectGeneral(monsterId, TroopsOrderId::GeneralMonsterAttack, fromGlobalMap);
    // When the general has left, the game returns to the map if `fromGlobalMap` is true. Otherwise it opens the list of
    // marches. If the player had to refill the energy first, it always opens the list.
    const auto selectGeneral = [monsterId] {
        SelectGeneral(monsterId, TroopsOrderId::GeneralMonsterAttack, /*fromGlobalMap=*/false);
    };
    AppViewModel::Popups()->Open(New<RefreshGeneralEnergyState>(selectGeneral, fromGlobalMap));
}

/// Opens the screen where the player selects a general for a fight against a monster. Does nothing if the monster is
/// gone. If the player has no generals, shows how to get one.
void GeneralsHelper::SelectGeneral(int64_t monsterId, TroopsOrderId order, bool fromGlobalMap) {
    const auto user = AppModel::ReadUser();
    if (!user.Generals().Monsters().Get(monsterId)) return;
    constexpr auto AnyTarget = static_cast<int32_t>(TargetObjectTypeId::Undefined);
    if (GetAvailableGenerals(user, AnyTarget, order, /*checkJointAttack=*/false).IsNullOrEmpty())
        return OpenGeneralsIsEmptyAlert(Localized("control-sendGeneralOnMonster-selectGeneral-alert-noGenerals"));
    AppViewModel::Forms()->Open(New<SendGeneralSelectState>(monsterId, fromGlobalMap));
}

GeneralsHelper::Generals GeneralsHelper::GetAvailableGenerals(const UserReadGuard& user, int32_t targetType,
                                                              TroopsOrderId order, bool checkJointAttack) {
    const auto all = user.Generals().GeneralsCollection();
    if (all.IsNullOrEmpty()) return nullptr;
    return all.Where(
        [&](const auto& general) { return IsGeneralAvailable(user, *general, targetType, order, checkJointAttack); });
}

static bool IsSuitableFor(const GeneralTypeInfo& type, int32_t targetType, TroopsOrderId order, bool checkJointAttack) {
    const auto& usage = type.UsageInfo->BattleUsage;
    if (!usage) return false;
    if (targetType == static_cast<int32_t>(TargetObjectTypeId::Undefined)) return true;
    return usage->ValidTargets.Contains(targetType) && usage->ValidOrders.Contains(static_cast<int32_t>(order)) &&
           (!checkJointAttack || usage->CanParticipateCooperativeAttack);
}

bool GeneralsHelper::IsGeneralAvailable(const UserReadGuard& user, const UserGeneralInfo& general, int32_t targetType,
                                        TroopsOrderId order, bool checkJointAttack) {
    if (order == TroopsOrderId::GeneralMonsterAttack) return true;
    const auto unit = GetUnit(user, general.Id);
    if (unit && unit->CooperativeAttackId) return false;
    return IsSuitableFor(*Data().GetType(static_cast<int32_t>(general.TypeId)), targetType, order, checkJointAttack);
}

bool GeneralsHelper::ExistsForTarget(const UserReadGuard& user, const TroopsFilterSettings& settings) {
    const auto target = static_cast<int32_t>(GetGeneralBattleType(user, settings));
    return Data().GeneralTypeInfos.Values().Any(
        [&](const auto& type) { return IsSuitableFor(*type, target, settings.OrderId, settings.IsCooperativeAttack); });
}

int32_t GeneralsHelper::GetMaxGeneralsOnTarget(const TroopsFilterSettings& settings) {
    return settings.CooperativeAttackId ? Data().MaxGeneralsPerCooperativeAttackSlot : Data().MaxGeneralsByUserOnTarget;
}

/// Generals who are still on the way to the target count too.
bool GeneralsHelper::IsMaxGeneralsOnTarget(const UserReadGuard& user, const TroopsFilterSettings& settings) {
    const auto isAtTarget = [&](const Unit& unit) {
        if (unit.TargetUserId != settings.TargetId || unit.CooperativeAttackId != settings.CooperativeAttackId)
            return false;
        // Monsters and raid locations can have the same ids, so compare the type of the target too. For a joint attack,
        // the comparison of `CooperativeAttackId` is sufficient.
        return settings.CooperativeAttackId || unit.TargetTypeId == settings.MapObjTypeId;
    };
    const auto unitsWithGenerals = user.Units().Get().Where([&](const Ref<Unit>& unit) {
        if (unit->OwnerUserId != user.Id() || !isAtTarget(*unit) || unit->StateMovingBack) return false;
        const auto& payload = unit->TroopsPayload;
        return payload && payload->HasNonSupportGenerals();  // generals of other players ("support") don't count
    });
    const int32_t count = unitsWithGenerals.Sum(
        [](const Ref<Unit>& unit) { return unit->TroopsPayload->GeneralsSquad->GeneralIds.Count(); });
    return count >= GetMaxGeneralsOnTarget(settings);
}

bool GeneralsHelper::IsRecall(const TroopsSendingState& sending) {
    using enum TroopsFilterCategories;
    // `Return` calls troops back. `Reinforcement` can mean two things: the player sends troops to an ally, or calls
    // back troops that have been sent with this order. All other orders send troops to a target.
    const auto order = sending.FilterSettings.OrderId;
    if (order != TroopsOrderId::Return && order != TroopsOrderId::Reinforcement) return false;
    // The filter selects the troops that the screen lists. With the following filters, it lists only troops that have
    // already arrived somewhere, so the player can only call them back.
    switch (sending.Filter.CategoryFilter) {
    case ThisUserInOtherSector:
    case AllyUnit:
    case AllyUnitInTower:
    case AllyUnitInAllianceCity: return true;
    default: return false;
    }
}

List<Ref<UserVantrelDataGeneral>> GeneralsHelper::GetGeneralsOf(const UserReadGuard& user,
                                                                const List<Ref<Unit>>& units) {
    auto result = List<Ref<UserVantrelDataGeneral>>::New();
    for (const auto& unit : units)
        if (const auto generals = user.Generals().GetUnitGenerals(*unit)) result.AddRange(generals);
    return result;
}

TargetObjectTypeId GeneralsHelper::GetGeneralBattleType(const UserReadGuard& user,
                                                        const TroopsFilterSettings& settings) {
    using enum TargetObjectTypeId;
    if (settings.MapObjTypeId == MapObjectTypeId::RaidLocation) return RaidLocation;
    auto target = settings.TargetId;
    // In a joint attack, `TargetId` is the player who has started the attack. Find the target of the attack itself.
    if (target && settings.CooperativeAttackId) {
        const auto attack =
            user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(*target, *settings.CooperativeAttackId);
        if (attack) target = attack->TargetSectorId;
    }
    if (!target) return Undefined;
    const bool isPlayer = *target >= 0;  // the ids of locations are negative
    if (isPlayer) return Sector;
    const auto location = AppModel::LocationNotes().GetByTargetId(*target);
    if (!location) return Undefined;
    if (location->IsDynamicMine()) return DynamicMine;
    if (location->IsTower()) return Tower;
    return location->IsCity() ? AllianceCity : Sector;  // the generals for bases also fight for ordinary mines
}

void GeneralsHelper::OpenNoFittingGeneralAlert(const UserReadGuard& user, const TroopsFilterSettings& settings) {
    const auto target = static_cast<int32_t>(GetGeneralBattleType(user, settings));
    const auto isSuitable = [&](GeneralTypeId type) {
        return IsSuitableFor(*Data().GetType(static_cast<int32_t>(type)), target, settings.OrderId,
                             settings.IsCooperativeAttack);
    };
    const auto ownGenerals = user.Generals().GeneralsCollection();
    // This function is only called if no suitable general is available. So if the player owns suitable generals, they
    // must be away.
    const bool areSuitableAway =
        ownGenerals && ownGenerals.Any([&](const auto& general) { return isSuitable(general->TypeId); });
    if (areSuitableAway)
        return OpenGeneralsIsEmptyAlert(Localized("forms-troopsSending-selectGeneral-alert-noGeneralsSuchType"));
    auto neededNames = List<String>::New();
    for (const auto type : GetAllTypes()) {
        const auto name = GetGeneralSpecializationName(type);
        if (isSuitable(type) && !neededNames.Contains(name)) neededNames.Add(name);
    }
    OpenGeneralsIsEmptyAlert(
        Localized("forms-troopsSending-selectGeneral-alert-neededSpecialisation", String::Join(", ", neededNames)));
}

void GeneralsHelper::OpenGeneralsIsEmptyAlert(const String& message) {
    OfferSolution(message, "popups-generalsCollectionInfo-toScrolls",
                  [] { AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Scrolls)); });
}

}
