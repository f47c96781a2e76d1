/*
 * Fills the parameters for the building and technology screens when the caller has only a type or
 * a type id, not an object of the player. Each constructor first gets read access to the player's
 * data, then finds or creates an object and stores it through that same access.
 */
#include "screens/forms/BuildingStates.h"

#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

BuildingInfoState::BuildingInfoState(const Ref<const SceneObjectType>& type, BuildingInfoMode mode,
                                     int32_t requiredLevel)
    : Mode(mode) {
    const auto user = AppModel::ReadUser();
    const auto building = SceneObjectFactory::MakeBuyingBuilding(type);
    // Replaces the level that the factory has set, so a requirement of level 10 is shown as level
    // 10.
    building->ConstructionInfo->Level = requiredLevel;
    ObjectRef.Set(user, building);
}

// Uses the mode `Full`, so that the price and the construction time are visible.
BuildingInfoState::BuildingInfoState(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId,
                                     UserRef<SceneObject> currentSotRef)
    : SlotId(slotId), CurrentSotRef(std::move(currentSotRef)), Mode(BuildingInfoMode::Full) {
    const auto user = AppModel::ReadUser();
    ObjectRef.Set(user, user.Buying().GetBuyingObject(type));
}

/// Shows the player's technology of type `typeId`. If the player hasn't researched this technology yet, shows it at
/// level 0.
TechInfoState::TechInfoState(int32_t typeId, bool openPreviousAfterResearch)
    : OpenPreviousAfterResearch(openPreviousAfterResearch) {
    const auto user = AppModel::ReadUser();
    SceneObjectRef.Set(user, user.Technologies().Get().FirstOrDefault([&](const auto& technology) {
        return technology->TypeId == typeId;
    }));
    // Without a match, `FirstOrDefault` has left the reference null.
    if (!SceneObjectRef.IsNull()) return;
    const auto type = StaticData::GetObjectType(typeId);
    // If `typeId` is unknown, `SceneObjectRef` stays null, so readers must check it.
    if (type) SceneObjectRef.Set(user, user.Buying().GetBuyingObject(type));
}

}
