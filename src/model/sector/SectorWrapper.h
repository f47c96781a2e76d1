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

/// The mode in which the base is shown.
VANTREL_ENUM(SectorState, int32_t, Normal = 0, Edit = 1, Buy = 2, Guest = 3)

class SectorWrapper : public FeatureWrapper {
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

    // The player's public profile.
    const String& Name() const;
    const String& Avatar() const;
    const String& CountryCode() const;

    SectorState State() const noexcept { return _state; }
    int32_t TotalBoughtExtensionPacks() const;
    // Lists of ids, which can be null: the player's slots, the types of buildings that the player has deleted, and the
    // players whose buildings the player has repaired.
    const List<int32_t>& GetSlots() const;
    const List<int64_t>& BuildingsDeletedByUserTypeIds() const;
    const List<int64_t>& BuildingsRepairedForUserIds() const;

    /// Returns all buildings of the base. Never null.
    List<Ref<SceneObject>> Buildings() const;
    /// Returns all buildings except for those that are being built for the first time. Includes buildings that are
    /// being upgraded.
    List<Ref<SceneObject>> GetActiveBuildings() const;
    List<Ref<SceneObject>> GetBuildings(int32_t typeId, int32_t minLevel) const;
    List<Ref<SceneObject>> GetBuildings(int32_t typeId, int32_t slotId, int32_t minLevel) const;
    int32_t GetBuildingsCount(int32_t typeId, int32_t minLevel) const { return GetBuildings(typeId, minLevel).Count(); }
    List<Ref<SceneObject>> GetBuildingsByType(int32_t typeId) const;
    /// Returns the buildings of this type, or null if there are none.
    List<Ref<SceneObject>> GetBuildingsListByType(int32_t typeId) const;
    List<Ref<SceneObject>> GetTowers() const;
    List<Ref<SceneObject>> GetGates() const;
    // GetBuilding() and GetBuildingByType() return null if the base has no such building.
    Ref<SceneObject> GetBuilding(int64_t id) const;
    Ref<SceneObject> GetBuildingByType(int32_t typeId, int32_t minLevel = 0) const;
    /// Returns the building of this type with the highest level that is at least `minLevel` and below `maxLevel`.
    /// Returns null if there is none. Ignores buildings that are being built for the first time.
    Ref<SceneObject> GetBuildingWithMaxLevel(int32_t typeId, int32_t minLevel, std::optional<int32_t> maxLevel) const;
    bool HasAnyBuilding(std::span<const int32_t> typeIds) const;
    bool HasActiveBuilding(int32_t typeId, int32_t level = 1, int32_t count = 1) const;
    bool HasDefensiveBuilding(DefensiveKind kind) const;
    int32_t GetRadarLevel() const;

    List<Ref<SceneObject>> GetBuildingInConstructionProgress(bool exceptRepairs) const;
    /// Returns the buildings on which a builder is working. Decorations and repairs need no builder, so they aren't
    /// included.
    List<Ref<SceneObject>> GetBuildingsInProgress() const;
    /// Call this if all builders are busy, so that the player can't start a building of this type. Returns the building
    /// that is finished first, because its builder is then free again. Returns null if no builder is busy, or if this
    /// type needs no builder.
    Ref<SceneObject> GetBuildingOfSameGroupInProgress(const SceneObjectType& type) const;

    /// Returns the building in this slot, which is a numbered place in the base. Returns null if the slot is empty.
    Ref<SceneObject> GetBuildingOnSlot(int32_t slotId) const;
    bool SlotIsEmpty(int32_t slotId) const { return !GetBuildingOnSlot(slotId); }
    bool SlotIsBought(int32_t slotId) const;
    List<int32_t> GetSlotIdsByKindId(SlotKindId kind) const;
    /// Returns the number of empty slots of this kind. This includes slots that are still for sale.
    int32_t GetEmptySlotsCountByKindId(SlotKindId kind) const;
    /// Returns an empty slot that the player has bought, or -1 if there is none.
    int32_t GetFreeSlotId(SlotKindId kind) const;
    /// Returns the first empty slot for this type of building. The player may still have to buy the slot.
    std::optional<int32_t> GetTargetSlot(int32_t typeId) const;

