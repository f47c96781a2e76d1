#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VipSupportWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChange{"VipSupport.OnChange"};

    /// The last one that the player has read.
    std::optional<int64_t> LastVipChatMessageId() const;
};

class VipSupportWrapper : public VipSupportWrapperReadOnly {
public:
    using VipSupportWrapperReadOnly::VipSupportWrapperReadOnly;

    /// The server learns of it with the next request. Does nothing for a player without VIP support.
    void SetLastVipChatMessageId(int64_t id);

    // Taken out for a request, and given back when that failed.
    std::optional<int64_t> GetLastVipChatMessageIdIfDirty() { return std::exchange(_unsentId, std::nullopt); }
    void UndoGetLastVipChatMessageIdIfDirty(std::optional<int64_t> id) {
        if (!_unsentId) _unsentId = id;
    }

private:
    std::optional<int64_t> _unsentId;
};

}
