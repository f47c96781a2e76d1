#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

enum class AllianceAchievementTypeId : int32_t;

/// The player is a member now.
class AllianceInvitationAcceptedNotification : public BaseNotification {};
class AllianceInvitationSentNotification : public BaseNotification {};
class AllianceMissionStartedNotification : public BaseNotification {};

class AllianceAchievementBonusReceivedNotification : public BaseNotification {
public:
    explicit AllianceAchievementBonusReceivedNotification(AllianceAchievementTypeId typeId)
        : AchievementTypeId(typeId) {}

    const AllianceAchievementTypeId AchievementTypeId;
};

}
