#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

class GeneralActivatedNotification : public BaseNotification {};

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
/// Others were used up to make it stronger.
class GeneralFedNotification : public BaseNotification {};
class GeneralRevivedNotification : public BaseNotification {};

}
