#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

class GeneralActivatedNotification : public BaseNotification {};

/// A general was deactivated, either by the player or by a battle. After a battle, `MessageRef` is the battle's report.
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
