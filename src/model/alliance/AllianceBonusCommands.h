#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/quests/AllianceAchievementType.h"

/// \file
/// Commands to support the alliance, and to receive bonuses from it.

namespace vantrel {

class AllianceExtension;

class AllianceExtendInput : public Object {
    VANTREL_OBJECT(AllianceExtendInput)
    int64_t AllianceId = 0;
    int32_t ExtensionId = 0;
};

/// Buys an extension of the alliance, which raises its maximum number of members.
class AllianceExtendCmd : public UserEditCmd<AllianceExtendCmd, AllianceExtendInput, Void> {
public:
    AllianceExtendCmd(int64_t allianceId, const Ref<const AllianceExtension>& extension);

protected:
    void PreEdit(UserEditGuard& user, const Ref<AllianceExtendInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<AllianceExtendInput>& input) override;

private:
    const Ref<const AllianceExtension> _extension;
};

class AllianceAchievementApplyBonusCmd
    : public UserEditCmd<AllianceAchievementApplyBonusCmd, AllianceAchievementTypeId, Void> {
public:
    explicit AllianceAchievementApplyBonusCmd(AllianceAchievementTypeId typeId);

protected:
    void Validate(const UserReadGuard& user, const AllianceAchievementTypeId& typeId) override;
    void Finish(UserEditGuard& user, const AllianceAchievementTypeId& typeId) override;
};

}
