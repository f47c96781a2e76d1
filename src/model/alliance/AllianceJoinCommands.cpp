#include "model/alliance/AllianceJoinCommands.h"

#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/UserAllianceData.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(CreateAllianceInput, Object,
    FIELD(Name, "n"),
    FIELD(ShortName, "s"),
    FIELD(Flag, "f"))

VANTREL_TYPE(CreateAllianceOutput, Object,
    FIELD(AllianceId, "i"),
    FIELD(AllianceNote, "n"))

VANTREL_TYPE(AddAllianceRequestInput, Object,
    FIELD(AllianceId, "a"))

VANTREL_TYPE(AddAllianceRequestOutput, Object,
    FIELD(AllianceRequest, "r"),
    FIELD(AllianceMember, "m"))

VANTREL_TYPE(LeaveAllianceOutput, Object,
    FIELD(DeletionTime, "t"))

VANTREL_TYPE(AllianceJoinAcademyInput, Object,
    FIELD(AllianceId, "i"))

VANTREL_TYPE(AllianceJoinRandomAcademyOutput, Object,
    FIELD(AllianceId, "a"))

VANTREL_TYPE(AllianceRespondJoinAcademyInput, Object,
    FIELD(Cancelled, "c"))

static int32_t SegmentOf(int64_t allianceId) { return AppModel::AllianceNotes()[allianceId]->SegmentId; }

static void ReportJoined(int64_t allianceId) {
    AppModel::Advertising().Report(EAdvertisingEvent::JoinOrCreateAlliance);
    AppModel::Advertising().FirebaseJoinGroup(allianceId);
}

/// Creates the command that founds an alliance. `shortName` is an abbreviation of the name.
CreateAllianceCmd::CreateAllianceCmd(const String& name, const String& shortName, const String& flag)
    : UserEditCmd("CreateAlliance", MakeInput<CreateAllianceInput>([&](auto& input) {
                      input.Name = name;
                      input.ShortName = shortName;
                      input.Flag = flag;
                  })),
      _payment(FirebaseItemCategory::CreateAlliance) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Checks if the player can found an alliance. The player must not be in an alliance yet, needs a minimum level, and
/// pays gold. The server's settings can also require an abbreviation of the name, and a consulate in the player's base.
void CreateAllianceCmd::Validate(const UserReadGuard& user, const Ref<CreateAllianceInput>& input) {
    const auto& settings = *Features()->Alliance;
    const auto& rules = *StaticData::Current()->AllianceData;
    if (String::IsNullOrWhiteSpace(input->Name))
        throw ClientLogicException(ErrorCode::Alliance_InvalidName, "Invalid alliance name");
    constexpr int32_t MaxShortNameLength = 3;
    if (settings.ShortNamesEnabled &&
        (String::IsNullOrWhiteSpace(input->ShortName) || Utf16::Length(input->ShortName.Trim()) > MaxShortNameLength))
        throw ClientLogicException(ErrorCode::Alliance_InvalidShortName, "Invalid alliance short name");
    if (user.Experience().Level() < rules.MinimumOwnerLevel)
        throw ClientLogicException(ErrorCode::Generic_InsufficientUserLevel,
                                   "Insufficient user level to create alliance");
    if (settings.AllianceNeedConsulate && !user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdConsulate))
        throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "User should have consulate to create alliance");
    if (user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Alliance_UserAlreadyInAlliance, "User is already in alliance");
    _payment.Require(user, Resources::FromGoldMoney(static_cast<double>(rules.AllianceCreationGoldMoneyPrice)),
                     "Not enough gold money to create alliance");
}

void CreateAllianceCmd::Edit(UserEditGuard& user, const Ref<CreateAllianceInput>&,
                             const Ref<CreateAllianceOutput>& output) {
    user.Alliance().SetUserAllianceId(output->AllianceId);
    user.Alliance().SetUserRankId(AllianceMemberRankId::Leader);
    _payment.Pay(user);
}

void CreateAllianceCmd::Finish(UserEditGuard& user, const Ref<CreateAllianceInput>&,
                               const Ref<CreateAllianceOutput>& output) {
    if (output->AllianceNote) AppModel::AllianceNotes().Update(output->AllianceNote);
    user.GlobalEvents().TryRefreshUpcomingGlobalEvents();
    AppModel::Advertising().Report(EAdvertisingEvent::JoinOrCreateAlliance);
    _payment.Report();
}

AddAllianceRequestCmd::AddAllianceRequestCmd(int64_t allianceId)
    : GameCmd("Alliance.AddRequest",
              MakeInput<AddAllianceRequestInput>([&](auto& input) { input.AllianceId = allianceId; })),
      _allianceId(allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
    Request()->SetSegment(SegmentOf(allianceId));
}

/// Adds the request to join the alliance to the player's list, before the command sends it to the server. Returns true
/// if there is nothing to send, because the player has already asked this alliance.
bool AddAllianceRequestCmd::OnStarting() {
    // If this command object is executed again, don't search the list for an earlier request. The search could find the
    // request that this command has added itself, and then nothing would be sent.
    if (_isRequestAdded) return false;
    _isRequestAdded = true;
    const auto user = AppModel::EditUser();
    auto& alliance = user.Alliance();
    if (alliance.UserAllianceRequests().Any([&](const auto& request) { return request->AllianceId == _allianceId; }))
        return true;
    const auto request = New<UserAllianceRequest>();
    request->AllianceId = _allianceId;
    request->Date = AppModel::ServerTime().UtcNow();
    alliance.AddUserRequest(request);
    alliance.OnChanged.Enqueue();
    return false;
}

