#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExternalBuilding;
class ExternalBuildingPrice;
class ExternalBuildingTroopsBonus;
class ExternalSlot;
class MapPos;
class Resources;
class Unit;
class UserEditGuard;
enum class ExternalBuildingTypeId : int32_t;

/// The state of an outpost before it was put into storage. UndoHide() restores this state.
class ExternalBuildingUndoState : public Object {
public:
    ExternalBuildingUndoState(const Ref<ExternalBuilding>& building, const Ref<ExternalSlot>& slot,
                              bool isAdditionalSlot);

    const Ref<ExternalBuilding> Building;
    const Ref<const ExternalBuilding> Before;  // a copy
    const Ref<ExternalSlot> Slot;
    const bool IsAdditionalSlot;
};

class ExternalBuildingsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ExternalBuildings.OnExternalBuildingPrizeChanged"};

    /// Returns true if the player can use outposts.
    bool HasData() const;

    /// Outposts stand in slots on the world map. Returns true if the player's level is high enough for the first slot.
    bool IsExternalSlotsAvailable() const;
    /// Returns the slots, which are the places on the map where the player's outposts stand.
    List<Ref<ExternalSlot>> GetAllSlots() const;
    Ref<ExternalSlot> GetSlotById(int32_t slotId) const;
    int32_t GetOccupiedSlotsCount() const { return GetAllSlots().Count(); }
    int32_t GetItemAdditionalSlotsCount() const;
    int32_t GetOccupiedItemAdditionalSlotsCount() const;
    int32_t GetEffectAdditionalSlotsCount() const;
    static int32_t GetEffectAdditionalSlotsLimit();
    int32_t GetBaseSlotsCount() const;
    int32_t GetCurrentSlotsLimit() const;
    /// Returns the units of the player and of allies at the outpost in this slot.
    List<Ref<Unit>> GetUnitsOnSlot(int32_t slotId) const;

    /// Returns all outposts, including those in storage. Returns an empty list if there are none.
    List<Ref<ExternalBuilding>> GetAllBuildings() const;
    List<Ref<ExternalBuilding>> GetAllBuiltBuildings() const;
    /// Returns the number of broken outposts that aren't being repaired.
    int32_t GetBrokenCount() const;
    /// Returns the outposts that are on the map and ready. Only these produce resources, defend and give bonuses.
    List<Ref<ExternalBuilding>> GetDeployedBuildings() const;
    // Find an outpost of the player. Return null if there is none.
    Ref<ExternalBuilding> GetBuildingById(int32_t id) const;
    Ref<ExternalBuilding> GetBuildingBySlotId(int32_t slotId) const;
    /// Returns the player's outpost of this type. If the player has none, returns the object that the shop offers, with
    /// the id -1 and level 0.
    Ref<ExternalBuilding> GetBuilding(ExternalBuildingTypeId typeId) const;
    /// Returns true if the player's level is high enough for this type of outpost. Returns false for null.
    bool CheckBuildingRequirementsMet(const Ref<ExternalBuilding>& building) const;
    bool IsConstructionInProgress() const;
    double GetScrews() const;
    double GetCommandCenterScrewsLimit() const;
    bool CanSubtractScrews(double screws) const { return screws <= GetScrews(); }
    /// Returns the production of all active mines per hour, or null if there are none.
    Ref<Resources> GetMineResources() const;
    bool CanSubtractPrice(const ExternalBuildingPrice& price) const;

    // Return the bonuses that the active outposts give to troops of this type, in percent.
    double GetTroopsAttackBonus(int32_t troopsTypeId) const;
    double GetTroopsDefenceBonus(int32_t troopsTypeId) const;
    double GetTroopsMoveSpeedBonus(int32_t troopsTypeId) const;
    // Return the defence of the player's robots, which are outposts that also defend the base. GetPureTowerDefence()
    // returns it without bonuses, and GetTowerDefenceTotal() with the bonuses of the base.
    double GetPureTowerDefence() const;
    double GetTowerDefenceTotal() const;

    void UpdateOnFullUserRefresh() override { OnChanged.Enqueue(); }

    /// Adds screws up to the storage limit, and returns the number that was added. If `tryCompletePeriodicQuests` is
    /// true, quests count all `screws`.
    double AddScrews(double screws, bool tryCompletePeriodicQuests);
    void SubtractScrews(double screws);
    /// Counts collected screws for periodic quests. Pass a negative number to undo this.
    static void CountCollectedScrews(UserEditGuard& user, double screws);
    void SubtractPrice(const ExternalBuildingPrice& price);
    void RefundPrice(const ExternalBuildingPrice& price);

    void SetItemAdditionalSlotsCount(int32_t count);
    Ref<ExternalSlot> AllocateSlot(const Ref<MapPos>& pos, bool isAdditionalSlot);
    /// Adds a slot, which is a place on the map where an outpost of the player stands. `isAdditionalSlot` is true if
    /// the player got the slot from an item. Does nothing if the slot is already in the list.
    void AddSlot(const Ref<ExternalSlot>& slot, bool isAdditionalSlot);
    void RemoveSlot(std::optional<int32_t> slotId);
    /// Adds an outpost and starts its construction. The outpost has level 0 until the construction is finished. Returns
    /// null if the player can't have outposts.
    Ref<ExternalBuilding> AddBuilding(ExternalBuildingTypeId typeId, int32_t slotId);
    void RemoveBuilding(const Ref<ExternalBuilding>& building);
    /// Starts a construction, repair or deployment.
    void StartWork(ExternalBuilding& building, double minutes);

    /// Puts an outpost into storage. A construction or upgrade pauses until the outpost is on the map again. A broken
    /// outpost is repaired at once.
    void HideBuilding(ExternalBuilding& building);
    void UndoHide(const ExternalBuildingUndoState& undoState);
    /// Returns the state of all outposts on the map, so that UndoHide() can restore it later.
    List<Ref<ExternalBuildingUndoState>> GetUndoStatesForActiveBuildings() const;
    /// Puts outposts into storage if there are more outposts than slots. Returns how many slots were missing.
    int32_t HideExcessBuildings(DateTime time);
    void PauseConstructionIfNeeded(ExternalBuilding& building);
    /// Continues a construction that was paused while its outpost was in storage. Does nothing if another outpost is
    /// under construction, because only one can be at a time.
    void TryStartPausedConstruction();

    /// Starts, pauses or continues the production of an outpost. Call this after each change of the outpost. For
    /// example, a broken outpost pauses its production. Only some types of outposts produce screws or rewards.
    void UpdateBonuses(ExternalBuilding& building);
    void ProduceBonus(ExternalBuilding& building);
    static void ResetFactory(ExternalBuilding& building);

private:
    double GetTroopsBonus(int32_t troopsTypeId, Dictionary<int32_t, int32_t> ExternalBuildingTroopsBonus::*bonus) const;
    /// Copies the slots to the player's public data (`UserNote`), because the map finds there which cells are occupied
    /// by outposts.
    void ShowSlots();
};

}
