#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ChatRoom;
class UserChatSettings;
enum class AdministrativeChatMessageType : int32_t;

/// Decides which messages about events in the game a chat room shows. The game is published as several applications,
/// and their rules differ. `AppModelLocator.cpp` decides which class each application uses.
class IChatRoomValidator : public Interface {
public:
    /// Returns true if the room shows messages about this type of event. `settings` is null if the player has never
    /// changed them.
    virtual bool IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                                       const Ref<const UserChatSettings>& settings) = 0;
};

class MobileChatRoomValidator : public Implements<Object, IChatRoomValidator> {
public:
    bool IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                               const Ref<const UserChatSettings>& settings) override;
};

class SocialChatRoomValidator : public Implements<Object, IChatRoomValidator> {
public:
    bool IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                               const Ref<const UserChatSettings>& settings) override;
};

}
