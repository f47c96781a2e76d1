#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BuildingLevelInfo;
class ClickedBuildingInfo;
class Resources;
class SceneObject;
class SectorExtension;
class SectorSlotExtension;
class TemporarySkin;

/// What the player does with the sector that is shown.
VANTREL_ENUM(SectorState, int32_t, Normal = 0, Edit = 1, Buy = 2, Guest = 3)

class SectorWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnBuildingFinished{"Sector.OnBuildingFinished"};
    const UserEvent<> OnUserInfoChanged{"Sector.OnUserInfoChanged"};
    const UserEvent<> OnSkinChanged{"Sector.SkinChanged"};
    const UserEvent<> OnBuildingUpgradeFinished{"Sector.OnBuildingUpgradeFinished"};
    const UserEvent<Ref<SceneObject>> OnBuildingsAdded{"Sector.OnBuildingsAdded"};
    const UserEvent<Ref<SceneObject>> OnBuildingsRemoved{"Sector.OnBuildingsRemoved"};
    const UserEvent<Ref<SceneObject>> OnBuildingUpgradeStarted{"Sector.OnBuildingUpgradeStarted"};
    const UserEvent<SectorState> OnSectorStateChanged{"Sector.OnSectorStateChanged"};
    const UserEvent<Ref<const SectorSlotExtension>> OnSectorSlotsAdded{"Sector.OnSectorSlotsAdded"};
    const UserEvent<Ref<const SectorExtension>> OnSectorSizeChanged{"Sector.OnSectorSizeChanged"};

    /// Everything in the scene, as it is now and in its order. Never absent.
    List<Ref<SceneObject>> Buildings() const;
    /// Those that were ever finished.
    List<Ref<SceneObject>> GetActiveBuildings() const;
    /// Null when there is none.
    Ref<SceneObject> GetBuilding(int64_t id) const;
    Ref<SceneObject> GetBuildingByType(int32_t typeId, int32_t minLevel) const;
    List<Ref<SceneObject>> GetBuildings(int32_t typeId, int32_t minLevel) const;
    int32_t GetBuildingsCount(int32_t typeId, int32_t minLevel) const { return GetBuildings(typeId, minLevel).Count(); }
    /// Absent when there are none.
    List<Ref<SceneObject>> GetBuildingsListByType(int32_t typeId) const;
    bool HasActiveBuilding(int32_t typeId, int32_t level, int32_t count) const;
    List<Ref<SceneObject>> GetBuildingInConstructionProgress(bool exceptReparing) const;
    /// Those of them that need a builder.
    List<Ref<SceneObject>> GetBuildingsInProgress(bool exceptReparing) const;

    /// Whether there is enough in a building's own storage, and it wasn't emptied just now.
    bool CanClickResourceBuilding(const SceneObject& building) const;

    /// More dust of items, in percent.
    int32_t GetDustBonus() const;

    /// One in which troops can hide.
    bool HasActiveBunker() const { return BunkerLevel() != nullptr; }
    /// How much power of troops has room there; absent for any.
    std::optional<int64_t> GetBunkerMaxHidePower() const;

protected:
    Dictionary<int64_t, DateTime> _lastClickedBuildingsTime = Dictionary<int64_t, DateTime>::New();  // by id

private:
    Ref<const BuildingLevelInfo> BunkerLevel() const;
};

class SectorWrapper : public SectorWrapperReadOnly {
public:
    using SectorWrapperReadOnly::SectorWrapperReadOnly;

    /// The player takes what a building has produced, as far as he has room for it. Gives that; null for nothing.
    Ref<Resources> TryClickResourceBuilding(const Ref<SceneObject>& building);
    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that just came. Absent when that is nothing, or when it has to wait.
    List<Ref<ClickedBuildingInfo>> PurgeClickedBuildings();
    void UndoPurgeClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks);
    void ApplyClickedBuildings();

    void AddTemporarySkin(const Ref<const TemporarySkin>& skin, int32_t count);
    void RemoveTemporarySkin(int32_t skinTemplateId, int32_t count);
    /// The ordinary skin comes back when the time of a temporary one is over.
    void TryDeactivateTempSkin(DateTime time);
    /// Sends those home who have no room in the bunker any more.
    void TryEvictTroopsFromBunker();

    // For whatever puts an object into the scene or takes it out.
    void OnObjectAdded(const Ref<SceneObject>& object) { OnBuildingsAdded.Enqueue(object); }
    void OnObjectRemoved(const Ref<SceneObject>& object) { OnBuildingsRemoved.Enqueue(object); }

private:
    Ref<Resources> EmptyLocalStorage(const SceneObject& building);
    void NoteClick(const Ref<SceneObject>& building, int64_t clickId, const Resources& resources);

    List<Ref<ClickedBuildingInfo>> _clickedBuildings = List<Ref<ClickedBuildingInfo>>::New();
};

}
