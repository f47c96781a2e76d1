#include "model/alliance/AllianceSettingsCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ResourceWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

VANTREL_TYPE(AllianceRenameInput, Object, nullptr,
    FIELD(AllianceId, "i"),
    FIELD(NewName, "n"),
    FIELD(NewShortName, "s"))

VANTREL_TYPE(UpdateAllianceSettingsInput, Object, nullptr,
    FIELD(Description, "d"),
    FIELD(ExtendedDescription, "e"),
    FIELD(RequiredMemberLevel, "r"),
    FIELD(NewMembersEnabled, "n"),
    FIELD(Language, "l"),
    FIELD(AcademyData, "a"))

VANTREL_TYPE(ChangeRankInput, Object, nullptr,
    FIELD(UserId, "u"),
    FIELD(RankId, "r"))

VANTREL_TYPE(AllianceAntigenRightsInput, Object, nullptr,
    FIELD(UserId, "u"),
    FIELD(CanUseAntigen, "c"))

VANTREL_TYPE(AllianceDiplomacyRightsInput, Object, nullptr,
    FIELD(UserId, "u"),
    FIELD(CanMakeDiplomaticDecisions, "d"))

VANTREL_TYPE(AllianceMemberStateInput, Object, nullptr,
    FIELD(UserId, "u"),
    FIELD(StateId, "s"),
    FIELD(StateComment, "c"))

VANTREL_TYPE(AllianceStatsRanksInput, Object, nullptr,
    FIELD(RankIds, "d"))

VANTREL_TYPE(SaveAlliancePermissionsInput, Object, nullptr,
    FIELD(PermissionByRank, "p"))

VANTREL_TYPE(AllianceSetPermissionsByUserIdInput, Object, nullptr,
    FIELD(PermissionByRank, "p"),
    FIELD(PermissionByUserId, "u"))

/// Calls `change` with the data of this member, and shows the new list of members. Skips the call if the member has
/// left the alliance meanwhile.
template <class Change>
static void EditMember(int64_t userId, Change change) {
    EditAlliance([&](UserEditGuard& user) {
        const auto& membership = user.Alliance().Membership();
        if (const auto member = membership.GetMember(userId)) change(*member);
        membership.MembersChanged.Enqueue();
    });
}

AllianceRenameCmd::AllianceRenameCmd(int64_t allianceId, const String& newName, const String& newShortName)
    : UserEditCmd("Alliance.Rename", MakeInput<AllianceRenameInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.NewName = newName;
                      input.NewShortName = newShortName;
                  })) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Checks if the player can change the alliance's name, its abbreviation or both. Only the leader can do this, and it
/// costs resources.
void AllianceRenameCmd::Validate(const UserReadGuard& user, const Ref<AllianceRenameInput>& input) {
    const auto& alliance = user.Alliance();
    if (input->NewName.IsNull() && input->NewShortName.IsNull())
        throw ClientLogicException(ErrorCode::Alliance_InvalidName, "Invalid alliance name or alliance short name.");
    if (!alliance.HasAlliance() || alliance.Id() != input->AllianceId || !alliance.IsAllianceLead())
        throw ClientLogicException(ErrorCode::Alliance_LowMemberRank, "User is not alliance owner.");
    if (!user.Resources().IsEnough(StaticData::Current()->AllianceData->RenamingPrice))
        throw ClientLogicException(ErrorCode::Alliance_NotEnoughResources, "Not enough resources.");
}

/// Sets the name and the abbreviation of the alliance, and the time of the last change. Does nothing if the player has
/// no alliance any more.
static void SetNames(AllianceWrapper& alliance, const String& name, const String& shortName,
                     std::optional<DateTime> time) {
    if (!alliance.HasAlliance()) return;
    alliance.SetName(name);
    alliance.SetShortName(shortName);
    alliance.SetLastRenameTime(time);
    alliance.OnChanged.Enqueue();
}

/// Shows the new names and takes the price before the server has answered. If `NewName` or `NewShortName` is null, the
/// alliance keeps the old one.
void AllianceRenameCmd::PreEdit(UserEditGuard& user, const Ref<AllianceRenameInput>& input) {
    auto& alliance = user.Alliance();
    const String oldName = alliance.Name(), oldShortName = alliance.ShortName();
    AddUndo([=, oldTime = alliance.LastRenameTime()](UserEditGuard& user) {
        SetNames(user.Alliance(), oldName, oldShortName, oldTime);
    });
    SetNames(alliance, input->NewName.IsNull() ? oldName : input->NewName,
             input->NewShortName.IsNull() ? oldShortName : input->NewShortName, AppModel::ServerTime().UtcNow());
    AddUndo(Payment::Pay(user, StaticData::Current()->AllianceData->RenamingPrice));
}

