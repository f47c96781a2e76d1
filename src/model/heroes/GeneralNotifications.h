#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

/// By the player, or as the report of a battle tells.
class GeneralDeactivatedNotification : public BaseNotification {
public:
    GeneralDeactivatedNotification() = default;
    explicit GeneralDeactivatedNotification(const UserRef<Message>& message) : MessageRef(message) {}

    const UserRef<Message> MessageRef;

    bool IsFromMessage() const noexcept { return !MessageRef.IsNull(); }
};

/// The generals have all their energy for monsters again.
class GeneralEnergyRestoredNotification : public BaseNotification {};
class GeneralRevivedNotification : public BaseNotification {};

}
