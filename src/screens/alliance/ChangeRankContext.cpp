#include "screens/alliance/ChangeRankContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/Localized.h"
#include "viewmodel/Ask.h"
#include "viewmodel/BlockScreenDuring.h"

namespace vantrel {

VANTREL_TYPE(RankListItemContext, Context, FIELD(RankText), FIELD(RankId), FIELD(IsSelected), METHOD(OnSelect))
VANTREL_TYPE(ChangeRankContext, PopupContextBase, FIELD(Ranks), METHOD(Apply))

using Rank = AllianceMemberRankId;

List<Rank> RankListItemContext::GetAll() {
    return {Rank::Leader, Rank::Deputy, Rank::Procurator, Rank::Elite, Rank::Diplomat, Rank::Attacker,
            Rank::Intelligence, Rank::Defender, Rank::Staff, Rank::Recruit, Rank::Trainee};
}

void RankListItemContext::Set(const Params& params) {
    _params = params;
    RankId.Set(params.Rank);
    RankText.Set(AllianceInfoHelper::GetRankName(params.Rank));
    IsSelected.Set(params.IsSelected);
}

/// Lists the ranks that the player is allowed to give, and marks the current rank of the member.
void ChangeRankContext::Set() {
    const auto ownRank = AppModel::ReadUser().Alliance().UserRankId();
    auto items = List<RankListItemContext::Params>::New();
    for (const auto rank : RankListItemContext::GetAll()) {
        // Only the leader and deputies can open this popup. Deputies can only give ranks below their own. Lower ranks
        // have higher numbers.
        const bool isAllowed = ownRank != Rank::Deputy || rank > Rank::Deputy;
        if (isAllowed) items.Add({rank, rank == CurrentState()->Rank, {this, &ChangeRankContext::SelectRank}});
    }
    Ranks->Set(items);
}

void ChangeRankContext::SelectRank(Rank rank) {
    CurrentState()->Rank = rank;
    for (int32_t i = 0; i < Ranks->Count(); ++i) (*Ranks)[i]->IsSelected.Set((*Ranks)[i]->Rank() == rank);
}

/// Gives the member the selected rank. Only the leader can make another member the new leader, and must confirm this.
/// Trainees and inactive members can't become the leader.
void ChangeRankContext::Apply() {
    auto changeRank = DoLater(New<ChangeRankCmd>(CurrentState()->UserId, CurrentState()->Rank),
                              {this, &ChangeRankContext::ClosePopup});
    const bool isNewLeader = CurrentState()->Rank == Rank::Leader;
    if (!isNewLeader) return changeRank();
    const auto user = AppModel::ReadUser();
    const auto member = user.Alliance().Membership().Members().FirstOrDefault(
        [&](const auto& each) { return each->UserId == CurrentState()->UserId; });
    if (member && member->RankId == Rank::Trainee) return ShowMessage("errorCodes-trialPeriod");
    if (member && !user.Alliance().Activity().IsActiveAllianceMember(*member)) {
        ClosePopup();
        return ShowMessage("popup-clanShutdown-can-not-promote-inactive-user");
    }
    // The player may have begun to dissolve the alliance. A change of the leader stops this. Only the leader can cancel
    // the dissolution, so cancel it before the player loses this rank.
    if (user.Alliance().DeletionInProgress())
        changeRank = [changeRank, id = *user.Alliance().UserAllianceId()] {
            BlockScreenDuring(New<CancelDeleteAllianceCmd>(id))->IfOk([changeRank] { changeRank(); })->Execute();
        };
    vantrel::Ask(Warning(Localized("popup-changeRank-changeLeaderConfirmation")), changeRank);
}

}
