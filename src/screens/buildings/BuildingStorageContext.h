#pragma once

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObject;

/// Shows the resources in the store of a mine. The player can collect them.
class BuildingStorageContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingStorageContext)
public:
    BoolProperty Visibility;
    StringProperty ProducedResources;
    /// The time until the store is full, or "" if it is already full.
    StringProperty LeftTimeToFillStorage;
    FloatProperty StoragePercent;  // from 0 to 1
    BoolProperty CanCollect;

    void Set(const UserRef<SceneObject>& building);
    void OnCollectResources();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }

private:
    UserRef<SceneObject> _building;
};

}
