#include "base/text/Format.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestFilters.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "model/sector/UserTroopsData.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

// The client counts the player's activities at once. When a quest seems to be complete, it asks the server to check it.

/// Checks the quests that require a building, after the player has finished a level of one.
void QuestCompletionByBuilding::TryComplete(UserEditGuard& user, int32_t typeId, int32_t slotId, int32_t level) {
    const auto countBuildings = [&](const QuestCompletionByBuilding& condition) {
        return user.Sector().GetBuildings(typeId, condition.Level).Count([&](const auto& building) {
            return !condition.SlotId || (building->GraphicsInfo && building->GraphicsInfo->SlotId == *condition.SlotId);
        });
    };
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByBuilding;
        if (!condition || condition->SotId != typeId || condition->Level > level ||
            condition->SlotId.value_or(slotId) != slotId)
            return false;
        // If `CountBuilt` is negative, the player's existing buildings are counted instead of new ones.
        return (condition->CountBuilt < 0 ? countBuildings(*condition) : ++condition->CountBuilt) >=
               condition->CountRequired;
    });
}

/// Checks the quests that require an outpost, after the player has finished a level of one.
void QuestCompletionByExternalBuilding::TryComplete(UserEditGuard& user, int32_t typeId, int32_t level) {
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByExternalBuilding;
        if (!condition || condition->TypeId != typeId || condition->Level > level) return false;
        const int32_t count = user.ExternalBuildings().GetAllBuildings().Count([&](const auto& building) {
            return building->SlotId && static_cast<int32_t>(building->TypeId) == typeId && building->ConstructionInfo &&
                   building->ConstructionInfo->Level >= condition->Level;
        });
        return count && count >= condition->CountRequired;
    });
}

void QuestCompletionByTechnology::TryComplete(UserEditGuard& user, int32_t typeId, int32_t level) {
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& wanted = completion.ByTechnology;
        return wanted && wanted->SotId == typeId && wanted->Level == level &&
               user.Technologies().HasActiveTechnology(typeId, level);
    });
}

/// Checks the quests that require troops, after the player has trained some. Unless the quest says otherwise, the
/// normal and the gold form of a type both count.
void QuestCompletionByTroops::TryComplete(UserEditGuard& user, int32_t typeId, int64_t count) {
    using Ids = TroopsTypeIdExtensions;
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByTroops;
        if (!condition) return false;
        const auto wantedId = static_cast<int32_t>(condition->TroopsTypeId);
        const int32_t goldTypeId = Ids::ToGold(wantedId);
        if (wantedId != typeId && (condition->StrictTypeMatch || goldTypeId == -1 || goldTypeId != Ids::ToGold(typeId)))
            return false;
        if (condition->CountBuilt >= 0) {
            condition->CountBuilt += count;
            return count >= condition->CountRequired;
        }
        const auto& troops = *user.RawGameData()->TroopsData->Troops;
        // `count` keeps the new value for the following conditions. The server does this too.
        count = condition->StrictTypeMatch ? troops.Get(Ids::ToRegular(typeId)) + troops.Get(Ids::ToGold(typeId))
                                           : troops.Get(typeId);
        return count >= condition->CountRequired;
    });
}

void QuestCompletionFeature::TryComplete(UserEditGuard& user) {
    user.Quests().TryCompleteQuestCompletions([](QuestCompletion& completion) {
        const auto& wanted = completion.ByFeature;
        if (!wanted || (wanted->Deadline && *wanted->Deadline < System::Clock().UtcNow())) return false;
        return ++wanted->CountBought >= wanted->CountRequired;
    });
}

/// Adds points to the daily, weekly and monthly quests that count this activity.
void QuestCompletionPeriodic::TryComplete(UserEditGuard& user, PeriodicQuestPrototypeId id,
                                          const Ref<ComplexSource>& source) {
    if (!Features()->PeriodicQuests->Enabled) return;
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& periodic = completion.Periodic;
        if (!periodic || !periodic->QuestData || periodic->QuestData->PrototypeId != id) return false;
        const auto points = PeriodicQuestFilters::GetPoints(id, *source, periodic->QuestData->Filter);
        if (!points) return false;
        periodic->IncrementPoints(*points);
        return periodic->IsCompleted();
    });
}

/// Asks the server to complete quests after an action that only the client knows, for example opening a screen.
void QuestCompletionByClient::TryComplete(const UserReadGuard& user, QuestCompletionByClientCode code, int32_t param) {
    const auto requiresAction = [&](const Ref<QuestState>& state) {
        return state->StateId == QuestStateId::InProgress && state->Completions &&
               state->Completions.Any([&](const auto& completion) {
                   const auto& client = completion->ByClient;
                   return client && client->Code == code && client->Param == param;
               });
    };
    if (user.Quests().OpenedStates().Any(requiresAction))
        New<TryCompleteQuestCmd>(code, param)->Hide()->NotCancel()->DisableErrorPopup()->Execute();
}

}
