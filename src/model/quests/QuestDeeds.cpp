#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/UserTroopsData.h"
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
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

// The client counts the player's activities at once. When a quest seems to be complete, it asks the server to check it.

/// Some quests require a number of buildings of one type (`SotId`) with at least a certain level, sometimes in a
/// certain slot of the base. Call this after a building has reached a new level. Counts the building for these quests,
/// and asks the server to complete a quest that has enough buildings now.
void QuestCompletionByBuilding::TryComplete(UserEditGuard& user, int32_t typeId, int32_t slotId, int32_t level) {
    const auto countExistingBuildings = [&](const QuestCompletionByBuilding& condition) {
        return user.Sector().GetBuildings(typeId, condition.Level).Count([&](const auto& building) {
            return !condition.SlotId || (building->GraphicsInfo && building->GraphicsInfo->SlotId == *condition.SlotId);
        });
    };
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByBuilding;
        if (!condition || condition->SotId != typeId || condition->Level > level) return false;
        const bool isInRequiredSlot = !condition->SlotId || *condition->SlotId == slotId;
        if (!isInRequiredSlot) return false;
        // Usually, only buildings that were finished since the start of the quest count. If `CountBuilt` is negative,
        // all buildings of the player count.
        if (condition->CountBuilt < 0) return countExistingBuildings(*condition) >= condition->CountRequired;
        ++condition->CountBuilt;
        return condition->CountBuilt >= condition->CountRequired;
    });
}

/// Call this after the player has finished a level of an outpost (`ExternalBuilding`). Checks the quests that require
/// such outposts, and asks the server to complete one if the player has enough of them. Only outposts on the map are
/// counted, not those in storage.
void QuestCompletionByExternalBuilding::TryComplete(UserEditGuard& user, int32_t typeId, int32_t level) {
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByExternalBuilding;
        if (!condition || condition->TypeId != typeId || condition->Level > level) return false;
        const int32_t count = user.ExternalBuildings().GetAllBuildings().Count([&](const auto& building) {
            const bool isOnMap = building->SlotId.has_value();
            return isOnMap && static_cast<int32_t>(building->TypeId) == typeId && building->ConstructionInfo &&
                   building->ConstructionInfo->Level >= condition->Level;
        });
        return count > 0 && count >= condition->CountRequired;
    });
}

void QuestCompletionByTechnology::TryComplete(UserEditGuard& user, int32_t typeId, int32_t level) {
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& wanted = completion.ByTechnology;
        return wanted && wanted->SotId == typeId && wanted->Level == level &&
               user.Technologies().HasActiveTechnology(typeId, level);
    });
}

/// Returns true if the quest requires these troops. Many types of troops have a regular and a gold form. Normally, the
/// quest accepts both forms. With `StrictTypeMatch`, it accepts only the required form.
static bool IsRequiredType(const QuestCompletionByTroops& condition, int32_t typeId) {
    const auto requiredTypeId = static_cast<int32_t>(condition.TroopsTypeId);
    if (requiredTypeId == typeId) return true;
    if (condition.StrictTypeMatch) return false;
    const int32_t goldTypeId = TroopsTypeIdExtensions::ToGold(requiredTypeId);
    const bool hasGoldForm = goldTypeId != -1;
    return hasGoldForm && goldTypeId == TroopsTypeIdExtensions::ToGold(typeId);
}

/// Call this after the player has got `count` new troops. Asks the server to complete a quest if these troops alone are
/// enough for it. Otherwise only adds them to `CountBuilt`, which the screens show as progress. When all new troops
/// together are enough, the server completes the quest without being asked.
void QuestCompletionByTroops::TryComplete(UserEditGuard& user, int32_t typeId, int64_t count) {
    using Ids = TroopsTypeIdExtensions;
    user.Quests().TryCompleteQuestCompletions([&](QuestCompletion& completion) {
        const auto& condition = completion.ByTroops;
        if (!condition || !IsRequiredType(*condition, typeId)) return false;
        if (condition->CountBuilt >= 0) {
            condition->CountBuilt += count;
            return count >= condition->CountRequired;
        }
        // Usually, only new troops count. If `CountBuilt` is negative, all troops of the player count.
        const auto& troops = *user.RawGameData()->TroopsData->Troops;
        // `StrictTypeMatch` adds the regular and the gold form of the troops. The new value of `count` is also used for
        // all quests that are checked after this one.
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

/// Call this after the player has done something that daily, weekly or monthly quests can count. `id` is the kind of
/// activity, and `source` describes the activity. Adds points to these quests, and asks the server to complete a quest
/// that has enough points.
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

void QuestCompletionByClient::TryComplete(const UserReadGuard& user, QuestCompletionByClientCode code, int32_t param) {
    const auto requiresAction = [&](const Ref<QuestState>& state) {
        return state->StateId == QuestStateId::InProgress && state->Completions &&
               state->Completions.Any([&](const auto& completion) {
                   const auto& client = completion->ByClient;
                   return client && client->Code == code && client->Param == param;
               });
    };
    // The player hasn't asked for this request. So it runs without any sign on the screen, and shows no errors.
    if (user.Quests().OpenedStates().Any(requiresAction))
        New<TryCompleteQuestCmd>(code, param)->Hide()->NotCancel()->DisableErrorPopup()->Execute();
}

}
