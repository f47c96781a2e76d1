#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

class GeneralActivatedNotification : public BaseNotification {};

/// Tells the player that a general is no longer active in the base. Either the player has deactivated the general, or
/// the general was lost in an attack on the base. `MessageRef` is the report of a battle, or null if the player has
/// deactivated the general. With a report, the notification is only shown if the player has lost a general in the base.
class GeneralDeactivatedNotification : public BaseNotification {
public:
    GeneralDeactivatedNotification() = default;
    explicit GeneralDeactivatedNotification(const UserRef<Message>& message) : MessageRef(message) {}

    const UserRef<Message> MessageRef;

    bool IsFromMessage() const noexcept { return !MessageRef.IsNull(); }
};

/// Tells the player that the energy is full again. Each fight of a general against a monster costs energy.
class GeneralEnergyRestoredNotification : public BaseNotification {};
/// Tells the player that a general has received experience, for which other generals were used up.
class GeneralFedNotification : public BaseNotification {};
class GeneralRevivedNotification : public BaseNotification {};

}
