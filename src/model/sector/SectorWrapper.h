#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Limit.h"
#include "base/List.h"
#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BuildingLevelInfo;
class ClickedBuildingInfo;
class LocationNote;
class Resources;
class SceneObject;
class SceneObjectType;
class SectorExtension;
class SectorSlotExtension;
class TemporarySectorSkinData;
class TemporarySkin;
class TemporarySkinBox;
class UserCitySkinData;
enum class DefensiveKind : int32_t;
enum class SceneLayer : int32_t;
enum class SlotKindId : int32_t;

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

    // What everybody sees of the player.
    const String& Name() const;
    const String& Avatar() const;
    const String& CountryCode() const;

    SectorState State() const noexcept { return _state; }
    int32_t TotalBoughtExtensionPacks() const;
    // May be absent.
    const List<int32_t>& GetSlots() const;
    const List<int64_t>& BuildingsDeletedByUserTypeIds() const;
    const List<int64_t>& BuildingsRepairedForUserIds() const;

    /// Everything in the scene, as it is now and in its order. Never absent.
    List<Ref<SceneObject>> Buildings() const;
    /// Those that were ever finished.
    List<Ref<SceneObject>> GetActiveBuildings() const;
    List<Ref<SceneObject>> GetBuildings(int32_t typeId, int32_t minLevel) const;
    List<Ref<SceneObject>> GetBuildings(int32_t typeId, int32_t slotId, int32_t minLevel) const;
    int32_t GetBuildingsCount(int32_t typeId, int32_t minLevel) const { return GetBuildings(typeId, minLevel).Count(); }
    List<Ref<SceneObject>> GetBuildingsByType(int32_t typeId) const;
    /// Absent when there are none.
    List<Ref<SceneObject>> GetBuildingsListByType(int32_t typeId) const;
    List<Ref<SceneObject>> GetTowers() const;
    List<Ref<SceneObject>> GetGates() const;
    // Null when there is none.
    Ref<SceneObject> GetBuilding(int64_t id) const;
    Ref<SceneObject> GetBuildingByType(int32_t typeId, int32_t minLevel) const;
    /// Of those that are finished, and below `maxLevel`.
    Ref<SceneObject> GetBuildingWithMaxLevel(int32_t typeId, int32_t minLevel, std::optional<int32_t> maxLevel) const;
    bool HasAnyBuilding(std::span<const int32_t> typeIds) const;
    bool HasActiveBuilding(int32_t typeId, int32_t level, int32_t count) const;
    bool HasDefensiveBuilding(DefensiveKind kind) const;
    int32_t GetRadarLevel() const;

    List<Ref<SceneObject>> GetBuildingInConstructionProgress(bool exceptReparing) const;
    /// Those of them that need a builder.
    List<Ref<SceneObject>> GetBuildingsInProgress(bool exceptReparing) const;
    /// What has to be finished before work on a building of the type can begin; null for nothing.
    Ref<SceneObject> GetBuildingOfSameGroupInProgress(const SceneObjectType& type) const;

    /// Null when nothing stands there.
    Ref<SceneObject> GetBuildingOnSlot(int32_t slotId) const;
    bool SlotIsEmpty(int32_t slotId) const { return !GetBuildingOnSlot(slotId); }
    bool SlotIsBought(int32_t slotId) const;
    List<int32_t> GetSlotIdsByKindId(SlotKindId kind) const;
    /// Bought or not.
    int32_t GetEmptySlotsCountByKindId(SlotKindId kind) const;
    /// An empty one that is bought; -1 for none.
    int32_t GetFreeSlotId(SlotKindId kind) const;
    /// The first empty one for such a building, bought or not.
    std::optional<int32_t> GetTargetSlot(int32_t typeId) const;

    /// Whether there is enough in a building's own storage, and it wasn't emptied just now.
    bool CanClickResourceBuilding(const SceneObject& building) const;

    // What the buildings add up to by their levels, in percent.
    double GetTroopsSpeedBonus(int32_t troopsTypeId) const;
    double GetTroopsAttackBonus(int32_t troopsTypeId) const;
    double GetTroopsDefenceBonus(int32_t troopsTypeId) const;
    int32_t GetTroopsAttackBonusGlobal() const;
    int32_t GetTroopsDefenceBonusGlobal() const;
    double GetPaidResurrectionBonusPercents() const;
    /// More dust of items.
    int32_t GetDustBonus() const;
    /// Of mining in a dynamic mine; 0 anywhere else.
    double GetBuildingsSpeedBonusPercents(const LocationNote& note) const;

    // Defence, in `SectorDefence.cpp`.

    /// Of the defensive troops that buildings stand for; of one kind of slot, or of all with the towers outside.
    int32_t GetSectorDefence(std::optional<SlotKindId> slotKind, SceneLayer layer) const;
    /// In percent.
    double GetTotalDefenceBonus(bool isExternalBuilding) const;
    /// What the buildings make all defenders stronger by, as a factor: 0.25 for 25 %.
    double GetTotalDefencePointBonus(std::optional<SlotKindId> slotKind, SceneLayer layer) const;
    double GetTotalTrapsDefence() const;
    /// Points of the skin that shows.
    int32_t GetCitySkinDefencePower() const;

    /// One in which troops can hide.
    bool HasActiveBunker() const { return BunkerLevel() != nullptr; }
    /// How much power of troops has room there.
    Limit GetBunkerMaxHidePower() const;
    /// Whether the bunker has a next level.
    bool ValidateBunkerUpgrade() const;
    /// From which level on troops can hide in such a building, counted from 0; absent for never.
    static std::optional<int32_t> GetRequiredBunkerLevel(const SceneObject& building);

    // Looks of the base, in `CitySkins.cpp`. Null for a player who has none.
    const Ref<UserCitySkinData>& SkinData() const;
    /// Bought for good.
    bool HasSkin(int32_t skinTypeId) const;
    /// That which shows, bought or temporary. `SectorSkinType::DefaultId` when the base looks as its level does.
    int32_t GetSkinTypeId() const;
    Ref<TemporarySectorSkinData> TempSkinData() const;
    /// Absent without any.
    List<Ref<TemporarySkinBox>> GetTemporarySkinBoxes() const;
    /// A temporary one: that type, or any.
    bool HasActiveSkin(std::optional<int32_t> skinTypeId = std::nullopt) const;
    std::optional<DateTime> GetActiveTempSkinExpirationDate() const;

