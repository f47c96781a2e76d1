#include "model/alliance/AllianceSettingsCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/UserNoteManager.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

VANTREL_TYPE(UpdateAllianceSettingsInput, Object,
    FIELD(Description, "d"),
    FIELD(ExtendedDescription, "e"),
    FIELD(RequiredMemberLevel, "r"),
    FIELD(NewMembersEnabled, "n"),
    FIELD(Language, "l"),
    FIELD(AcademyData, "a"))

VANTREL_TYPE(ChangeRankInput, Object,
    FIELD(UserId, "u"),
    FIELD(RankId, "r"))

VANTREL_TYPE(SaveAlliancePermissionsInput, Object,
    FIELD(PermissionByRank, "p"))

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
    EditAlliance([&](UserEditGuard& user) {
        const auto& membership = user.Alliance().Membership();
        if (const auto member = membership.GetMember(input.UserId)) {
            member->RankId = input.RankId;
            // Leaders and deputies can always use the towers' antigen. A lower number means a higher rank.
            const bool isLeaderOrDeputy = input.RankId <= Deputy;
            if (isLeaderOrDeputy) member->CanUseAntigen = true;
        }
        membership.MembersChanged.Enqueue();
    });
}

SaveAlliancePermissionsCmd::SaveAlliancePermissionsCmd(const Dictionary<int32_t, int32_t>& permissionByRank)
    : AllianceCmd("Alliance.SavePermissions", MakeInput<SaveAlliancePermissionsInput>(
                                                  [&](auto& input) { input.PermissionByRank = permissionByRank; })) {}

void SaveAlliancePermissionsCmd::OnOkPartial() {
    EditAlliance(
        [&](UserEditGuard& user) { user.Alliance().Permissions().SetPermissions(Request()->Value->PermissionByRank); });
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
