#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ChatRoom;
class UserChatSettings;
enum class AdministrativeChatMessageType : int32_t;

/// Decides which messages about events in the game a chat room shows. Other applications have other rules.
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

/// Returns the setting with which the player shows or hides this type of message, or null if there is no such setting.
/// The public rooms (`IsRadioRoom`) have other settings than the rooms of the alliance.
const bool* FindSetting(const ChatRoom& room, AdministrativeChatMessageType type, const UserChatSettings& settings);

}
