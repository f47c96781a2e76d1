#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserVipSupportData;

/// The data of the VIP support: the player's support agent and the chat with them.
class VipSupportWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChange{"VipSupport.OnChange"};

    /// Returns the player's data about the VIP support, or null if the support isn't open to this player. The data also
    /// exists if the player can join the support, but hasn't joined yet.
    const Ref<UserVipSupportData>& VipSupportData() const;
    bool HasData() const { return VipSupportData() != nullptr; }
    bool ConfirmedCode() const;
    bool HasUserJoined() const;
    std::optional<bool> HasVipSectorNamePanel() const;
    /// Returns the id of the last message that the player has read.
    std::optional<int64_t> LastVipChatMessageId() const;
    int32_t GetUnreadMessagesCount() const;
    bool UnreadMessagesExist() const { return GetUnreadMessagesCount() > 0; }

    // Data that the server stores with the VIP chat room. The data is about the player's support agent, and about the
    // conversation that the player can rate.
    static String AgentUrl();
    static String AgentName();
    static bool HasAgents();
    static bool IsDialogActive();
    static bool IsVipRatingVisible();
    static std::optional<int64_t> DialogId();
    static std::optional<int64_t> StartReadMessageId();
    static std::optional<int64_t> EndReadMessageId();
    static int32_t AgentId();

    void SetConfirmedCode(bool isConfirmed);
    /// Stores the id of the last message that the player has read. The next request sends the id to the server. Does
    /// nothing if the player has no VIP support.
    void SetLastVipChatMessageId(int64_t id);

    // The next request to the server also reports the last message that the player has read. For this, it calls
    // GetLastVipChatMessageIdIfDirty(), which returns null if the server already knows the id of this message. If the
    // request fails, UndoGetLastVipChatMessageIdIfDirty() stores the id for the following request.
    std::optional<int64_t> GetLastVipChatMessageIdIfDirty() { return std::exchange(_unsentId, std::nullopt); }
    void UndoGetLastVipChatMessageIdIfDirty(std::optional<int64_t> id) {
        if (!_unsentId) _unsentId = id;
    }
    /// Call this after the server has sent a new state. If the server doesn't know yet which message the player has
    /// read last, stores the id of this message in the new state.
    void ApplyLastVipChatMessageId() {
        if (_unsentId) SetLastVipChatMessageId(*_unsentId);
    }

private:
    std::optional<int64_t> _unsentId;
};

}
