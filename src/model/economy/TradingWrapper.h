#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TradingOffer;

/// The player's own open offers, and how much the player has traded today.
class TradingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TradingWrapper.OnChanged"};

    bool HasData() const;
    /// Returns the player's own open offers, or an empty list.
    List<Ref<TradingOffer>> Offers() const;
    /// Returns true if the player hasn't traded resources today. The counters for the daily limits still contain the
    /// trades of a previous day then, so ignore them.
    bool IsTradingDateDirty() const;
    /// Returns true if the player has traded too many offers today. Returns false if the server has set no limit.
    bool TradingOffersLimitReached() const;
    /// Returns true if the player has traded too many resources today. Returns false if the server has set no limit.
    bool TradingCapacityLimitReached() const;

    void AddOffer(const Ref<TradingOffer>& offer);
    /// Removes and returns the offer, or returns null if it doesn't exist.
    Ref<TradingOffer> RemoveOffer(int64_t id);

    // Functions that count an offer for the daily limits, or stop counting it. Call them for offers that the player
    // makes, removes or accepts. They ignore offers of drawing parts, because only trades of resources are limited.
    void IncTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, 1); }
    void DecTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, -1); }

private:
    void CountOffer(const TradingOffer& offer, int32_t sign);
};

}
