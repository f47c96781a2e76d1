#include "screens/alliance/AllianceRightsContexts.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/messages/Message.h"
#include "model/messages/SendAllianceMessageCmd.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(PermissionContext, Context,
    FIELD(PermissionName), FIELD(HasPermission), FIELD(IsModifier), METHOD(OnClick))
VANTREL_TYPE(RankPermissionsItemContext, Context,
    FIELD(Rank), FIELD(ShowPermissions), FIELD(Permissions), METHOD(OnItemClickHandler))
VANTREL_TYPE(RankPermissionsListContext, FormContextBase,
    FIELD(PermissionsItems), FIELD(ScrollToIndex), FIELD(Trigger), METHOD(OnShowHelperWizardClick))
VANTREL_TYPE(MemberPermissionListItemContext, AllianceMembersListItemContext,
    FIELD(HasPermission), FIELD(ShowPermissionChecker), METHOD(OnCheckClick))
VANTREL_TYPE(TowerTroopsPermissionsContext, FormContextBase, FIELD(Members), METHOD(OnSaveChanges))

using Rank = AllianceMemberRankId;
using Right = AlliancePermissionType;

static const char* GetNameKey(Right right) {
    switch (right) {
    case Right::AllianceCity: return "forms-rankPermissionsListForm-permmissionTypeItem-ImprovementClanCity";
    case Right::Antigen: return "forms-rankPermissionsListForm-permmissionTypeItem-CanUseAntigen";
    case Right::ChatModerator: return "forms-rankPermissionsListForm-permmissionTypeItem-CanModerateChat";
    case Right::Statistics: return "forms-rankPermissionsListForm-permmissionTypeItem-CanSeeStatisctics";
    case Right::AttackHelpRequests: return "forms-rankPermissionsListForm-permmissionTypeItem-AttackHelpRequests";
    case Right::CooperativeAttackInitiation:
        return "forms-rankPermissionsListForm-permmissionTypeItem-CooperativeAttackInitiation";
    case Right::SetPermissions: return "forms-rankPermissionsListForm-permmissionTypeItem-deputy-SetPermissions";
    case Right::RemoveMembers: return "forms-rankPermissionsListForm-permmissionTypeItem-deputy-RemoveMembers";
    default: return "";
    }
}

void PermissionContext::Set(const State& state) {
    _state = state;
    HasPermission.Set(state.HasPermission);
    IsModifier.Set(state.IsModifier);
    PermissionName.SetLocalizedValue(GetNameKey(state.PermissionType));
}

void PermissionContext::OnClick() {
    if (!IsModifier) return;
    HasPermission.Set(!HasPermission);
    _state.OnChange();
}

void RankPermissionsItemContext::Set(const Params& params) {
    _params = params;
    Rank.Set(AllianceInfoHelper::GetRankName(params.RankId));
    Permissions->Set(params.Permissions);
}

void RankPermissionsItemContext::OnItemClickHandler() {
    ShowPermissions.Set(!ShowPermissions);
    if (ShowPermissions) _params.OnOpened(_params.RankId);
}

int32_t RankPermissionsItemContext::GetMask() const {
    int32_t mask = 0;
    for (int32_t i = 0; i < Permissions->Count(); ++i)
        if (const auto permission = (*Permissions)[i]; permission->HasPermission)
            mask |= static_cast<int32_t>(permission->Type());
    return mask;
}

void RankPermissionsListContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-ranksPermissions-formTtile");
}

void RankPermissionsListContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// Returns the permissions (`Right`) that members with this rank can have. Trainees, who have the lowest rank, can't
/// start joint attacks. The server can add permissions for some ranks.
static List<Right> GetRights(Rank rank) {
    auto rights = List<Right>{Right::Statistics, Right::Antigen, Right::ChatModerator, Right::AllianceCity,
                              Right::AttackHelpRequests};
    if (CooperativeAttackRules::IsEnabled() && rank != Rank::Trainee) rights.Add(Right::CooperativeAttackInitiation);
    if (const auto& additionalRights = StaticData::Current()->AllianceData->AvailablePermissionsByRank)
        for (const auto& [right, ranks] : additionalRights)
            if (ranks && ranks.Contains(static_cast<int32_t>(rank)) && !rights.Contains(Right{right}))
                rights.Add(Right{right});
    return rights;
}

/// Lists all ranks with their permissions. The leader can change the permissions. Deputies can change permissions only
/// if they have the right `SetPermissions`.
void RankPermissionsListContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveUnlessMember(user)) return;
    if (IsBusy || _mustSaveAgain) return;  // don't overwrite changes that the player has just made
    const auto& alliance = user.Alliance();
    const auto& permissions = alliance.Permissions();
    const auto ownRank = alliance.UserRankId();
    const bool isLeader = ownRank == Rank::Leader;
    const bool canChangeRights =
        isLeader || (ownRank == Rank::Deputy && permissions.HasPermission(Rank::Deputy, Right::SetPermissions));
    const Action<> save{this, &RankPermissionsListContext::Save};
    auto rows = List<RankPermissionsItemContext::Params>::New();
    for (const auto rank : RankListItemContext::GetAll()) {
        // The permissions of the leader can't be changed. Only the leader can change the permissions of the deputies.
        const bool isChangeable = canChangeRights && rank != Rank::Leader && (rank != Rank::Deputy || isLeader);
        rows.Add(
            {rank,
             GetRights(rank).Select([&](Right right) {
                 return PermissionContext::State{right, permissions.HasPermission(rank, right), isChangeable, save};
             }),
             {this, &RankPermissionsListContext::OnOpened}});
    }
    PermissionsItems->Set(rows);
}

