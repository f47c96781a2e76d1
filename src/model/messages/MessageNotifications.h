#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

/// The player has received a letter or a report. Important types of reports have their own subclass. The game shows
/// only these subclasses to the player, and never a plain `MessageReceivedNotification`.
class MessageReceivedNotification : public BaseNotification {
public:
    explicit MessageReceivedNotification(const UserRef<Message>& message) : MessageRef(message) {}

    const UserRef<Message> MessageRef;
};

class BattleMessageNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class IntelligenceMessageNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class MissileStrikeNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class GeneralMonsterAttackNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class ReinforcementArrivedNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class ResourcesArrivedNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class SectorTeleportationNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

/// Troops have gained experience in a battle.
class TroopsTierExperienceGainedNotification : public MessageReceivedNotification {
public:
    using MessageReceivedNotification::MessageReceivedNotification;
};

class AllianceRequestAcceptedNotification : public BaseNotification {
public:
    explicit AllianceRequestAcceptedNotification(const UserRef<vantrel::Message>& message) : Message(message) {}

    const UserRef<vantrel::Message> Message;
};

}
