#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Message;

/// A letter or a report came. The kinds of it are shown in different ways.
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

/// The troops that fought have learned from it.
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
