/*
 * Keeps the player's counters in the shared `UserStatsData` object and turns them into values for
 * achievements. Functions for game events raise a counter, and their counterparts for cancelled
 * actions take the same amount away again. GetValue() maps a statistic to its counter, and SetUp()
 * starts a report that converts these values to percentages of each achievement level. The
 * alliance bonuses take another path: they combine the player's active levels with the static
 * configuration. Apart from UpdateClanMembers(), the functions that change data here raise no
 * event.
 */
#include "model/player/StatsWrapper.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticQuestData.h"
#include "model/player/Deposit.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserClanData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserStatsData.h"
#include "model/quests/Achievement.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/quests/StatsTypeId.h"
#include "platform/achievements/IAchievementsPlugin.h"

namespace vantrel {

VANTREL_USER_PART(StatsWrapper, StatsData)

const Ref<UserStatsData>& StatsWrapper::StatsData() const { return GameData().StatsData; }

// This getter uses StatsData() without a null check, so the statistics must exist before it is
// called. The result refers to the member itself, not to a copy of the `Ref`.
const Ref<FreeGiftsInfo>& StatsWrapper::FreeGifts() const { return StatsData()->FreeGifts; }
int32_t StatsWrapper::DismantledInventoryItems() const { return StatsData()->DismantledInventoryItems; }

DateTime StatsWrapper::LastSignInTime() const { return GameData().CommonData->LastSignInTime; }
std::optional<DateTime> StatsWrapper::LastSignInTimePrev() const { return GameData().CommonData->LastSignInTimePrev; }
DateTime StatsWrapper::RegistrationTime() const { return GameData().CommonData->RegistrationTime; }
// Compares calendar dates, not elapsed time: sign-ins at 23:50 and at 00:10 on the next day give
// true. Without a previous sign-in the result is false, so a brand-new player is only recognized
// by IsFirstSignInEver().
bool StatsWrapper::IsFirstSignInToday() const {
    const auto previous = LastSignInTimePrev();
    return previous && previous->Date() != LastSignInTime().Date();
}
// The comparison includes the time of day, so it holds only while both members contain exactly the
// same moment.
bool StatsWrapper::IsFirstSignInEver() const { return LastSignInTime() == RegistrationTime(); }

const List<Ref<Deposit>>& StatsWrapper::Deposits() const { return StatsData()->Deposits; }
bool StatsWrapper::IsDepositor() const { return !Deposits().IsNullOrEmpty(); }
const List<Ref<Achievement>>& StatsWrapper::Achievements() const { return StatsData()->Achievements; }
List<Ref<AllianceAchievementUserInfo>> StatsWrapper::AllianceAchievements() const {
    // Both the statistics and the list in them can be null here. The fallback is a new list, so
    // SumBonuses() can iterate without a check, and items added to it don't reach the player's
    // data.
    const auto& data = StatsData();
    return data && data->AllianceAchievementsExtended ? data->AllianceAchievementsExtended
                                                      : List<Ref<AllianceAchievementUserInfo>>::New();
}

/// Achievements compare the value with their goals.
double StatsWrapper::GetValue(StatsTypeId typeId) const {
    const auto& data = *StatsData();
    // The totals can be null, for example until MinedResources() creates the first one. Empty()
    // then stands in, so that the cases below can read amounts without checks.
    const Resources& mined = data.MinedResources ? *data.MinedResources : *Resources::Empty();
    const Resources& treasures = data.TreasuresCollected ? *data.TreasuresCollected : *Resources::Empty();
    // Counters are whole numbers, while resources are already fractional. A double represents
    // whole numbers exactly up to 2^53.
    const auto count = [](int64_t value) { return static_cast<double>(value); };
    switch (typeId) {
    case StatsTypeId::RatingTop10: return count(data.ReachedTop10);
    case StatsTypeId::RatingWin: return count(data.WonRating);
    case StatsTypeId::SectorsLiberation: return count(data.LiberatedOtherSectors);
    case StatsTypeId::ReinforcementsSent: return count(data.ReinforcementTroopsSent);
    case StatsTypeId::FunctionalBuildings: return count(data.FunctionalBuildingsFinished);
    case StatsTypeId::FunctionalBuildingsUpgrade: return count(data.FunctionalBuildingsUpgraded);
    case StatsTypeId::DecorBuildings: return count(data.DecorBuildingsFinished);
    case StatsTypeId::DefensiveBuildings: return count(data.DefensiveBuildingsFinished);
    case StatsTypeId::ResourcesMining: return mined.Capacity();
    case StatsTypeId::MoneyMining: return mined.Money;
    case StatsTypeId::TitaniteMining: return mined.Titanite;
    case StatsTypeId::UraniumMining: return mined.Uranium;
    case StatsTypeId::TechnologiesLearning: return count(data.TechnologiesLearned);
    case StatsTypeId::TechnologiesUpgrading: return count(data.TechnologiesUpgraded);
    case StatsTypeId::InfantryTroopsTraining: return count(data.InfantryTroopsBuilt);
    case StatsTypeId::ArmouredTroopsTraining: return count(data.ArmouredTroopsBuilt);
    case StatsTypeId::ArtilleryTroopsTraining: return count(data.ArtilleryTroopsBuilt);
    case StatsTypeId::AerospaceTroopsTraining: return count(data.AerospaceTroopsBuilt);
    case StatsTypeId::AttackingTroopsTraining: return count(data.AttackingTroopsBuilt);
    case StatsTypeId::DefensiveTroopsTraining: return count(data.DefensiveTroopsBuilt);
    case StatsTypeId::SuccessfulIntelligence: return count(data.SuccessfulIntelligenceCount);
    case StatsTypeId::InvitedFriends: return count(data.FriendsInvitedCount);
    case StatsTypeId::ClanMembers: return count(data.ClanMembers);
    case StatsTypeId::OwnOffersAccepted: return count(data.OwnOffersAccepted);
    case StatsTypeId::TitaniteTreasureBoxes: return treasures.Titanite;
    case StatsTypeId::UraniumTreasureBoxes: return treasures.Uranium;
    case StatsTypeId::MoneyTreasureBoxes: return treasures.Money;
    case StatsTypeId::CyborgsCreated: return count(data.CyborgsCreated);
    case StatsTypeId::CaravansSent: return count(data.CaravansSent);
    case StatsTypeId::DailyQuestCompleted: return count(data.DailyQuestCompleted);
    case StatsTypeId::AllianceDailyQuestCompleted: return count(data.AllianceDailyQuestCompleted);
    case StatsTypeId::VipDailyQuestCompleted: return count(data.VipDailyQuestCompleted);
    case StatsTypeId::SuccessfulAttack: return count(data.SuccessfulAttackCount);
    }
    // The switch has no default, so an unlisted statistic ends up here.
    // ProcessSocialAchievements() doesn't catch this exception. A new statistic that is used in
    // `StatsQuestTypes` therefore needs its own case above.
    throw ArgumentOutOfRangeException("typeId");
}

/// Achievements for members of an alliance give the player bonuses. Returns the sum of one kind of bonus, for example
/// for attacks. `ActiveLevel` is the level of the achievement whose bonus the player receives. It is 0 or null if there
/// is none.
static double SumBonuses(const List<Ref<AllianceAchievementUserInfo>>& achievements,
                         double AllianceAchievementBonusInfo::* bonus) {
    const auto configuration = StaticData::Current();
    return achievements.Sum([&](const auto& achievement) {
        // Comparing an empty `ActiveLevel` with 0 gives false, so the level is dereferenced below
        // only if it has a value.
        const auto type =
            achievement->ActiveLevel > 0
                ? configuration->AllianceData->GetAchievementType(static_cast<int32_t>(achievement->TypeId))
                : nullptr;
        const auto levelInfo = type ? type->GetLevelInfo(*achievement->ActiveLevel) : nullptr;
        // An achievement without an active level, a known type, level data or bonus data adds 0
        // instead of failing. For example, bonuses of 5 and 3 and one inactive achievement give 8.
        return levelInfo && levelInfo->BonusInfo ? (*levelInfo->BonusInfo).*bonus : 0;
    });
}

double StatsWrapper::GetAllianceAchievementAntigenBonus() const {
    return SumBonuses(AllianceAchievements(), &AllianceAchievementBonusInfo::AntigenBonus);
}
double StatsWrapper::GetAllianceAchievementDefenceBonus() const {
    return SumBonuses(AllianceAchievements(), &AllianceAchievementBonusInfo::DefenceBonus);
}
double StatsWrapper::GetAllianceAchievementAttackBonus() const {
    return SumBonuses(AllianceAchievements(), &AllianceAchievementBonusInfo::AttackBonus);
}

int32_t StatsWrapper::GetAvailableGiftsQuantity() const {
    // Without waiting gifts the result is 0, even if the daily allowance isn't used up. Otherwise
    // it is the rest of the allowance, not the number of waiting gifts: after 3 accepted gifts it
    // is 7, even if only 2 are waiting.
    const auto& gifts = FreeGifts();
    return gifts && !gifts->Gifts.IsNullOrEmpty() ? MaxGiftsPerDayToAccept - gifts->AcceptedToday : 0;
}

bool StatsWrapper::IsBonusGiftRequest(const String& requestDate) const {
    DateTime time;
    // The order matters: `time` is meaningful only after TryParse() has succeeded. An empty or
    // unreadable date counts as expired. A gift that is exactly `BonusPeriod` old still counts as
    // fresh.
    return !String::IsNullOrEmpty(requestDate) && DateTime::TryParse(requestDate, time) &&
           GameData().NormalizationTime - time <= BonusPeriod;
}

Ref<Resources> StatsWrapper::RecalculateExpiredGift(const Resources& gift) {
    // Each amount is rounded on its own, and halves go to the even neighbour: 5 becomes 2 (from
    // 2.5), and 7 becomes 4 (from 3.5). The result is a new object, and `gift` keeps its amounts.
    return Resources::FromTUM(RoundHalfToEven(gift.Titanite / 2), RoundHalfToEven(gift.Uranium / 2),
                              RoundHalfToEven(gift.Money / 2));
}

/// Leaves out achievements that this service doesn't know, and those without progress.
void StatsWrapper::ProcessSocialAchievements() const {
    const auto configuration = StaticData::Current();
    // GetValue() dereferences the statistics, and the loop needs the quest types, so there is
    // nothing to report until all of them are loaded.
    if (!StatsData() || !configuration || !configuration->QuestData || !configuration->QuestData->StatsQuestTypes)
        return;
    auto reports = List<Ref<AchievementEventData>>::New();
    for (const auto& type : configuration->QuestData->StatsQuestTypes) {
        const double value = GetValue(type->StatsId);
        for (const auto& level : type->Levels) {
            // The cap keeps the progress at 100 once the goal is exceeded. With a goal of 250, a
            // value of 1 gives 0.4, which rounds to 0 and is left out below, while 2 gives 0.8 and
            // is reported as 1. Each level is compared with the same total, so one statistic can
            // produce several reports.
            const int32_t progress = ToInt32(std::min(RoundHalfToEven(value / level->RequiredValue * 100), 100.0));
            if (progress >= 1 && !String::IsNullOrEmpty(level->GooglePlayId))
                reports.Add(New<AchievementEventData>(level->GooglePlayId, progress));
        }
    }
    if (reports.Count() == 0) return;
    // The lambda holds its own reference to the list, because it may run after this function has
    // returned.
    MainThread::DispatchOrEnqueue("ProcessSocialAchievements",
                                  [reports] { Service<IAchievementsWrapper>()->Plugin()->ReportAchievement(reports); });
}

void StatsWrapper::SetUp() { ProcessSocialAchievements(); }

void StatsWrapper::SetFreeGifts(const Ref<FreeGiftsInfo>& freeGifts) { StatsData()->FreeGifts = freeGifts; }
void StatsWrapper::SetDismantledInventoryItems(int32_t count) { StatsData()->DismantledInventoryItems = count; }

void StatsWrapper::MinedResources(Resources& res) {
    // Clamping comes before adding, so a negative amount can't reduce the lifetime total. Amounts
    // above the maximum are cut as well, and the caller sees both changes in `res`.
    res.Threshold(*Resources::Empty(), *Resources::GetMaxValue());
    auto& mined = StatsData()->MinedResources;
    if (!mined) mined = New<Resources>();
    mined->Add(res);
}

// Both checks run before any counter changes, so a rejected object leaves the statistics as they
// were. Each accepted object raises exactly one counter.
void StatsWrapper::ObjectFinished(const SceneObject& sceneObject) {
    const int32_t level = sceneObject.Level();
    const auto type = sceneObject.Type();
    // An object that is still being built or upgraded must not be counted. Only walls, gates, towers and robots are
    // counted in any case.
    const bool isDefensiveDecor = type && type->IsBuilding() && type->BuildingInfo->IsDefensiveDecor();
    if (level == 0 || (sceneObject.InProgress() && !isDefensiveDecor))
        throw InvalidOperationException("Object has zero level or is constructing");
    if (!sceneObject.IsBuilding() && !sceneObject.IsTechnology())
        throw ArgumentException("Method could be called for buildings or technologies only");

    auto& data = *StatsData();
    if (sceneObject.IsTechnology()) {
        // Level 1 means that the technology was learned, and any higher level is an upgrade.
        ++(level > 1 ? data.TechnologiesUpgraded : data.TechnologiesLearned);
        return;
    }
    using Id = BuildingTypeId;
    const auto isOneOf = [&](const auto& ids) { return std::ranges::find(ids, sceneObject.TypeId) != ids.end(); };
    // The player gets the first level of these buildings for free. So the first level that the player constructs is the
    // second one.
    const bool isFirstLevelFree =
        isOneOf(std::array{Id::BuildingIdUraniumMine, Id::BuildingIdTitaniteShaft, Id::BuildingIdHousingEstate});
    // For a uranium mine, level 2 therefore counts as finished and level 3 as the first upgrade.
    // For other functional buildings, level 2 is already an upgrade.
    const int32_t constructionLevel = isFirstLevelFree ? 2 : 1;
    const auto& building = *type->BuildingInfo;
    // Functional buildings are tested first, so they never reach the defensive lists. Only they
    // have separate counters for construction and upgrades: for defensive and decorative
    // buildings, every finished level raises the same counter.
    if (building.IsFunctional())
        ++(level > constructionLevel ? data.FunctionalBuildingsUpgraded : data.FunctionalBuildingsFinished);
    else if (isDefensiveDecor || building.DefensiveKind == DefensiveKind::DefenceObjects ||
             isOneOf(Id::BuildingIdsTurrets) || isOneOf(Id::BuildingIdsMissileTurrets))
        ++data.DefensiveBuildingsFinished;
    else
        ++data.DecorBuildingsFinished;
}

// Unlike most functions here, this one and its counterpart ignore the call if there are no
// statistics yet.
void StatsWrapper::ReinforcementSent(const Troops& troops) {
    if (StatsData()) StatsData()->ReinforcementTroopsSent += troops.GetAllTroopsCount();
}
void StatsWrapper::ReinforcementCancelled(const Troops& troops) {
    if (StatsData()) StatsData()->ReinforcementTroopsSent -= troops.GetAllTroopsCount();
}

void StatsWrapper::TroopsBuilt(const Troops& troops) {
    for (const auto& each : troops.CountByType) TroopsBuilt(*StaticData::GetObjectType(each.Key), each.Value);
}
// Pass the same troops that were counted at the start. If 10 were counted and 3 of them are
// cancelled, the counters end up 7 higher.
void StatsWrapper::TroopsBuiltCancelled(const Troops& troops) {
    for (const auto& each : troops.CountByType) TroopsBuilt(*StaticData::GetObjectType(each.Key), -each.Value);
}

/// Counts trained troops for the player's achievements, by kind and by group. `count` is negative if the training was
/// cancelled. Missiles aren't counted.
void StatsWrapper::TroopsBuilt(const SceneObjectType& type, int64_t count) {
    auto& data = *StatsData();
    // `type` must be a type of troops, because its `TroopsInfo` is dereferenced without a check.
    const auto& troopsInfo = *type.TroopsInfo;
    if (troopsInfo.GroupId == TroopsGroupId::Missile) return;
    // The two switches are independent, so one unit normally counts twice: 5 attacking infantry
    // units add 5 to the attacking troops and 5 to the infantry. Kinds and groups without a
    // counter are skipped.
    switch (troopsInfo.KindId) {
    case TroopsKindId::Attacking: data.AttackingTroopsBuilt += count; break;
    case TroopsKindId::Defensive: data.DefensiveTroopsBuilt += count; break;
    case TroopsKindId::Recon: data.ReconTroopsBuilt += count; break;
    default: break;
    }
    // The variants of a group share one counter. A new variant must be added to its group here,
    // otherwise it falls into the default and isn't counted.
    switch (troopsInfo.GroupId) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2:
    case TroopsGroupId::FutureInfantry: data.InfantryTroopsBuilt += count; break;
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2:
    case TroopsGroupId::FutureArtillery: data.ArtilleryTroopsBuilt += count; break;
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2:
    case TroopsGroupId::FutureArmoured: data.ArmouredTroopsBuilt += count; break;
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2:
    case TroopsGroupId::FutureAerospace: data.AerospaceTroopsBuilt += count; break;
    case TroopsGroupId::Traps: data.TrapsTroopsBuilt += count; break;
    default: break;
    }
}

// These four functions change their counter by one, so each undo must match one earlier call.
void StatsWrapper::CaravanSent() { ++StatsData()->CaravansSent; }
void StatsWrapper::CaravanCancelled() { --StatsData()->CaravansSent; }
void StatsWrapper::CyborgCreated() { ++StatsData()->CyborgsCreated; }
void StatsWrapper::UndoCyborgCreated() { --StatsData()->CyborgsCreated; }

/// An achievement requires a certain number of allies.
void StatsWrapper::UpdateClanMembers() {
    // Without a clan or a member list the count is 0, so leaving a clan resets the statistic.
    // Members in any state other than `Normal` are left out.
    const auto& clan = GameData().ClanData;
    const int32_t allyCount =
        clan && clan->Members
            ? clan->Members.Count([](const auto& member) { return member->State == ClanMemberState::Normal; })
            : 0;
    // The early return avoids an event when nothing has changed. Otherwise the new number is
    // stored before the event is queued, so that handlers read the current value.
    if (StatsData()->ClanMembers == allyCount) return;
    StatsData()->ClanMembers = allyCount;
    OnAchievementsChanged.Enqueue();
}

}
