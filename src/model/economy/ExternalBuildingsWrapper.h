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
    /// What the mines that work produce by the hour; null without any.
    Ref<Resources> GetMineResources() const;
    bool CanSubstractPrice(const ExternalBuildingPrice& price) const;
};

class ExternalBuildingsWrapper : public ExternalBuildingsWrapperReadOnly {
public:
    using ExternalBuildingsWrapperReadOnly::ExternalBuildingsWrapperReadOnly;

    /// Up to the stock's limit. Gives how many were really added.
    double AddScrews(double screws, bool tryCompletePeriodicQuests);
};

}