    /// Returns true if the player can collect the resources that this building has produced. The building must contain
    /// enough of them, and some minutes must have passed since the last collection.
    bool CanClickResourceBuilding(const SceneObject& building) const;

    // Total bonuses that all buildings give, in percent.
    double GetTroopsSpeedBonus(int32_t troopsTypeId) const;
    double GetTroopsAttackBonus(int32_t troopsTypeId) const;
    double GetTroopsDefenceBonus(int32_t troopsTypeId) const;
    int32_t GetTroopsAttackBonusGlobal() const;
    int32_t GetTroopsDefenceBonusGlobal() const;
    double GetPaidResurrectionBonusPercents() const;
    /// The player can dismantle the hero's items to get dust, which upgrades other items. Returns by how many percent
    /// the buildings increase this amount of dust.
    int32_t GetDustBonus() const;
    /// Dynamic mines are mines that appear on the map and disappear again. Returns by how many percent the player's
    /// buildings make troops collect resources faster in this mine. Returns 0 for all other locations.
    double GetBuildingsSpeedBonusPercents(const LocationNote& note) const;

    // Defence. The code is in `SectorDefence.cpp`.

    /// Returns the defence power of the base. If `slotKind` is set, includes only the buildings in this kind of slot.
    /// Otherwise also includes the robots in the player's outposts, because they defend the base too.
    int32_t GetSectorDefence(std::optional<SlotKindId> slotKind, SceneLayer layer) const;
    /// Returns the total bonus for all defenders, in percent. Set `isExternalBuilding` for the defence of an outpost,
    /// because a part of the VIP bonus applies only to the base.
    double GetTotalDefenceBonus(bool isExternalBuilding) const;
    /// Returns by how many percent the base makes its defenders stronger. If `slotKind` is set, includes only the
    /// buildings in this kind of slot. Otherwise also includes the skin and the defence centre.
    double GetTotalDefencePointBonus(std::optional<SlotKindId> slotKind, SceneLayer layer) const;
    double GetTotalTrapsDefence() const;
    /// Returns the defence points that the base gets from its current skin. 100 points make the defenders one percent
    /// stronger.
    int32_t GetCitySkinDefencePower() const;

    /// Returns true if the player has a bunker in which troops can hide.
    bool HasActiveBunker() const { return BunkerLevel() != nullptr; }
    /// Returns the maximum total power of the troops in the bunker. Empty means no limit.
    Limit GetBunkerMaxHidePower() const;
    /// Returns true if the player has a bunker that isn't at its highest level.
    bool ValidateBunkerUpgrade() const;
    /// Returns the first level at which troops can hide in the building, or an empty value if there is none.
    static std::optional<int32_t> GetRequiredBunkerLevel(const SceneObject& building);

    // Skins of the base. The code is in `CitySkins.cpp`. SkinData() returns null if the player has no skins.
    const Ref<UserCitySkinData>& SkinData() const;
    /// Returns true if the player has bought this skin permanently.
    bool HasSkin(int32_t skinTypeId) const;
    /// Returns the skin that is currently shown, either a permanent or a temporary one. Returns
    /// `SectorSkinType::DefaultId` if the base has no skin.
    int32_t GetSkinTypeId() const;
    Ref<TemporarySectorSkinData> TempSkinData() const;
    /// Returns the player's temporary skins, or null if there are none.
    List<Ref<TemporarySkinBox>> GetTemporarySkinBoxes() const;
    /// Returns true if a temporary skin of this type is active. Without a type, returns true if any temporary skin is
    /// active.
    bool HasActiveSkin(std::optional<int32_t> skinTypeId = std::nullopt) const;
    std::optional<DateTime> GetActiveTempSkinExpirationDate() const;

