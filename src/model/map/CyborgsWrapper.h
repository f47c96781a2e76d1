#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserCyborgData;

/// The data about cyborgs, which are troops that the player creates from friends. The returned lists are never
/// null.
class CyborgsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Each cyborg of the player was created from a friend. Returns the ids of these friends.
    List<int64_t> CyborgUserIds() const;
    /// Returns how many cyborgs the player can own.
    int32_t CyborgsLimit() const;
    int32_t TodayCyborgsCreatedByMe() const;
    /// Returns how many cyborgs the player can create per day.
    int32_t CreatedCyborgsDailyLimit() const;
    List<int64_t> TodayCyborgsCreatedForUserIds() const;
    // `MadeCyborgFromUserIds` returns all friends that the player has ever created a cyborg from.
    // `MadeCyborgForUserIds` returns all friends that have ever received a cyborg from the player. Each friend is
    // listed once.
    List<int64_t> MadeCyborgFromUserIds() const;
    List<int64_t> MadeCyborgForUserIds() const;

    /// Returns the player's cyborg data, and creates it first if the player has none.
    UserCyborgData& CyborgData();

private:
    List<int64_t> Ids(List<int64_t> UserCyborgData::* ids) const;
};

}
