#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserCyborgData;

/// Troops that the player makes out of friends. Lists are never absent.
class CyborgsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// The friend behind each cyborg that the player has.
    List<int64_t> CyborgUserIds() const;
    /// How many he can have.
    int32_t CyborgsLimit() const;
    int32_t TodayCyborgsCreatedByMe() const;
    /// How many he can make in a day.
    int32_t CreatedCyborgsDailyLimit() const;
    List<int64_t> TodayCyborgsCreatedForUserIds() const;
    // Ever, each friend once.
    List<int64_t> MadeCyborgFromUserIds() const;
    List<int64_t> MadeCyborgForUserIds() const;

private:
    List<int64_t> Ids(List<int64_t> UserCyborgData::* ids) const;
};

class CyborgsWrapper : public CyborgsWrapperReadOnly {
public:
    using CyborgsWrapperReadOnly::CyborgsWrapperReadOnly;

    /// Made when there is none.
    UserCyborgData& CyborgData();
};

}