    // SetName(), SetAvatar() and SetCountryCode() also change the copy of the player's profile in `UserNotes`, because
    // the screens show this copy.
    void SetName(const String& name);
    void SetAvatar(const String& avatar);
    void SetCountryCode(const String& countryCode);

    void SetState(SectorState state);
    void SetTotalBoughtExtensionPacks(int32_t count);
    void AddSlots(const List<int32_t>& slotIds);
    void RemoveSlots(const List<int32_t>& slotIds);
    void AddUserIdWithRepairedBuilding(int64_t userId);

    // Functions that place, remove or move a building. They also update the list of buildings that the player can buy,
    // because the player can own only a limited number of some buildings.
    void PlaceObject(const Ref<SceneObject>& object);
    void RemoveSceneObject(const Ref<SceneObject>& object);
    void ReplaceSceneObject(const Ref<SceneObject>& object, int32_t toSlotId);

    /// Moves resources from the building's storage to the player, up to the free space in the player's stores. Returns
    /// the moved resources, or null if there are none.
    Ref<Resources> TryClickResourceBuilding(const Ref<SceneObject>& building);
    // A click on a building collects its resources. The client moves the resources at once, and stores the click until
    // the next request reports it to the server. The following functions handle the stored clicks.
    /// Removes and returns the clicks that the next request should send. Returns null if there are none, or if the
    /// server would refuse a click because the building was emptied a short time ago.
    List<Ref<ClickedBuildingInfo>> PurgeClickedBuildings();
    /// Call this if the request with these clicks has failed. Stores the clicks again for the next request.
    void UndoPurgeClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks);
    /// Call this instead of UndoPurgeClickedBuildings() if the server has sent a new state of the player since the
    /// failed request was created. Repeats only the clicks that the new state doesn't contain yet.
    void RepeatClickedBuildings(const List<Ref<ClickedBuildingInfo>>& clicks);
    /// Call this after the server has sent a new state of the player. Repeats the stored clicks, because the server
    /// doesn't know them yet.
    void ApplyClickedBuildings();

    void SetSkinData(const Ref<UserCitySkinData>& data);
    void AddTemporarySkin(const Ref<const TemporarySkin>& skin, int32_t count);
    void RemoveTemporarySkin(int32_t skinTemplateId, int32_t count);
    /// Restores the permanent skin if the time of the temporary one is over.
    void TryDeactivateTempSkin(DateTime time);
    /// Sends troops from the bunker back to the base if the bunker has no room for them any more. This happens when an
    /// effect ends that has made the bunker larger. `time` is the time of this event.
    void TryEvictTroopsFromBunker(DateTime time);

    // OnObjectAdded() and OnObjectRemoved() raise the event about a new or a removed building. Call them after an
    // object was added to the scene or removed from it.
    void OnObjectAdded(const Ref<SceneObject>& object) { OnBuildingsAdded.Enqueue(object); }
    void OnObjectRemoved(const Ref<SceneObject>& object) { OnBuildingsRemoved.Enqueue(object); }

private:
    Ref<SceneObject> Bunker() const;
    Ref<const BuildingLevelInfo> BunkerLevel() const;
    template <class Value>
    auto SumOfLevels(Value value) const;
    void OnInfoChanged();
    Ref<Resources> EmptyLocalStorage(const SceneObject& building);
    void RememberClick(const Ref<SceneObject>& building, int64_t clickId, const Resources& resources);
    void ForgetClick(const ClickedBuildingInfo& click);

    Dictionary<int64_t, DateTime> _lastClickedBuildingsTime = Dictionary<int64_t, DateTime>::New();  // by building id
    SectorState _state = SectorState::Normal;

    List<Ref<ClickedBuildingInfo>> _clickedBuildings = List<Ref<ClickedBuildingInfo>>::New();
    int64_t _lastClickId = 0;  // the last id that was used in this session
};

}
