/*
 * Shared steps for commands that change constructions and buildings. The functions keep no state
 * of their own and work directly on the user's data. A command calls KeepTrainingTimes() before it
 * touches a building and registers the returned step for undo. It can reverse ChangeType() by
 * calling it again with the old type.
 */
#include "model/economy/ConstructionSteps.h"

#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"

namespace vantrel {

void ConstructionSteps::UpdateBuying(UserEditGuard& user) {
    user.Workers().TryUpdate();
    user.Researchers().TryUpdate();
    user.Buying().Update(BuyingCheck::All);
}

UndoStep ConstructionSteps::KeepTrainingTimes(const UserEditGuard& user) {
    auto orders = List<UndoStep>::New();
    // Each order in progress gets its own undo step, taken now, while its times are still the old
    // ones.
    for (const auto& order : user.Troops().Factory().GetOrdersInProgress()) orders.Add(Keep(*order->ConstructionInfo));
    return [orders, oldAcceleration = user.ConstructionData()->TroopsAcceleration](UserEditGuard& user) {
        auto& acceleration = user.ConstructionData()->TroopsAcceleration;
        // UpdateAcceleration() always creates a new dictionary when it changes the training times. If the dictionary is
        // still the same, the times haven't changed.
        if (acceleration == oldAcceleration) return;
        // Restore the dictionary together with the order times, so that the training speed and the
        // times match again.
        acceleration = oldAcceleration;
        UndoAll(orders, user);
    };
}

void ConstructionSteps::ChangeType(UserEditGuard& user, const Ref<SceneObject>& building,
                                   const Ref<const SceneObjectType>& type) {
    // Remove the building before its type changes, because the scene also stores the buildings by type.
    auto& scene = *user.RawGameData()->Sector->SectorScene;
    // Read the index before the removal, because the list no longer contains the building
    // afterwards. A building at index 3 goes back to index 3, so the objects behind it keep their
    // places too.
    const int32_t index = scene.SceneObjects.IndexOf(building);
    scene.RemoveSceneObject(building);
    building->SetType(type);
    scene.SceneObjects.Insert(index, building);
}

void ConstructionSteps::AddConstructionBlocks(UserEditGuard& user, int32_t count) {
    // A negative count takes blocks away: with 5 blocks, a count of -2 leaves 3.
    if (count) user.Invitation().SetConstructionBlocks(user.Invitation().ConstructionBlocks() + count);
}

}