/// The server has refused the request to join the alliance. Removes it from the player's list.
void AddAllianceRequestCmd::OnError(const Ref<FaultDto>& faultDto) {
    if (const auto user = WaitForUser(); user.Alliance().RemoveUserRequest(_allianceId))
        user.Alliance().OnChanged.Enqueue();
    GameCmd::OnError(faultDto);
}

/// The server has accepted the request to join the alliance. Replaces the request in the player's list by the server's
/// version. Some alliances accept everybody, so the answer can also say that the player is already a member.
void AddAllianceRequestCmd::OnOk(const Ref<AddAllianceRequestOutput>& output) {
    if (!output) return;
    const auto user = WaitForUser();
    auto& alliance = user.Alliance();
    alliance.RemoveUserRequest(_allianceId);
    if (output->AllianceRequest) alliance.AddUserRequest(output->AllianceRequest);
    if (output->AllianceMember) {
        alliance.SetUserAllianceId(_allianceId);
        alliance.SetUserRankId(AllianceMemberRankId::Recruit);  // the rank of new members
        user.GlobalEvents().TryRefreshUpcomingGlobalEvents();  // some announced events depend on the alliance
    }
}

AcceptAllianceInvitationCmd::AcceptAllianceInvitationCmd(int64_t allianceId)
    : UserEditCmd("Alliance.AcceptInvitation", allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AcceptAllianceInvitationCmd::Validate(const UserReadGuard& user, const int64_t& allianceId) {
    if (user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Alliance_UserAlreadyInAlliance, "User already in alliance");
    const auto invitations = user.Alliance().UserAllianceInvitations();
    if (!invitations.Any([&](const auto& invitation) { return invitation->AllianceId == allianceId; }))
        throw ClientLogicException(ErrorCode::Alliance_InvitationNotFound, "Alliance invitation not found.");
}

void AcceptAllianceInvitationCmd::Finish(UserEditGuard& user, const int64_t& allianceId) {
    user.Notifications().Enqueue(New<AllianceInvitationAcceptedNotification>());
    ReportJoined(allianceId);
}

DeclineAllianceInvitationCmd::DeclineAllianceInvitationCmd(int64_t allianceId)
    : UserEditCmd("Alliance.DeclineInvitation", allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
}

/// Removes the invitation from the player's list before the server has answered.
void DeclineAllianceInvitationCmd::PreEdit(UserEditGuard& user, const int64_t& allianceId) {
    const auto invitation = user.Alliance().RemoveUserInvitation(allianceId);
    if (!invitation) return;
    user.Alliance().OnChanged.Enqueue();
    AddUndo([invitation](UserEditGuard& user) {
        user.Alliance().AddUserInvitation(invitation);
        user.Alliance().OnChanged.Enqueue();
    });
}

LeaveAllianceCmd::LeaveAllianceCmd(int64_t allianceId) : GameCmd("LeaveAlliance", allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
    Request()->SetSegment(SegmentOf(allianceId));
}

/// Stores that the player has left the alliance. If the player is the leader, the server will delete the alliance after
/// some time. Until then, the leader stays a member.
void LeaveAllianceCmd::OnOk(const Ref<LeaveAllianceOutput>& output) {
    const auto user = WaitForUser();
    auto& alliance = user.Alliance();
    if (!alliance.IsAllianceLead()) {
        alliance.SetUserAllianceId(std::nullopt);
        alliance.SetUserRankId(std::nullopt);
        user.GlobalEvents().TryRefreshUpcomingGlobalEvents();  // some announced events depend on the alliance
    } else if (alliance.HasAlliance()) {
        alliance.SetDeletion(/*inProgress=*/true, output ? output->DeletionTime : std::nullopt);
        alliance.OnChanged.Enqueue();
    }
}

CancelDeleteAllianceCmd::CancelDeleteAllianceCmd(int64_t allianceId) : GameCmd("CancelDeleteAlliance", allianceId) {
    EventCategory = vantrel::EventCategory::Alliance;
    Request()->SetSegment(SegmentOf(allianceId));
}

void CancelDeleteAllianceCmd::OnOk() {
    EditAlliance(Request()->Dto, [](UserEditGuard& user) {
        user.Alliance().SetDeletion(/*inProgress=*/false, std::nullopt);
        user.Alliance().OnChanged.Enqueue();
    });
}

AllianceJoinAcademyCmd::AllianceJoinAcademyCmd(const Ref<const AllianceNote>& alliance)
    : GameCmd("Alliance.JoinAcademy",
              MakeInput<AllianceJoinAcademyInput>([&](auto& input) { input.AllianceId = alliance->Id; })),
      _allianceId(alliance->Id) {
    EventCategory = vantrel::EventCategory::Alliance;
    Request()->SetSegment(alliance->SegmentId);
}

void AllianceJoinAcademyCmd::OnOk() { ReportJoined(_allianceId); }

AllianceJoinRandomAcademyCmd::AllianceJoinRandomAcademyCmd() : UserEditCmd("Alliance.JoinRandomAcademy") {
    EventCategory = vantrel::EventCategory::Alliance;
}

void AllianceJoinRandomAcademyCmd::Edit(UserEditGuard&, const Ref<AllianceJoinRandomAcademyOutput>& output) {
    if (output && output->AllianceId) ReportJoined(*output->AllianceId);
}

AllianceRespondJoinAcademyCmd::AllianceRespondJoinAcademyCmd(bool cancelled)
    : GameCmd("Alliance.RespondJoinAcademy",
              MakeInput<AllianceRespondJoinAcademyInput>([&](auto& input) { input.Cancelled = cancelled; })) {}

void AllianceRespondJoinAcademyCmd::OnOk() {
    WaitForUser().Alliance().SetLastJoinAcademyAskTime(AppModel::ServerTime().UtcNow());
}

}