/// Creates the command to change settings of the alliance. Texts and `academyData` stay unchanged if they are null.
/// `newMembersEnabled` says if new members can join, and is used only if `description` is null. The settings screen
/// sends a description, but doesn't show whether new members can join. So the command then repeats the current value.
UpdateAllianceSettingsCmd::UpdateAllianceSettingsCmd(const String& description, const String& extendedDescription,
                                                     int32_t requiredMemberLevel, bool newMembersEnabled,
                                                     Language language, const Ref<AllianceAcademyData>& academyData)
    : AllianceCmd("Alliance.UpdateSettings", MakeInput<UpdateAllianceSettingsInput>([&](auto& input) {
                      input.Description = description;
                      input.ExtendedDescription = extendedDescription;
                      input.RequiredMemberLevel = requiredMemberLevel;
                      input.NewMembersEnabled = description.IsNull()
                                                    ? newMembersEnabled
                                                    : AppModel::ReadUser().Alliance().Membership().NewMembersEnabled();
                      input.Language = language;
                      input.AcademyData = academyData;
                  })) {}

/// Stores the changed settings after the server has accepted them. Settings that are null in the input stay unchanged.
void UpdateAllianceSettingsCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) {
        auto& alliance = user.Alliance();
        auto& membership = alliance.Membership();
        if (!input.Description.IsNull()) alliance.Appearance()->Description = input.Description;
        if (!input.ExtendedDescription.IsNull()) alliance.Appearance()->ExtendedDescription = input.ExtendedDescription;
        if (input.RequiredMemberLevel) membership.SetRequiredMemberLevel(*input.RequiredMemberLevel);
        if (input.Language) membership.SetLanguage(*input.Language);
        if (input.AcademyData) alliance.SetAcademyData(input.AcademyData);
        membership.SetNewMembersEnabled(input.NewMembersEnabled);
        alliance.OnChanged.Enqueue();
    });
}

/// Creates the command to change only the description. `NewMembersEnabled` can't be left out, so the request repeats
/// its current value.
UpdateAllianceDescriptionCmd::UpdateAllianceDescriptionCmd(const String& description)
    : AllianceCmd("Alliance.UpdateSettings", MakeInput<UpdateAllianceSettingsInput>([&](auto& input) {
                      input.Description = description;
                      input.NewMembersEnabled = AppModel::ReadUser().Alliance().Membership().NewMembersEnabled();
                  })) {}

void UpdateAllianceDescriptionCmd::OnOkPartial() {
    const auto& description = Request()->Value->Description;
    EditAlliance([&](UserEditGuard& user) {
        if (!description.IsNull()) user.Alliance().Appearance()->Description = description;
        user.Alliance().OnChanged.Enqueue();
    });
}

ChangeRankCmd::ChangeRankCmd(int64_t userId, AllianceMemberRankId rankId)
    : AllianceCmd("Alliance.ChangeRank", MakeInput<ChangeRankInput>([&](auto& input) {
                      input.UserId = userId;
                      input.RankId = rankId;
                  })) {}

/// Called if the server's answer contains the new list of members. The client also stores the player's own rank, and
/// the public data of each member contains a rank. This function updates both. An alliance has only one leader, so if
/// the player has made another member the leader, the player becomes a deputy.
void ChangeRankCmd::OnOkFull() {
    const auto& input = *Request()->Value;
    if (input.RankId == AllianceMemberRankId::Leader)
        EditAlliance([](UserEditGuard& user) {
            auto& alliance = user.Alliance();
            if (alliance.IsAllianceLead()) alliance.SetUserRankId(AllianceMemberRankId::Deputy);
            alliance.OnChanged.Enqueue();
        });
    AppModel::UserNotes().Update(input.UserId, [&](UserNote& note) { note.AllianceRankId = input.RankId; });
}

/// Called if the server's answer doesn't contain the new list of members. Changes the member's rank in the client's
/// list. An alliance has only one leader. So if the player has made another member the leader, the player becomes a
/// deputy.
void ChangeRankCmd::OnOkPartial() {
    using enum AllianceMemberRankId;
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) {
        const auto player = user.Alliance().CurrentMember();
        if (player && player->RankId == Leader && input.RankId == Leader) player->RankId = Deputy;
    });
    OnOkFull();  // changes the ranks that aren't in the list of members
    EditMember(input.UserId, [&](AllianceMember& member) {
        member.RankId = input.RankId;
        // Leaders and deputies can always use the towers' antigen. A lower number means a higher rank.
        const bool isLeaderOrDeputy = input.RankId <= Deputy;
        if (isLeaderOrDeputy) member.CanUseAntigen = true;
    });
}

/// Creates the command that sets whether a member can use the antigen in the alliance's towers. Antigen turns troops
/// into stronger mutants.
ChangeAllianceMemberAntigenUsageRightsCmd::ChangeAllianceMemberAntigenUsageRightsCmd(int64_t userId, bool canUseAntigen)
    : AllianceCmd("Alliance.AllowAntigenUsage", MakeInput<AllianceAntigenRightsInput>([&](auto& input) {
                      input.UserId = userId;
                      input.CanUseAntigen = canUseAntigen;
                  })) {}

