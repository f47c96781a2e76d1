/*
 * Registers the quest condition classes with a short key for each field, and defines the
 * completion check for periodic quests. The classes for single kinds of condition come first.
 * QuestCompletion comes last and refers to each of them, so the registered data forms a tree with
 * QuestCompletion at the top. The tournament branch of that tree is registered in
 * QuestCompletionTournament.cpp. IsCompleted is defined here and not in the header because it
 * reads through QuestData, and the header only forward-declares PeriodicQuestData.
 */
#include "model/quests/QuestCompletion.h"

#include "base/Register.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsTypeId.h"
#include "model/map/RaidLocationType.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/ItemActivationResult.h"
#include "model/player/Resources.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/StatsTypeId.h"

namespace vantrel {

// In all these registrations a key has to be unique only within its own type, so the same letter
// often means different things. For example, "b" is CountBuilt in QuestCompletionByTroops but
// BuyTime in QuestCompletionFeature. Don't derive a key from the field name either: Part has the
// key "l", and ByTroops has "p" because ByTechnology already uses "t". A new field needs a key
// that is still free in its type, and QuestCompletion has used up so many single letters that some
// of its keys have two, such as "eb" and "pq". Changing a key changes how the field is identified
// in the data, even if the C++ name stays the same.
VANTREL_TYPE(QuestCompletionByClient, Object,
    FIELD(Code, "c"),
    FIELD(Param, "p"))

VANTREL_TYPE(QuestCompletionByBuilding, Object,
    FIELD(SotId, "i"),
    FIELD(SlotId, "s"),
    FIELD(Level, "l"),
    FIELD(CountRequired, "r"),
    FIELD(CountBuilt, "b"))

VANTREL_TYPE(QuestCompletionByTechnology, Object,
    FIELD(SotId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(QuestCompletionByDrawingOrTechnology, Object,
    FIELD(DrawingId, "i"),
    FIELD(Part, "l"))

VANTREL_TYPE(QuestCompletionByTroops, Object,
    FIELD(TroopsTypeId, "i"),
    FIELD(CountRequired, "r"),
    FIELD(CountBuilt, "b"),
    FIELD(StrictTypeMatch, "s"),
    FIELD(Deadline, "d"))

VANTREL_TYPE(QuestCompletionByAbility, Object,
    FIELD(AbilityId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(QuestCompletionByExternalBuilding, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"),
    FIELD(CountRequired, "r"))

VANTREL_TYPE(QuestCompletionFeature, Object,
    FIELD(CountRequired, "r"),
    FIELD(CountBought, "c"),
    FIELD(BuyTime, "b"),
    FIELD(Deadline, "d"))

VANTREL_TYPE(QuestCompletionByServer, Object,
    FIELD(Code, "c"),
    FIELD(Parameter, "p"))

VANTREL_TYPE(QuestCompletionByBattle, Object,
    FIELD(Attack, "a"),
    FIELD(OrderId, "o"),
    FIELD(SuccessfulOnly, "s"),
    FIELD(MinDemandedUserLevel, "n"),
    FIELD(RobberyCount, "c"),
    FIELD(InitialRobberyCount, "i"),
    FIELD(GotResources, "p"),
    FIELD(TargetResources, "r"),
    FIELD(LeftPowerPoints, "l"),
    FIELD(TargetPowerPoints, "t"))

VANTREL_TYPE(QuestCompletionRaidLocation, Object,
    FIELD(StoryId, "y"),
    FIELD(StepId, "p"),
    FIELD(MaxDemandedWonLocationLevel, "l"),
    FIELD(FutureLocationLevel, "f"),
    FIELD(LocationLevel, "n"),
    FIELD(LocationKindId, "o"),
    FIELD(InitialLocationsCount, "c"),
    FIELD(LocationsLeft, "s"))

VANTREL_TYPE(QuestCompletionByStats, Object,
    FIELD(StatsTypeId, "t"),
    FIELD(GameCenterAchievementId, "g"),
    FIELD(ValueRequired, "v"),
    FIELD(Level, "l"),
    FIELD(MaxLevel, "m"))

VANTREL_TYPE(QuestCompletionDaily, Object,
    FIELD(DurationMinutes, "d"))

VANTREL_TYPE(QuestCompletionByBlackMarketItem, Object,
    FIELD(ItemsApproved, "i"),
    FIELD(Action, "a"))

VANTREL_TYPE(QuestCompletionByFirstDeposit, Object,
    FIELD(CurrentDepositCount, "c"),
    FIELD(ShowOnLogin, "s"),
    FIELD(Weight, "w"))

VANTREL_TYPE(QuestCompletionDynamicMine, Object,
    FIELD(ActionType, "a"),
    FIELD(ResourceTypeId, "r"),
    FIELD(Level, "l"),
    FIELD(MinutesToDefend, "m"),
    FIELD(DefendingStartTimeByLocationId, "s"),
    FIELD(ResourcesToCollect, "c"),
    FIELD(ResourcesCollected, "f"))

VANTREL_TYPE(QuestCompletionWizardProgress, Object,
    FIELD(WizardQuestsCompleted, "c"),
    FIELD(WizardQuestsTotal, "t"))

VANTREL_TYPE(QuestCompletionPeriodic, Object,
    FIELD(QuestData, "q"),
    FIELD(CurrentPoints, "b"))

VANTREL_TYPE(QuestCompletionByTroopsTier, Object,
    FIELD(TroopsTierId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(QuestCompletionGeneralsMonster, Object,
    FIELD(MaxDemandedWonMonsterLevel, "m"))

VANTREL_TYPE(QuestCompletionGenerals, Object,
    FIELD(Action, "a"),
    FIELD(Value, "v"))

VANTREL_TYPE(QuestCompletionGuaranteedReward, Object,
    FIELD(ItemToActivate, "i"),
    FIELD(ActivationsToGetGuaranteedDrop, "c"),
    FIELD(ActivationsInRow, "a"),
    FIELD(GuaranteedDropProbabilityByActivationInRow, "p"),
    FIELD(ForcedActivationResult, "r"))

VANTREL_TYPE(QuestCompletionVipOffer, Object,
    FIELD(PackTypeId, "p"),
    FIELD(IssueDate, "d"))

VANTREL_TYPE(QuestCompletion, Object,
    FIELD(StateId, "s"),
    FIELD(ByClient, "c"),
    FIELD(ByBuilding, "b"),
    FIELD(ByTechnology, "t"),
    FIELD(ByDrawingOrTechnology, "d"),
    FIELD(ByTroops, "p"),
    FIELD(ByAbility, "m"),
    FIELD(ByExternalBuilding, "eb"),
    FIELD(ByFeature, "j"),
    FIELD(ByServer, "e"),
    FIELD(ByBattle, "f"),
    FIELD(RaidLocation, "o"),
    FIELD(ByStats, "x"),
    FIELD(Tournament, "u"),
    FIELD(Daily, "l"),
    FIELD(ByBlackMarketItem, "h"),
    FIELD(ByFirstDeposit, "i"),
    FIELD(DynamicMine, "n"),
    FIELD(WizardProgress, "w"),
    FIELD(Periodic, "pq"),
    FIELD(ByTroopsTier, "tt"),
    FIELD(GeneralsMonster, "gm"),
    FIELD(Generals, "gr"),
    FIELD(GuaranteedReward, "gg"),
    FIELD(VipOffer, "vo"))

bool QuestCompletionPeriodic::IsCompleted() const { return CurrentPoints >= QuestData->NeedCollectPoints; }

}
