#include "extras/commands/AllianceCommands.h"

#include <cstdint>
#include <optional>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/UndoStep.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(AddAllianceMobilizerInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(MobilizersCount, "c"))

AddAllianceMobilizerCmd::AddAllianceMobilizerCmd(int64_t allianceId, int32_t mobilizersCount)
    : UserEditCmd("Alliance.AddMobilizer", MakeInput<AddAllianceMobilizerInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.MobilizersCount = mobilizersCount;
                  })) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Mobilizers are rewards that players can give to their alliance. For every `MobilizersNeededForUpgrade` mobilizers,
/// the alliance can have one more member, but at most `MaxMembersAddedByMobilizers` more. Checks if the player has as
/// many mobilizers as `input` gives away. Also checks that the alliance doesn't get more than it can use.
void AddAllianceMobilizerCmd::Validate(const UserReadGuard& user, const Ref<AddAllianceMobilizerInput>& input) {
    const auto& rules = *StaticData::Current()->AllianceData;
    if (user.Alliance().UserAllianceId() != input->AllianceId)
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, "User is not in alliance");
    const int64_t maxMobilizers = int64_t{rules.MaxMembersAddedByMobilizers} * rules.MobilizersNeededForUpgrade;
    const int64_t receivedMobilizers = AppModel::AllianceNotes()[input->AllianceId]->MobilizersAddedCount;
    if (receivedMobilizers + input->MobilizersCount > maxMobilizers)
        throw ClientLogicException(ErrorCode::Alliance_MembersLimitReached, "Alliance members limit reached");
    if (user.Alliance().MobilizersCount() < input->MobilizersCount)
        throw ClientLogicException(ErrorCode::Alliance_NoMobilizers, "User has not enough mobilizers");
}

static void AddMobilizers(UserEditGuard& user, int32_t count) {
    user.Alliance().SetMobilizersCount(user.Alliance().MobilizersCount() + count);
    user.Alliance().OnChanged.Enqueue();
}

void AddAllianceMobilizerCmd::PreEdit(UserEditGuard& user, const Ref<AddAllianceMobilizerInput>& input) {
    AddMobilizers(user, -input->MobilizersCount);
    AddUndo([count = input->MobilizersCount](UserEditGuard& user) { AddMobilizers(user, count); });
}

AllianceBonusesWindowShownCmd::AllianceBonusesWindowShownCmd() : UserEditCmd("Alliance.AllianceBonusesWindowShown") {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AllianceBonusesWindowShownCmd::PreEdit(UserEditGuard& user) {
    AddUndo(Change(*user.ConstructionData(), &ConstructionData::AllianceBonusWindowShownToday, true));
}

VANTREL_TYPE(UpdateCityPermissionsInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(UserId, "u"),
    FIELD(CanPerformCityOperations, "p"))

VANTREL_TYPE(BuyAllianceResourcePackInput, Object,
    FIELD(Price, "r"),
    FIELD(Type, "t"))

UpdateCityPermissionsCmd::UpdateCityPermissionsCmd(int64_t allianceId, int64_t userId, bool canPerformCityOperations)
    : AllianceCmd("Alliance.UpdateCityPermissions", MakeInput<UpdateCityPermissionsInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.UserId = userId;
                      input.CanPerformCityOperations = canPerformCityOperations;
                  })) {}

/// The server has allowed or forbidden the member to manage the city. Stores this in the client's data.
void UpdateCityPermissionsCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) {
        auto& city = user.Alliance().City();
        city.SetCityPermission(input.UserId, input.CanPerformCityOperations);
        user.Alliance().OnChanged.Enqueue();
        city.OnChanged.Enqueue();
    });
}

BuyAllianceResourcePackCmd::BuyAllianceResourcePackCmd(const Resources& price, AllianceResourcePackType type)
    : CityPurchaseCmd(Payment(FirebaseItemCategory::AllianceResourcePack), "BuyAllianceResourcePack",
                      MakeInput<BuyAllianceResourcePackInput>([&](auto& input) {
                          input.Price = price.Clone();
                          input.Type = type;
                      })) {}

/// Checks if the player can buy this resource pack, which gives cash or technology points to the alliance. Packs have
/// no id, so the price and the type identify the pack.
void BuyAllianceResourcePackCmd::Validate(const UserReadGuard& user, const Ref<BuyAllianceResourcePackInput>& input) {
    ValidateAllianceCity(user, /*startsUpgrade=*/false);
    if (!StaticData::Current()->AllianceCityData->GetResourcePack(*input->Price, input->Type))
        throw ClientLogicException(ErrorCode::AllianceCity_ResourcePackNotFound, "Resource pack not found");
    _payment.Require(user, input->Price, "Not enough resources");
}

CancelAllianceRequestCmd::CancelAllianceRequestCmd(int64_t allianceId)
    : UserEditCmd("Alliance.CancelRequest", allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
}

void CancelAllianceRequestCmd::PreEdit(UserEditGuard& user, const int64_t& allianceId) {
    if (const auto request = user.Alliance().RemoveUserRequest(allianceId))
        AddUndo([request](UserEditGuard& user) { user.Alliance().AddUserRequest(request); });
}

VANTREL_TYPE(AllianceRenameInput, Object,
    FIELD(AllianceId, "i"),
    FIELD(NewName, "n"),
    FIELD(NewShortName, "s"))

VANTREL_TYPE(AllianceAntigenRightsInput, Object,
    FIELD(UserId, "u"),
    FIELD(CanUseAntigen, "c"))

VANTREL_TYPE(AllianceDiplomacyRightsInput, Object,
    FIELD(UserId, "u"),
    FIELD(CanMakeDiplomaticDecisions, "d"))

VANTREL_TYPE(AllianceMemberStateInput, Object,
    FIELD(UserId, "u"),
    FIELD(StateId, "s"),
    FIELD(StateComment, "c"))

VANTREL_TYPE(AllianceStatsRanksInput, Object, FIELD(RankIds, "d"))

VANTREL_TYPE(AllianceSetPermissionsByUserIdInput, Object,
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

VANTREL_TYPE(VisitAllianceMembersOutput, Object,
    FIELD(Id, "i"),
    FIELD(MapPos, "m"))

VisitAllianceMembersCmd::VisitAllianceMembersCmd(const Ref<const AllianceNote>& alliance)
    : GameCmd("VisitAllianceMembers", alliance->Id) {
    Request()->SetSegment(alliance->SegmentId);
}

}
