#pragma once

#include "base/Ref.h"

namespace vantrel {

class QuestCompletionByTroops;
class QuestState;
class SceneObject;
class TroopsOrder;
class UserReadGuard;

/// What a quest is about. Where the player hasn't got it yet, it is what would be bought. Null for none.
class RequiredSceneObjectHelper {
public:
    static Ref<SceneObject> GetRequiredSceneObject(const UserReadGuard& user, const QuestState& state);
    /// The building to build, or the one to upgrade.
    static Ref<SceneObject> GetConstructionQuestSceneObject(const UserReadGuard& user, const QuestState& state);
    static Ref<SceneObject> GetTechnologyQuestSceneObject(const UserReadGuard& user, const QuestState& state);
    /// The training that the quest waits for.
    static Ref<TroopsOrder> GetRequiredOrder(const UserReadGuard& user, const QuestCompletionByTroops& troops);
};

}