protected:
    Dictionary<int64_t, DateTime> _lastClickedBuildingsTime = Dictionary<int64_t, DateTime>::New();  // by id
    SectorState _state = SectorState::Normal;

private:
    Ref<SceneObject> Bunker() const;
    Ref<const BuildingLevelInfo> BunkerLevel() const;
    template <class Value>
    auto SumOfLevels(Value value) const;
};

class SectorWrapper : public SectorWrapperReadOnly {
public:
    using SectorWrapperReadOnly::SectorWrapperReadOnly;

    // The player's own note shows it at once.
    void SetName(const String& name);
    void SetAvatar(const String& avatar);
    void SetCountryCode(const String& countryCode);

    void SetState(SectorState state);
    void SetTotalBoughtExtensionPacks(int32_t count);
    void AddSlots(const List<int32_t>& slotIds);
    void RemoveSlots(const List<int32_t>& slotIds);
    void AddUserIdWithRepairedBuilding(int64_t userId);

    // The player builds or removes something, which changes what he can buy.
    void PlaceObject(const Ref<SceneObject>& object);
    void RemoveSceneObject(const Ref<SceneObject>& object);
    void ReplaceSceneObject(const Ref<SceneObject>& object, int32_t toSlotId);

    /// The player takes what a building has produced, as far as he has room for it. Gives that; null for nothing.
    Ref<Resources> TryClickResourceBuilding(const Ref<SceneObject>& building);
    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that just came. Absent when that is nothing, or when it has to wait.
    List<Ref<ClickedBuildingInfo>> PurgeClickedBuildings();
    void UndoPurgeClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks);
    /// In place of that, when the state came anew since.
    void RepeatClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks);
    void ApplyClickedBuildings();

    void SetSkinData(const Ref<UserCitySkinData>& data);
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
    void OnInfoChanged();
    Ref<Resources> EmptyLocalStorage(const SceneObject& building);
    void NoteClick(const Ref<SceneObject>& building, int64_t clickId, const Resources& resources);
    void TakeBack(const ClickedBuildingInfo& click, const Ref<SceneObject>& building, const Ref<Resources>& collected);

    List<Ref<ClickedBuildingInfo>> _clickedBuildings = List<Ref<ClickedBuildingInfo>>::New();
    int64_t _lastClickId = 0;  // given in this session
};

}
