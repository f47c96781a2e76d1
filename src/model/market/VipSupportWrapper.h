#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserVipSupportData;

/// An agent of the game's support who is there for the player, and the chat with him.
class VipSupportWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChange{"VipSupport.OnChange"};

    /// Null for a player who may not join.
    const Ref<UserVipSupportData>& VipSupportData() const;
    bool HasData() const { return VipSupportData() != nullptr; }
    bool ConfirmedCode() const;
    bool HasUserJoined() const;
    std::optional<bool> HasVipSectorNamePanel() const;
    /// The last one that the player has read.
    std::optional<int64_t> LastVipChatMessageId() const;
    int32_t GetUnreadMessagesCount() const;
    bool UnreadMessagesExist() const { return GetUnreadMessagesCount() > 0; }

    // What the chat room tells of the player's agent, and of the conversation that he may rate.
    static String AgentUrl();
    static String AgentName();
    static bool HasAgents();
    static bool IsDialogActive();
    static bool IsVipRatingVisible();
    static std::optional<int64_t> DialogId();
    static std::optional<int64_t> StartReadMessageId();
    static std::optional<int64_t> EndReadMessageId();
    static int32_t AgentId();
};

class VipSupportWrapper : public VipSupportWrapperReadOnly {
public:
    using VipSupportWrapperReadOnly::VipSupportWrapperReadOnly;

    void SetConfirmedCode(bool isConfirmed);
    /// The server learns of it with the next request. Does nothing for a player without VIP support.
    void SetLastVipChatMessageId(int64_t id);

    // Taken out for a request, and given back when that failed.
    std::optional<int64_t> GetLastVipChatMessageIdIfDirty() { return std::exchange(_unsentId, std::nullopt); }
    void UndoGetLastVipChatMessageIdIfDirty(std::optional<int64_t> id) {
        if (!_unsentId) _unsentId = id;
    }
    /// Over a state that just came.
    void ApplyLastVipChatMessageId() {
        if (_unsentId) SetLastVipChatMessageId(*_unsentId);
    }

private:
    std::optional<int64_t> _unsentId;
};

}
