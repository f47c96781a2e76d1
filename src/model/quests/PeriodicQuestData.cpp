#include "model/quests/PeriodicQuestData.h"

#include "base/Register.h"
#include "model/config/TroopsGroupId.h"
#include "model/heroes/GeneralIds.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/UserPrize.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/QuestState.h"

namespace vantrel {

VANTREL_TYPE(PeriodicQuestFilter, Object, "Assets.Core.Model.Gameplay.Quests.PeriodicQuestFilter",
    FIELD(PrototypeId, "p"),
    FIELD(TroopsGroupId, "t"),
    FIELD(TroopsTypeIds, "ti"),
    FIELD(QuestCategoryIds, "q"),
    FIELD(QuestCategoryIgnoredIds, "i"),
    FIELD(PeriodicQuestGroupIds, "z"),
    FIELD(MinItemTier, "k"),
    FIELD(MinItemLevel, "l"),
    FIELD(TargetObjectTypeIds, "n"),
    FIELD(ResourceTypeIds, "r"),
    FIELD(IgnoreTargetIds, "s"),
    FIELD(BuildingGroupIds, "b"),
    FIELD(AllianceHelpRespondTypeIds, "j"),
    FIELD(TechnologiesTypeIds, "tc"),
    FIELD(MinRatingPos, "rt"),
    FIELD(ExistTechTypeByLevel, "et"),
    FIELD(ApplicableItems, "bi"),
    FIELD(GeneralRarity, "gr"),
    FIELD(GeneralRank, "gs"))

VANTREL_TYPE(PeriodicQuestData, Object, "Assets.Core.Model.Gameplay.Quests.PeriodicQuestData",
    FIELD(PrototypeId, "p"),
    FIELD(NeedCollectPoints, "c"),
    FIELD(Filter, "f"),
    FIELD(Prize, "pz"),
    FIELD(IsDisposable, "d"))

VANTREL_TYPE(UserPeriodicQuestStateData, Object, "Assets.Core.Model.Gameplay.Quests.UserPeriodicQuestStateData",
    FIELD(GroupId, "g"),
    FIELD(QuestStateId, "s"),
    FIELD(QuestId, "q"),
    FIELD(DeadLine, "d"),
    FIELD(QuestState, "qs"),
    FIELD(QuestStaticData, "sd"))

VANTREL_TYPE(UserPeriodicQuestGroupData, Object, "Assets.Core.Model.Gameplay.Quests.UserPeriodicQuestGroupData",
    FIELD(GroupId, "g"),
    FIELD(QuestsPackId, "qp"),
    FIELD(LastQuestsPackId, "lp"),
    FIELD(CycleIndex, "ci"),
    FIELD(LastCycleIndex, "li"),
    FIELD(StartTime, "s"),
    FIELD(LifeTime, "l"),
    FIELD(DeadLine, "d"),
    FIELD(PeriodicQuestsData, "p"))

VANTREL_TYPE(UserPeriodicQuestData, Object, "Assets.Core.Model.Gameplay.Quests.UserPeriodicQuestData",
    FIELD(Groups, "g"))

}
