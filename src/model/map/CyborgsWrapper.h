#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserCyborgData;

/// Reads the data about cyborgs, which are troops that the player creates from friends. The returned lists are never
/// null.
class CyborgsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Returns the ids of the friends from whom the player's cyborgs were created.
    List<int64_t> CyborgUserIds() const;
    /// Returns how many cyborgs the player can own.
    int32_t CyborgsLimit() const;
    int32_t TodayCyborgsCreatedByMe() const;
    /// Returns how many cyborgs the player can create per day.
    int32_t CreatedCyborgsDailyLimit() const;
    List<int64_t> TodayCyborgsCreatedForUserIds() const;
    // Return the friends from whom, or for whom, the player has ever created a cyborg. Each friend is listed once.
    List<int64_t> MadeCyborgFromUserIds() const;
    List<int64_t> MadeCyborgForUserIds() const;

private:
    List<int64_t> Ids(List<int64_t> UserCyborgData::* ids) const;
};

class CyborgsWrapper : public CyborgsWrapperReadOnly {
public:
    using CyborgsWrapperReadOnly::CyborgsWrapperReadOnly;

    /// Returns the player's cyborg data, and creates it first if the player has none.
    UserCyborgData& CyborgData();
};

}