/// Called when the player has expanded a rank. Scrolls to this rank and collapses the others.
void RankPermissionsListContext::OnOpened(Rank rank) {
    for (int32_t i = 0; i < PermissionsItems->Count(); ++i)
        if ((*PermissionsItems)[i]->RankId() == rank)
            ScrollToIndex.Set(i);
        else
            (*PermissionsItems)[i]->ShowPermissions.Set(false);
    Trigger.Set();  // tells the view to scroll now
}

void RankPermissionsListContext::OnShowHelperWizardClick() { SupportUtility::OpenKnowledgeBase(); }

/// Sends the permissions of all ranks to the server. Called whenever the player has changed a permission.
void RankPermissionsListContext::Save() {
    // `IsBusy` is true while an earlier request is running. Only one request can run at a time, so `OnSaved` calls this
    // function again when the earlier request has finished. If that request fails, the new change is lost, too.
    if (IsBusy) {
        _mustSaveAgain = true;
        return;
    }
    _mustSaveAgain = false;
    auto byRank = Dictionary<int32_t, int32_t>::New();
    for (int32_t i = 0; i < PermissionsItems->Count(); ++i) {
        const auto item = (*PermissionsItems)[i];
        byRank.Set(static_cast<int32_t>(item->RankId()), item->GetMask());
    }
    Do(New<SaveAlliancePermissionsCmd>(byRank)->IfError([self = Ref(this)] { self->_mustSaveAgain = false; }));
}

void RankPermissionsListContext::OnSaved() {
    if (IsBusy) return;
    if (_mustSaveAgain)
        AppViewModel::CallOnNextFrame([self = Ref(this)] { self->Save(); }, "RankPermissionsListContext");
    else
        MarkAsDirty();  // shows the old permissions again if the server has refused the changes
}

int64_t MemberPermissionListItemContext::KeyOf(const Params& params) { return params.Member.Member->UserId; }

void MemberPermissionListItemContext::Set(const UserReadGuard& user, const Params& params) {
    if (!_member) HasPermission.Set(params.HasPermission);  // later refreshes must not overwrite the player's choice
    Set(user, params.Member);
    ShowPermissionChecker.Set(params.Member.Member->RankId != Rank::Leader);
}

int64_t MemberPermissionListItemContext::MemberId() const { return _member->UserId; }

void TowerTroopsPermissionsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().MembersChanged);
}

/// Several members can send troops to defend a tower of their alliance, and each of them uses a slot. There are two
/// permissions for sending the troops of others home: one for all troops that can only attack, because they don't help
/// the defence, and one for the troops in a single slot. Lists the members, and marks those who have the permission
/// that the screen's state selects.
void TowerTroopsPermissionsContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const bool isForWholeTower = NotEmptyState()->IsReturnAttackPermissions;
    TitleText.SetLocalizedValue(isForWholeTower ? "forms-towerTroopsPermissionsForm-formTitle"
                                                : "forms-towerTroopsPermissionsForm-returnTroopsFromSlot-formTitle");
    if (AllianceInfoHelper::LeaveUnlessMember(user) || !alliance.HasAlliance()) return;
    const auto permittedIds = isForWholeTower ? alliance.Towers().MembersPermittedToReturnTowerTroops()
                                              : alliance.Towers().MembersPermittedToReturnTowerTroopsFromSlots();
    auto members = alliance.Membership().Members().ToList();
    members.Sort([](const auto& a, const auto& b) { return a->RankId < b->RankId; });
    Members->Set(user, members.Select([&](const auto& member) {
        return MemberPermissionListItemContext::Params{{member, alliance.Id()},
                                                       permittedIds && permittedIds.Contains(member->UserId)};
    }));
}

/// Saves which members may send troops of others home from the alliance's towers, and returns to the previous screen.
/// The screen's state selects one of two permissions: for all troops in a tower that can only attack, or for the troops
/// in a single slot. A slot contains the troops of one member.
void TowerTroopsPermissionsContext::OnSaveChanges() {
    auto permittedIds = List<int64_t>::New();
    for (int32_t i = 0; i < Members->Count(); ++i)
        if (const auto member = (*Members)[i]; member->HasPermission) permittedIds.Add(member->MemberId());
    const auto goBack = [] { AppViewModel::Forms()->OpenPrevious(); };
    const bool isForWholeTower = CurrentState->IsReturnAttackPermissions;
    if (isForWholeTower)
        Do(New<SetMembersPermittedToReturnTowerTroopsCmd>(permittedIds), goBack);
    else
        Do(New<SetMembersPermittedToReturnTowerTroopsFromSlots>(permittedIds), goBack);
}

}
