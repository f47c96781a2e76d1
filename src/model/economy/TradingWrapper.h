#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TradingOffer;

/// The player's own open offers, and how much the player has traded today.
class TradingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TradingWrapperReadOnly.OnChanged"};

    bool HasData() const;
    /// Returns the player's own open offers, or an empty list.
    List<Ref<TradingOffer>> Offers() const;
    /// Returns true if the counters of today's trades are from a previous day, so that they must start at 0 again.
    bool IsTradingDateDirty() const;
    // Return true if the player has reached the limit for today. Return false if there is no limit.
    bool TradingOffersLimitReached() const;
    bool TradingCapacityLimitReached() const;
};

class TradingWrapper : public TradingWrapperReadOnly {
public:
    using TradingWrapperReadOnly::TradingWrapperReadOnly;

    void AddOffer(const Ref<TradingOffer>& offer);
    /// Removes and returns the offer, or returns null if it doesn't exist.
    Ref<TradingOffer> RemoveOffer(int64_t id);

    // These functions raise and lower the number of offers that the player has made today. Only offers of resources
    // count, because only they are limited.
    void IncTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, 1); }
    void DecTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, -1); }

private:
    void CountOffer(const TradingOffer& offer, int32_t sign);
};

}
