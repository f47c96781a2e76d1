#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

class GeneralActivatedNotification : public BaseNotification {};

/// A general is no longer active in the base. Either the player has deactivated the general, or the general was lost in
/// a battle. `MessageRef` is the report of this battle, or null if there was none. If the report contains no lost
/// general, the player doesn't see the notification.
class GeneralDeactivatedNotification : public BaseNotification {
public:
    GeneralDeactivatedNotification() = default;
    explicit GeneralDeactivatedNotification(const UserRef<Message>& message) : MessageRef(message) {}

    const UserRef<Message> MessageRef;

    bool IsFromMessage() const noexcept { return !MessageRef.IsNull(); }
};

/// The generals have recovered all their energy for fights against monsters.
class GeneralEnergyRestoredNotification : public BaseNotification {};
/// A general got stronger because other generals were used up.
class GeneralFedNotification : public BaseNotification {};
class GeneralRevivedNotification : public BaseNotification {};

}
