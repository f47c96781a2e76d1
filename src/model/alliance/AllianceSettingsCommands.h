#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/commands/AllianceCmd.h"

/// \file
/// Commands to change the alliance's settings, and the ranks and rights of its members.

namespace vantrel {

class AllianceAcademyData;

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
