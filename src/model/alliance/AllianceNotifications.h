/*
 * Defines notifications whose class alone tells what happened. Only the one for an achievement
 * bonus carries data of its own: the type of the achievement, which is fixed at construction.
 */
#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

enum class AllianceAchievementTypeId : int32_t;

/// The player has become a member of an alliance.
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
