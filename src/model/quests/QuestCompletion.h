/*
 * Models what a player must do to complete a quest, together with the progress made so far. Each
 * kind of condition has its own small data class, and QuestCompletion joins them by holding one
 * Ref per kind next to a common state. Readers find the kind by checking which Ref is set, then
 * read the requirement and the progress from that object. Several classes also have a static
 * TryComplete, to be called after the matching player action. Most of these take a UserEditGuard,
 * but the one for client activities needs only a UserReadGuard, because it asks the server to
 * complete the quest.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Guid.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

// Declarations are enough for the Ref members and reference parameters below. Code that reads
// through such a Ref must include the full class, as QuestCompletion.cpp does for
// PeriodicQuestData.
class ComplexSource;
class ItemActivationResult;
class PeriodicQuestData;
class QuestCompletionTournament;
class UserEditGuard;
class UserReadGuard;
enum class BlackMarketItemId : int32_t;
enum class QuestCompletionByClientCode : int32_t;
enum class PeriodicQuestPrototypeId : int32_t;
enum class QuestCompletionByServerCode : int32_t;
enum class RaidLocationKindId : int32_t;
enum class ResourceTypeId : int32_t;
enum class StatsTypeId : int32_t;
enum class TroopsOrderId : int32_t;
enum class TroopsTierId : int32_t;
enum class TroopsTypeId : int32_t;

// InProgress is 0, so a new QuestCompletion, whose StateId is value-initialized, starts in
// progress.
VANTREL_ENUM(QuestCompletionStateId, int32_t, InProgress = 0, Completed = 9)

VANTREL_ENUM(BlackMarketItemAction, int32_t, Purchase = 0, Activation = 1)

VANTREL_ENUM(DynamicMineQuestActionType, int32_t, CaptureAndDefend = 1, CaptureAndCollect = 2, FightOff = 3)

VANTREL_ENUM(GeneralsAction, int32_t, LevelUp = 1, RiseInRank = 2, ImproveGeneralSkill = 3, Awaken = 4)

class QuestCompletionByClient : public Object {
    VANTREL_OBJECT(QuestCompletionByClient)
    QuestCompletionByClientCode Code{};
    int64_t Param = 0;

    // Call this after the player has done the activity `code`, for example opened the mail. If an open quest requires
    // this activity, asks the server to complete the quest.
    static void TryComplete(const UserReadGuard& user, QuestCompletionByClientCode code, int32_t param);
};

class QuestCompletionByBuilding : public Object {
    VANTREL_OBJECT(QuestCompletionByBuilding)
    int32_t SotId = 0;
    // Optional, so that slot 0 can be told apart from no slot being given.
    std::optional<int32_t> SlotId;
    int32_t Level = 0;
    int32_t CountRequired = 0;
    // QuestWrapper::GetCompletionByBuilding looks for exactly 0 here, so a negative count doesn't
    // qualify as untouched. With the counts 2, -1 and 0 it picks the third condition.
    int32_t CountBuilt = 0;  // if negative, the player's existing buildings are counted instead

    static void TryComplete(UserEditGuard& user, int32_t typeId, int32_t slotId, int32_t level);
};

class QuestCompletionByTechnology : public Object {
    VANTREL_OBJECT(QuestCompletionByTechnology)
    int32_t SotId = 0;
    int32_t Level = 0;

    static void TryComplete(UserEditGuard& user, int32_t typeId, int32_t level);
};

class QuestCompletionByDrawingOrTechnology : public Object {
    VANTREL_OBJECT(QuestCompletionByDrawingOrTechnology)
    int32_t DrawingId = 0;
    int32_t Part = 0;
};

class QuestCompletionByTroops : public Object {
    VANTREL_OBJECT(QuestCompletionByTroops)
    vantrel::TroopsTypeId TroopsTypeId{};
    int64_t CountRequired = 0;
    // Check the sign before calculating progress. With CountRequired 50 and CountBuilt -1, a plain
    // subtraction would give 51 troops left, whatever the player already owns.
    int64_t CountBuilt = 0;  // if negative, the player's existing troops are counted instead
    bool StrictTypeMatch = false;
    // No value means that there is no deadline, so test it before comparing it with the current
    // time.
    std::optional<DateTime> Deadline;

    static void TryComplete(UserEditGuard& user, int32_t typeId, int64_t count);
};

class QuestCompletionByAbility : public Object {
    VANTREL_OBJECT(QuestCompletionByAbility)
    int32_t AbilityId = 0;
    int32_t Level = 0;
};

class QuestCompletionByExternalBuilding : public Object {
    VANTREL_OBJECT(QuestCompletionByExternalBuilding)
    int32_t TypeId = 0;
    int32_t Level = 0;
    int32_t CountRequired = 0;

    static void TryComplete(UserEditGuard& user, int32_t typeId, int32_t level);
};

class QuestCompletionFeature : public Object {
    VANTREL_OBJECT(QuestCompletionFeature)
    int32_t CountRequired = 0;
    int32_t CountBought = 0;
    DateTime BuyTime;
    std::optional<DateTime> Deadline;

    static void TryComplete(UserEditGuard& user);
};

class QuestCompletionByServer : public Object {
    VANTREL_OBJECT(QuestCompletionByServer)
    QuestCompletionByServerCode Code{};
    double Parameter = 0;
};

class QuestCompletionByBattle : public Object {
    VANTREL_OBJECT(QuestCompletionByBattle)
    bool Attack = false;
    std::optional<TroopsOrderId> OrderId;
    bool SuccessfulOnly = false;
    std::optional<int32_t> MinDemandedUserLevel;
    int32_t RobberyCount = 0;
    std::optional<int32_t> InitialRobberyCount;
    double GotResources = 0;
    // GotResources starts at 0 and can't show whether resources are demanded at all. Only a value
    // here sets a target to compare it with.
    std::optional<double> TargetResources;
    int64_t LeftPowerPoints = 0;
    std::optional<int64_t> TargetPowerPoints;
};

class QuestCompletionRaidLocation : public Object {
    VANTREL_OBJECT(QuestCompletionRaidLocation)
    std::optional<int32_t> StoryId;
    std::optional<int32_t> StepId;
    int32_t MaxDemandedWonLocationLevel = 0;
    std::optional<int32_t> FutureLocationLevel;
    std::optional<int32_t> LocationLevel;
    std::optional<RaidLocationKindId> LocationKindId;
    // Needed to turn LocationsLeft into progress: with 5 locations at first and 2 left, 3 are
    // done. Without a value, only the remaining number is known.
    std::optional<int32_t> InitialLocationsCount;
    int32_t LocationsLeft = 0;

    // Compare with this constant and not with 0. MaxDemandedWonLocationLevel is 0 in a new object,
    // and that isn't the same as AnyLevel.
    static constexpr int32_t AnyLevel = -1;
};

// QuestWrapper::GetAchievementType identifies an achievement by the StatsTypeId stored here, so a
// quest state without this condition has no achievement type.
class QuestCompletionByStats : public Object {
    VANTREL_OBJECT(QuestCompletionByStats)
    vantrel::StatsTypeId StatsTypeId{};
    int32_t GameCenterAchievementId = 0;
    double ValueRequired = 0;
    int32_t Level = 0;
    int32_t MaxLevel = 0;
};

// The duration is in minutes and can have a fraction: 1.5 means 90 seconds.
class QuestCompletionDaily : public Object {
    VANTREL_OBJECT(QuestCompletionDaily)
    double DurationMinutes = 0;
};

class QuestCompletionByBlackMarketItem : public Object {
    VANTREL_OBJECT(QuestCompletionByBlackMarketItem)
    List<int32_t> ItemsApproved;
    BlackMarketItemAction Action{};
};

class QuestCompletionByFirstDeposit : public Object {
    VANTREL_OBJECT(QuestCompletionByFirstDeposit)
    int32_t CurrentDepositCount = 0;
    bool ShowOnLogin = false;
    int32_t Weight = 0;
};

// ActionType is 0 in a new object, which matches none of the named actions, as they start at 1. It
// must be set before code chooses a case by it.
class QuestCompletionDynamicMine : public Object {
    VANTREL_OBJECT(QuestCompletionDynamicMine)
    DynamicMineQuestActionType ActionType{};
    // The type needs its namespace because the member has the same name, and inside the class the
    // plain name means the member.
    std::optional<vantrel::ResourceTypeId> ResourceTypeId;
    int32_t Level = 0;
    std::optional<double> MinutesToDefend;
    // The key is the location id, so mines captured at 10:00 and at 10:20 keep separate start
    // times.
    Dictionary<int64_t, DateTime> DefendingStartTimeByLocationId;
    std::optional<double> ResourcesToCollect;
    std::optional<double> ResourcesCollected;
};

class QuestCompletionWizardProgress : public Object {
    VANTREL_OBJECT(QuestCompletionWizardProgress)
    int32_t WizardQuestsCompleted = 0;
    // Is 0 in a new object, so check it before dividing to get a percentage.
    int32_t WizardQuestsTotal = 0;
};

class QuestCompletionPeriodic : public Object {
    VANTREL_OBJECT(QuestCompletionPeriodic)
    Ref<PeriodicQuestData> QuestData;
    int64_t CurrentPoints = 0;

    // Has to be declared, because the constructor below suppresses the implicit default
    // constructor. It leaves QuestData empty.
    QuestCompletionPeriodic() = default;
    explicit QuestCompletionPeriodic(Ref<PeriodicQuestData> questData) : QuestData(std::move(questData)) {}
    // QuestData must be set before this call, since it is read without a null check. Reaching the
    // goal exactly is enough: if 100 points are needed, 99 isn't complete, but 100 and 130 are.
    virtual bool IsCompleted() const;
    // There is no upper limit, so points can exceed the goal, and IsCompleted still returns true
    // then. Only the points change here; the StateId of the QuestCompletion that holds this object
    // stays as it was.
    virtual void IncrementPoints(int64_t points) { CurrentPoints += points; }

    static void TryComplete(UserEditGuard& user, PeriodicQuestPrototypeId id, const Ref<ComplexSource>& source);
};

class QuestCompletionByTroopsTier : public Object {
    VANTREL_OBJECT(QuestCompletionByTroopsTier)
    vantrel::TroopsTierId TroopsTierId{};
    int32_t Level = 0;
};

class QuestCompletionGeneralsMonster : public Object {
    VANTREL_OBJECT(QuestCompletionGeneralsMonster)
    int32_t MaxDemandedWonMonsterLevel = 0;
};

// Action starts at 0, which is none of the named GeneralsAction values, so Value has no meaning
// until Action is set.
class QuestCompletionGenerals : public Object {
    VANTREL_OBJECT(QuestCompletionGenerals)
    GeneralsAction Action{};
    int32_t Value = 0;
};

/// The player can get a special reward by activating the item `ItemToActivate`. Each activation gives this reward with
/// some probability. After `ActivationsToGetGuaranteedDrop` activations in a row, the player gets it for certain.
class QuestCompletionGuaranteedReward : public Object {
    VANTREL_OBJECT(QuestCompletionGuaranteedReward)
    BlackMarketItemId ItemToActivate{};
    int32_t ActivationsToGetGuaranteedDrop = 0;
    // Compare with ActivationsToGetGuaranteedDrop: if that is 10 and this is 7, three more
    // activations in a row reach the guarantee.
    int32_t ActivationsInRow = 0;
    // Keyed by the number of activations in a row, so the chance can change from one activation to
    // the next.
    Dictionary<int32_t, double> GuaranteedDropProbabilityByActivationInRow;
    Ref<ItemActivationResult> ForcedActivationResult;
};

class QuestCompletionVipOffer : public Object {
    VANTREL_OBJECT(QuestCompletionVipOffer)
    Guid PackTypeId;
    DateTime IssueDate;
};

/// A condition of a quest. Only one member besides `StateId` is set. This member says what the player must do.
class QuestCompletion : public Object {
    VANTREL_OBJECT(QuestCompletion)
    QuestCompletionStateId StateId{};
    // Lookups pass a pointer to one of these members, as in
    // `state.Find(&QuestCompletion::ByStats)`. A new kind of condition therefore needs its own Ref
    // here, and also a free key in the registration in QuestCompletion.cpp.
    Ref<QuestCompletionByClient> ByClient;
    Ref<QuestCompletionByBuilding> ByBuilding;
    Ref<QuestCompletionByTechnology> ByTechnology;
    Ref<QuestCompletionByDrawingOrTechnology> ByDrawingOrTechnology;
    Ref<QuestCompletionByTroops> ByTroops;
    Ref<QuestCompletionByAbility> ByAbility;
    Ref<QuestCompletionByExternalBuilding> ByExternalBuilding;
    Ref<QuestCompletionFeature> ByFeature;
    Ref<QuestCompletionByServer> ByServer;
    Ref<QuestCompletionByBattle> ByBattle;
    Ref<QuestCompletionRaidLocation> RaidLocation;
    Ref<QuestCompletionByStats> ByStats;
    Ref<QuestCompletionTournament> Tournament;
    Ref<QuestCompletionDaily> Daily;
    Ref<QuestCompletionByBlackMarketItem> ByBlackMarketItem;
    Ref<QuestCompletionByFirstDeposit> ByFirstDeposit;
    Ref<QuestCompletionDynamicMine> DynamicMine;
    Ref<QuestCompletionWizardProgress> WizardProgress;
    // Its IsCompleted looks only at points. It can already return true while StateId is still
    // InProgress, so the two answers aren't interchangeable.
    Ref<QuestCompletionPeriodic> Periodic;
    Ref<QuestCompletionByTroopsTier> ByTroopsTier;
    Ref<QuestCompletionGeneralsMonster> GeneralsMonster;
    Ref<QuestCompletionGenerals> Generals;
    Ref<QuestCompletionGuaranteedReward> GuaranteedReward;
    Ref<QuestCompletionVipOffer> VipOffer;
};

}
