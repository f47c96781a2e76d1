#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/commands/AllianceCmd.h"
#include "model/commands/UserEditCmd.h"

/// \file
/// Commands to change the alliance's names and settings, and the rights of its members.

namespace vantrel {

class AllianceAcademyData;
enum class AlliancePermissionType : int32_t;

class AllianceRenameInput : public Object {
    VANTREL_OBJECT(AllianceRenameInput)
    int64_t AllianceId = 0;
    String NewName;
    String NewShortName;
};

/// Renames the alliance. A name that is null stays unchanged.
class AllianceRenameCmd : public UserEditCmd<AllianceRenameCmd, AllianceRenameInput, Void> {
public:
    AllianceRenameCmd(int64_t allianceId, const String& newName, const String& newShortName);

protected:
    void Validate(const UserReadGuard& user, const Ref<AllianceRenameInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AllianceRenameInput>& input) override;
};

class UpdateAllianceSettingsInput : public Object {
    VANTREL_OBJECT(UpdateAllianceSettingsInput)
    String Description;
    String ExtendedDescription;
    std::optional<int32_t> RequiredMemberLevel;
    bool NewMembersEnabled = false;
    std::optional<vantrel::Language> Language;
    Ref<AllianceAcademyData> AcademyData;
};

/// Changes the settings of the alliance. Settings that are null stay unchanged. If `description` isn't null, the
/// command ignores `newMembersEnabled` and keeps the current value.
class UpdateAllianceSettingsCmd : public AllianceCmd<UpdateAllianceSettingsCmd, UpdateAllianceSettingsInput, Void> {
public:
    UpdateAllianceSettingsCmd(const String& description, const String& extendedDescription, int32_t requiredMemberLevel,
                              bool newMembersEnabled, Language language, const Ref<AllianceAcademyData>& academyData);

protected:
    void OnOkPartial() override;
};

class UpdateAllianceDescriptionCmd
    : public AllianceCmd<UpdateAllianceDescriptionCmd, UpdateAllianceSettingsInput, Void> {
public:
    explicit UpdateAllianceDescriptionCmd(const String& description);

protected:
    void OnOkPartial() override;
};

class ChangeRankInput : public Object {
    VANTREL_OBJECT(ChangeRankInput)
    int64_t UserId = 0;
    AllianceMemberRankId RankId{};
};

/// Changes the rank of a member. If the leader makes somebody else the leader, the old leader becomes a deputy.
class ChangeRankCmd : public AllianceCmd<ChangeRankCmd, ChangeRankInput, Void> {
public:
    ChangeRankCmd(int64_t userId, AllianceMemberRankId rankId);

protected:
    void OnOkFull() override;
    void OnOkPartial() override;
};

class AllianceAntigenRightsInput : public Object {
    VANTREL_OBJECT(AllianceAntigenRightsInput)
    int64_t UserId = 0;
    bool CanUseAntigen = false;
};

class ChangeAllianceMemberAntigenUsageRightsCmd
    : public AllianceCmd<ChangeAllianceMemberAntigenUsageRightsCmd, AllianceAntigenRightsInput, Void> {
public:
    ChangeAllianceMemberAntigenUsageRightsCmd(int64_t userId, bool canUseAntigen);

protected:
    void OnOkPartial() override;
};

class AllianceDiplomacyRightsInput : public Object {
    VANTREL_OBJECT(AllianceDiplomacyRightsInput)
    int64_t UserId = 0;
    bool CanMakeDiplomaticDecisions = false;
};

class ChangeAllianceMemberDiplomacyDecisionsRightsCmd
    : public AllianceCmd<ChangeAllianceMemberDiplomacyDecisionsRightsCmd, AllianceDiplomacyRightsInput, Void> {
public:
    ChangeAllianceMemberDiplomacyDecisionsRightsCmd(int64_t userId, bool canMakeDiplomaticDecisions);

protected:
    void OnOkPartial() override;
};

class AllianceMemberStateInput : public Object {
    VANTREL_OBJECT(AllianceMemberStateInput)
    std::optional<int64_t> UserId;
    std::optional<AllianceMemberStateId> StateId;
    String StateComment;
};

/// Sets a member's status, for example that the member prepares an attack. All members see it.
class ChangeAllianceMemberStateCmd : public AllianceCmd<ChangeAllianceMemberStateCmd, AllianceMemberStateInput, Void> {
public:
    ChangeAllianceMemberStateCmd(int64_t userId, AllianceMemberStateId stateId, const String& comment);

protected:
    void OnOkPartial() override;
};

class AllianceStatsRanksInput : public Object {
    VANTREL_OBJECT(AllianceStatsRanksInput)
    List<int32_t> RankIds;
};

class ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd
    : public AllianceCmd<ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd, AllianceStatsRanksInput, Void> {
public:
    explicit ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd(const List<int32_t>& rankIds);

protected:
    void OnOkPartial() override;
};

class SaveAlliancePermissionsInput : public Object {
    VANTREL_OBJECT(SaveAlliancePermissionsInput)
    Dictionary<int32_t, int32_t> PermissionByRank;
};

class SaveAlliancePermissionsCmd : public AllianceCmd<SaveAlliancePermissionsCmd, SaveAlliancePermissionsInput, Void> {
public:
    explicit SaveAlliancePermissionsCmd(const Dictionary<int32_t, int32_t>& permissionByRank);

protected:
    void OnOkPartial() override;
};

class AllianceSetPermissionsByUserIdInput : public Object {
    VANTREL_OBJECT(AllianceSetPermissionsByUserIdInput)
    Dictionary<int32_t, int32_t> PermissionByRank;
    Dictionary<int64_t, int32_t> PermissionByUserId;
};

class AllianceSetPermissionsByUserIdCmd
    : public AllianceCmd<AllianceSetPermissionsByUserIdCmd, AllianceSetPermissionsByUserIdInput, Void> {
public:
    explicit AllianceSetPermissionsByUserIdCmd(const Dictionary<int64_t, int32_t>& permissionByUserId);
    /// Gives permissions to a member, or removes them if the member already has them.
    AllianceSetPermissionsByUserIdCmd(int64_t userId, AlliancePermissionType permissions);

protected:
    void OnOkPartial() override;
};

class SetMembersPermittedToReturnTowerTroopsCmd
    : public AllianceCmd<SetMembersPermittedToReturnTowerTroopsCmd, List<int64_t>, Void> {
public:
    explicit SetMembersPermittedToReturnTowerTroopsCmd(const List<int64_t>& userIds)
        : AllianceCmd("SetMembersPermittedToReturnTowerTroops", userIds) {}

protected:
    void OnOkPartial() override;
};

class SetMembersPermittedToReturnTowerTroopsFromSlots
    : public AllianceCmd<SetMembersPermittedToReturnTowerTroopsFromSlots, List<int64_t>, Void> {
public:
    explicit SetMembersPermittedToReturnTowerTroopsFromSlots(const List<int64_t>& userIds)
        : AllianceCmd("SetMembersPermittedToReturnTowerTroopsFromSlots", userIds) {}

protected:
    void OnOkPartial() override;
};

}
