#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExternalBuilding;
class ExternalBuildingPrice;
class Resources;

class ExternalBuildingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ExternalBuildings.OnExternalBuildingPrizeChanged"};

    /// Never absent.
    List<Ref<ExternalBuilding>> GetAllBuildings() const;
    bool IsConstructionInProgress() const;
    double GetScrews() const;
    double GetCommandCenterScrewsLimit() const;
    int32_t GetCurrentSlotsLimit() const;
    /// What the mines that work produce by the hour; null without any.
    Ref<Resources> GetMineResources() const;
    bool CanSubstractPrice(const ExternalBuildingPrice& price) const;
};

class ExternalBuildingsWrapper : public ExternalBuildingsWrapperReadOnly {
public:
    using ExternalBuildingsWrapperReadOnly::ExternalBuildingsWrapperReadOnly;

    /// Up to the stock's limit. Gives how many were really added.
    double AddScrews(double screws, bool tryCompletePeriodicQuests);
    void SubstractScrews(double screws);

    // What takes time stops while the building is in storage.
    void HideBuilding(ExternalBuilding& building);
    /// Puts those away that have no slot any more. Gives how many slots were missing.
    int32_t HideExcessBuildings();
    void PauseConstructionIfNeeded(ExternalBuilding& building);
    /// One construction at a time.
    void TryStartPausedConstruction();

    /// Keeps what a factory makes in step with its building.
    void UpdateBonuses(ExternalBuilding& building);
    void ProduceBonus(ExternalBuilding& building);
    static void ResetFactory(ExternalBuilding& building);
};

}
