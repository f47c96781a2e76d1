#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TradingOffer;

/// The player's own open offers, and how much he has traded today.
class TradingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TradingWrapperReadOnly.OnChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<TradingOffer>> Offers() const;
    /// Nothing has been counted today.
    bool IsTradingDateDirty() const;
    // False where there is no such limit.
    bool TradingOffersLimitReached() const;
    bool TradingCapacityLimitReached() const;
};

class TradingWrapper : public TradingWrapperReadOnly {
public:
    using TradingWrapperReadOnly::TradingWrapperReadOnly;

    void AddOffer(const Ref<TradingOffer>& offer);
    /// Gives it; null when there was none.
    Ref<TradingOffer> RemoveOffer(int64_t id);

    // Only resources count.
    void IncTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, 1); }
    void DecTradingOffersToday(const TradingOffer& offer) { CountOffer(offer, -1); }

private:
    void CountOffer(const TradingOffer& offer, int32_t sign);
};

}
