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

/// A building before it went into storage, to take it out again.
class ExternalBuildingUndoState : public Object {
public:
    ExternalBuildingUndoState(const Ref<ExternalBuilding>& building, const Ref<ExternalSlot>& slot,
                              bool isAdditionalSlot);

    const Ref<ExternalBuilding> Building;
    const Ref<const ExternalBuilding> Before;  // a copy
    const Ref<ExternalSlot> Slot;
    const bool IsAdditionalSlot;
};

class ExternalBuildingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ExternalBuildings.OnExternalBuildingPrizeChanged"};

    /// The player has the feature.
    bool HasData() const;

    // Slots on the map. Those that items and effects give come on top of what the player's level opens.
    bool IsExternalSlotsAvailable() const;
    /// The occupied ones.
    List<Ref<ExternalSlot>> GetAllSlots() const;
    Ref<ExternalSlot> GetSlotById(int32_t slotId) const;
    int32_t GetOccupiedSlotsCount() const { return GetAllSlots().Count(); }
    int32_t GetItemAdditionalSlotsCount() const;
    int32_t GetOccupiedItemAdditionalSlotsCount() const;
    int32_t GetEffectAdditionalSlotsCount() const;
    static int32_t GetEffectAdditionalSlotsLimit();
    int32_t GetBaseSlotsCount() const;
    int32_t GetCurrentSlotsLimit() const;
    /// The player's and his allies' units there.
    List<Ref<Unit>> GetUnitsOnSlot(int32_t slotId) const;

    /// In storage too. Never absent.
    List<Ref<ExternalBuilding>> GetAllBuildings() const;
    List<Ref<ExternalBuilding>> GetAllBuiltBuildings() const;
    /// That nobody repairs.
    int32_t GetBrokenCount() const;
    /// Those that work.
    List<Ref<ExternalBuilding>> GetDeployedBuildings() const;
    // Null when there is none.
    Ref<ExternalBuilding> GetBuildingById(int32_t id) const;
    Ref<ExternalBuilding> GetBuildingBySlotId(int32_t slotId) const;
    /// The player's, or the one for sale.
    Ref<ExternalBuilding> GetBuilding(ExternalBuildingTypeId typeId) const;
    bool CheckBuidlingRequirementsMet(const Ref<ExternalBuilding>& building) const;
    bool IsConstructionInProgress() const;
    double GetScrews() const;
    double GetCommandCenterScrewsLimit() const;
    bool CanSubstractScrews(double screws) const { return screws <= GetScrews(); }
    /// What the mines that work produce by the hour; null without any.
    Ref<Resources> GetMineResources() const;
    bool CanSubstractPrice(const ExternalBuildingPrice& price) const;

    // What the buildings that work give troops of a type, in percent.
    double GetTroopsAttackBonus(int32_t troopsTypeId) const;
    double GetTroopsDefenceBonus(int32_t troopsTypeId) const;
    double GetTroopsMoveSpeedBonus(int32_t troopsTypeId) const;
    // Of the robots' towers, for the sector.
    double GetPureTowerDefence() const;
    double GetTowerDefenceTotal() const;

private:
    double GetTroopsBonus(int32_t troopsTypeId, Dictionary<int32_t, int32_t> ExternalBuildingTroopsBonus::*bonus) const;
};

class ExternalBuildingsWrapper : public ExternalBuildingsWrapperReadOnly {
public:
    using ExternalBuildingsWrapperReadOnly::ExternalBuildingsWrapperReadOnly;

    void UpdateOnFullUserRefresh() override { OnChanged.Enqueue(); }

    /// Up to the stock's limit. Gives how many were really added.
    double AddScrews(double screws, bool tryCompletePeriodicQuests);
    void SubstractScrews(double screws);
    /// For periodic quests; below 0 when they are taken back.
    static void CountCollectedScrews(UserEditGuard& user, double screws);
    void SubstractPrice(const ExternalBuildingPrice& price);
    void RefundPrice(const ExternalBuildingPrice& price);

    void SetItemAdditionalSlotsCount(int32_t count);
    Ref<ExternalSlot> AllocateSlot(const Ref<MapPos>& pos, bool isAdditionalSlot);
    /// Does nothing when it is there.
    void AddSlot(const Ref<ExternalSlot>& slot, bool isAdditionalSlot);
    void RemoveSlot(std::optional<int32_t> slotId);
    /// Its construction begins.
    Ref<ExternalBuilding> AddBuilding(ExternalBuildingTypeId typeId, int32_t slotId);
    void RemoveBuidling(const Ref<ExternalBuilding>& building);
    /// A construction, repair or placement begins.
    void StartWork(ExternalBuilding& building, double minutes) const;

    // What takes time stops while the building is in storage.
    void HideBuilding(ExternalBuilding& building);
    void UndoHide(const ExternalBuildingUndoState& undoState);
    /// Of all that stand on a slot.
    List<Ref<ExternalBuildingUndoState>> GetUndoStatesForActiveBuildings() const;
    /// Puts those away that have no slot any more. Gives how many slots were missing.
    int32_t HideExcessBuildings(DateTime time);
    void PauseConstructionIfNeeded(ExternalBuilding& building);
    /// One construction at a time.
    void TryStartPausedConstruction();

    /// Keeps what a factory makes in step with its building.
    void UpdateBonuses(ExternalBuilding& building);
    void ProduceBonus(ExternalBuilding& building);
    static void ResetFactory(ExternalBuilding& building);

private:
    /// On the player's own note, by which the map knows what is free.
    void ShowSlots() const;
};

}
