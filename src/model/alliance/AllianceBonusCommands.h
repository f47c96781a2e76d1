#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/quests/AllianceAchievementType.h"

/// \file
/// Commands to support the alliance, and to receive bonuses from it.

namespace vantrel {

class AllianceExtension;

class AddAllianceMobilizerInput : public Object {
    VANTREL_OBJECT(AddAllianceMobilizerInput)
    int64_t AllianceId = 0;
    int32_t MobilizersCount = 0;
};

/// Gives mobilizers from the player to the alliance. Mobilizers are rewards that raise the alliance's maximum number of
/// members.
class AddAllianceMobilizerCmd : public UserEditCmd<AddAllianceMobilizerCmd, AddAllianceMobilizerInput, Void> {
public:
    AddAllianceMobilizerCmd(int64_t allianceId, int32_t mobilizersCount);

protected:
    void Validate(const UserReadGuard& user, const Ref<AddAllianceMobilizerInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AddAllianceMobilizerInput>& input) override;
};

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

/// Tells the server that the player has seen the window with the alliance's bonuses today. The server knows this
/// command, but no screen of the client sends it.
class AllianceBonusesWindowShownCmd : public UserEditCmd<AllianceBonusesWindowShownCmd, Void, Void> {
public:
    AllianceBonusesWindowShownCmd();

protected:
    void PreEdit(UserEditGuard& user) override;
};

}
