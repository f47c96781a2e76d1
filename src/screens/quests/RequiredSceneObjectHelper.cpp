#include "screens/quests/RequiredSceneObjectHelper.h"

#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

using Quests = QuestWrapper;

/// Returns the object that the shop offers for this type, or null if the shop doesn't sell it.
static Ref<SceneObject> FindForSale(const UserReadGuard& user, int32_t typeId) {
    return user.Buying().GetBuyingObject(StaticData::GetObjectType(typeId));
}

/// Returns the building, the technology or the troops that the quest requires, or null if it requires none of them. A
/// quest can also require a tier, which contains several types of troops. Then the first type stands for the whole
/// tier, in its regular form and not, for example, in its gold form.
Ref<SceneObject> RequiredSceneObjectHelper::GetRequiredSceneObject(const UserReadGuard& user, const QuestState& state) {
    if (Quests::GetCompletionByBuilding(state)) return GetConstructionQuestSceneObject(user, state);
    if (state.Find(&QuestCompletion::ByTechnology)) return GetTechnologyQuestSceneObject(user, state);
    if (const auto troops = state.Find(&QuestCompletion::ByTroops))
        return FindForSale(user, static_cast<int32_t>(troops->TroopsTypeId));
    if (const auto wanted = state.Find(&QuestCompletion::ByTroopsTier)) {
        const auto tier = StaticData::Current()->GetTroopsTier(static_cast<int32_t>(wanted->TroopsTierId));
        if (tier && !tier->AffectedTroopsTypeIds.IsNullOrEmpty())
            return FindForSale(user, TroopsTypeIdExtensions::ToRegular(tier->AffectedTroopsTypeIds[0]));
    }
    return nullptr;
}

/// Chooses the building with the highest level below the required level, because it needs the fewest upgrades. If there
/// is none, or if the quest isn't in progress, returns a new building that the player can construct.
Ref<SceneObject> RequiredSceneObjectHelper::GetConstructionQuestSceneObject(const UserReadGuard& user,
                                                                            const QuestState& state) {
    const auto wanted = Quests::GetCompletionByBuilding(state);
    if (!wanted) return nullptr;
    const auto newBuilding = FindForSale(user, wanted->SotId);
    if (state.StateId != QuestStateId::InProgress) return newBuilding;
    constexpr int32_t FirstLevel = 1;
    const auto toUpgrade = user.Sector().GetBuildingWithMaxLevel(wanted->SotId, FirstLevel, wanted->Level);
    if (toUpgrade) return toUpgrade;
    const auto all = user.Sector().GetBuildingsByType(wanted->SotId);
    if (all.Count() < wanted->CountRequired) return newBuilding;
    // The player doesn't need another building of this type. If one is still under construction, return it, because the
    // quest is waiting for it.
    const auto unfinished =
        all.FirstOrDefault([](const auto& building) { return building->Level() == 0 && building->InProgress(); });
    return unfinished ? unfinished : newBuilding;
}

Ref<SceneObject> RequiredSceneObjectHelper::GetTechnologyQuestSceneObject(const UserReadGuard& user,
                                                                          const QuestState& state) {
    const auto wanted = state.Find(&QuestCompletion::ByTechnology);
    if (!wanted) return nullptr;
    return user.Technologies().Get().FirstOrDefault(
        [&](const auto& technology) { return technology->TypeId == wanted->SotId; });
}

Ref<TroopsOrder> RequiredSceneObjectHelper::GetRequiredOrder(const UserReadGuard& user,
                                                             const QuestCompletionByTroops& troops) {
    if (troops.CountRequired == 1) return nullptr;
    return user.Troops().Factory().Orders().FirstOrDefault(
        [&](const auto& order) { return order->TypeId == static_cast<int32_t>(troops.TroopsTypeId); });
}
}