void ChangeAllianceMemberAntigenUsageRightsCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditMember(input.UserId, [&](AllianceMember& member) { member.CanUseAntigen = input.CanUseAntigen; });
}

/// Creates the command that sets whether a member can decide about wars and other relations to alliances.
ChangeAllianceMemberDiplomacyDecisionsRightsCmd::ChangeAllianceMemberDiplomacyDecisionsRightsCmd(
    int64_t userId, bool canMakeDiplomaticDecisions)
    : AllianceCmd("Alliance.AllowDiplomacyDecisions", MakeInput<AllianceDiplomacyRightsInput>([&](auto& input) {
                      input.UserId = userId;
                      input.CanMakeDiplomaticDecisions = canMakeDiplomaticDecisions;
                  })) {}

void ChangeAllianceMemberDiplomacyDecisionsRightsCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditMember(input.UserId,
               [&](AllianceMember& member) { member.CanMakeDiplomaticDecision = input.CanMakeDiplomaticDecisions; });
}

/// Creates the command that sets a member's status, for example that the member prepares an attack. All members see it.
ChangeAllianceMemberStateCmd::ChangeAllianceMemberStateCmd(int64_t userId, AllianceMemberStateId stateId,
                                                           const String& comment)
    : AllianceCmd("ChangeAllianceStatus", MakeInput<AllianceMemberStateInput>([&](auto& input) {
                      input.UserId = userId;
                      input.StateId = stateId;
                      input.StateComment = comment;
                  })) {}

void ChangeAllianceMemberStateCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditMember(*input.UserId, [&](AllianceMember& member) {
        member.State = New<AllianceMemberState>();
        member.State->StateId = *input.StateId;
        member.State->StateComment = input.StateComment;
    });
}

ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd::ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd(
    const List<int32_t>& rankIds)
    : AllianceCmd("Alliance.AllowSeeTroopsStatistics",
                  MakeInput<AllianceStatsRanksInput>([&](auto& input) { input.RankIds = rankIds; })) {}

void ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Membership().SetRanksAllowedToSeeTroopsStats(Request()->Value->RankIds);
        user.Alliance().Membership().MembersChanged.Enqueue();
    });
}

SaveAlliancePermissionsCmd::SaveAlliancePermissionsCmd(const Dictionary<int32_t, int32_t>& permissionByRank)
    : AllianceCmd("Alliance.SavePermissions", MakeInput<SaveAlliancePermissionsInput>(
                                                  [&](auto& input) { input.PermissionByRank = permissionByRank; })) {}

void SaveAlliancePermissionsCmd::OnOkPartial() {
    EditAlliance(
        [&](UserEditGuard& user) { user.Alliance().Permissions().SetPermissions(Request()->Value->PermissionByRank); });
}

/// Creates the command that replaces the personal permissions of all members. Each value is a sum of
/// `AlliancePermissionType` flags.
AllianceSetPermissionsByUserIdCmd::AllianceSetPermissionsByUserIdCmd(
    const Dictionary<int64_t, int32_t>& permissionByUserId)
    : AllianceCmd("Alliance.SetPermissionsByUserId", MakeInput<AllianceSetPermissionsByUserIdInput>([&](auto& input) {
                      input.PermissionByUserId = permissionByUserId;
                  })) {}

/// Gives each of these permissions to the member `userId`, or takes it away if the member already has it. Returns the
/// new personal permissions of all members.
static Dictionary<int64_t, int32_t> TogglePermissions(int64_t userId, AlliancePermissionType permissions) {
    const auto oldPermissions = AppModel::ReadUser().Alliance().Permissions().PermissionsByUserId();
    auto newPermissions = oldPermissions ? Clone(oldPermissions) : Dictionary<int64_t, int32_t>::New();
    newPermissions.GetOrAdd(userId) ^= static_cast<int32_t>(permissions);  // inverts these flags
    return newPermissions;
}

AllianceSetPermissionsByUserIdCmd::AllianceSetPermissionsByUserIdCmd(int64_t userId, AlliancePermissionType permissions)
    : AllianceSetPermissionsByUserIdCmd(TogglePermissions(userId, permissions)) {}

void AllianceSetPermissionsByUserIdCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Permissions().SetPermissionsByUserId(Request()->Value->PermissionByUserId);
        user.Alliance().OnChanged.Enqueue();
    });
}

void SetMembersPermittedToReturnTowerTroopsCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Towers().SetMembersPermittedToReturnTowerTroops(Request()->Value);
    });
}

void SetMembersPermittedToReturnTowerTroopsFromSlots::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().Towers().SetMembersPermittedToReturnTowerTroopsFromSlots(Request()->Value);
    });
}

}
