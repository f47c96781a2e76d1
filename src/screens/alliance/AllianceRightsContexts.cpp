#include "screens/alliance/AllianceRightsContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceBonusCommands.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/SendAllianceMessageCmd.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceDialogs.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/AllianceInfoHelper.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(PermissionContext, SimpleContext, "Assets.Mobile.ViewModel.Forms.AllianceMembers.PermissionContext",
    FIELD(PermissionName), FIELD(HasPermission), FIELD(IsModifier), METHOD(OnClick))
VANTREL_TYPE(RankPermissionsItemContext, SimpleContext,
    "Assets.Mobile.ViewModel.Forms.AllianceMembers.RankPermissionsItemContext",
    FIELD(Rank), FIELD(ShowPermissions), FIELD(Permissions), METHOD(OnItemClickHandler))
VANTREL_TYPE(RankPermissionsListContext, FormContextBase,
    "Assets.Mobile.ViewModel.Forms.AllianceMembers.RankPermissionsListContext", FIELD(PermissionsItems), FIELD(ScrollToIndex), FIELD(Trigger),
    METHOD(OnShowHelperWizardClick))
VANTREL_TYPE(MemberPermissionListItemContext, AllianceMembersListItemContext,
    "Assets.Mobile.ViewModel.Forms.AllianceMembers.MemberPermissionListItemContext",
    FIELD(PermissiontSet), FIELD(ShowPermissionChecker), METHOD(OnCheckClick))
VANTREL_TYPE(TowerTroopsPermissionsContext, FormContextBase,
    "Assets.Mobile.ViewModel.Forms.AllianceMembers.TowerTroopsPermissionsContext", FIELD(Members), METHOD(OnSaveChanges))
VANTREL_TYPE(RankListItemContext, SimpleContext, "Assets.Mobile.ViewModel.Forms.AllianceMembers.RankListItemContext",
    FIELD(RankText), FIELD(RankId), FIELD(IsSelected), METHOD(OnSelect))
VANTREL_TYPE(ChangeRankContext, PopupContextBase, "Assets.Mobile.ViewModel.Popups.ChangeRankContext",
    FIELD(Ranks), METHOD(Apply))
VANTREL_TYPE(AllianceBroadcastMessageContext, FormContextBase,
    "Assets.Mobile.ViewModel.Forms.Embassy.AllianceBroadcastMessageContext",
    FIELD(AllianceNote), FIELD(Messages), FIELD(TextMessageToSend), FIELD(AvailableMessageCount), FIELD(Ranks), METHOD(OnSend))
VANTREL_TYPE(AllianceSettingsContext, FormContextBase, "Assets.Mobile.ViewModel.Forms.Embassy.AllianceSettingsContext",
    FIELD(DescriptionText), FIELD(RequiredLevel), FIELD(MinLevelValue), FIELD(MaxLevelValue), FIELD(Languages),
    FIELD(MembersCurrentCount), FIELD(MembersMaxCurrent), FIELD(AcademyPlacesAvailable), FIELD(ShowIncreaseButton),
    METHOD(SaveSettings), METHOD(IncreaseMembersCapacity), METHOD(SetMembersCredentials))

using Rank = AllianceMemberRankId;
using Right = AlliancePermissionType;

/// From the leader down.
static constexpr Rank AllRanks[] = {Rank::Leader,       Rank::Deputy,   Rank::Procurator, Rank::Elite,   Rank::Diplomat, Rank::Attacker,
                                    Rank::Intelligence, Rank::Defender, Rank::Staff,      Rank::Recruit, Rank::Trainee};

static const char* NameKeyOf(Right right) {
    switch (right) {
        case Right::AllianceCity: return "forms-rankPermissionsListForm-permmissionTypeItem-ImprovementClanCity";
        case Right::Antigen: return "forms-rankPermissionsListForm-permmissionTypeItem-CanUseAntigen";
        case Right::ChatModerator: return "forms-rankPermissionsListForm-permmissionTypeItem-CanModerateChat";
        case Right::Statistics: return "forms-rankPermissionsListForm-permmissionTypeItem-CanSeeStatisctics";
        case Right::AttackHelpRequests: return "forms-rankPermissionsListForm-permmissionTypeItem-AttackHelpRequests";
        case Right::CooperativeAttackInitiation: return "forms-rankPermissionsListForm-permmissionTypeItem-CooperativeAttackInitiation";
        case Right::SetPermissions: return "forms-rankPermissionsListForm-permmissionTypeItem-deputy-SetPermissions";
        case Right::RemoveMembers: return "forms-rankPermissionsListForm-permmissionTypeItem-deputy-RemoveMembers";
        default: return "";
    }
}

void PermissionContext::Set(const State& state) {
    _state = state;
    HasPermission.Set(state.HasPermission);
    IsModifier.Set(state.IsModifier);
    PermissionName.SetLocalizedValue(NameKeyOf(state.PermissionType));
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
    if (ShowPermissions.Set(!ShowPermissions) && ShowPermissions) _params.OnOpened(_params.RankId);
}

int32_t RankPermissionsItemContext::GetMask() const {
    int32_t mask = 0;
    for (int32_t i = 0; i < Permissions->Count(); ++i)
        if (const auto permission = (*Permissions)[i]; permission->HasPermission) mask |= static_cast<int32_t>(permission->Type());
    return mask;
}

void RankPermissionsListContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-ranksPermissions-formTtile");
}

void RankPermissionsListContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// What there is to decide for a rank.
static List<Right> GetRights(Rank rank) {
    auto rights = List<Right>{Right::Statistics, Right::Antigen, Right::ChatModerator, Right::AllianceCity, Right::AttackHelpRequests};
    if (CooperativeAttackRules::IsEnabled() && rank != Rank::Trainee) rights.Add(Right::CooperativeAttackInitiation);
    if (const auto& further = StaticData::Current()->AllianceData->AvailablePermissionsByRank)
        for (const auto& [right, ranks] : further)
            if (ranks && ranks.Contains(static_cast<int32_t>(rank)) && !rights.Contains(Right{right})) rights.Add(Right{right});
    return rights;
}

void RankPermissionsListContext::Refresh(const UserReadGuard& user) {
    if (IsBusy) return;  // the player knows better than the model while he goes on choosing
    const auto& alliance = user.Alliance();
    const auto& permissions = alliance.Permissions();
    const auto own = alliance.UserRankId();
    const bool isLeader = own == Rank::Leader;
    const bool mayEdit = isLeader || (own == Rank::Deputy && permissions.HasPermission(Rank::Deputy, Right::SetPermissions));
    const Action<> save{this, &RankPermissionsListContext::Save};
    auto rows = List<RankPermissionsItemContext::Params>::New();
    for (const auto rank : AllRanks) {
        // Nobody decides for the leader, and only he for his deputies.
        const bool isChangeable = mayEdit && rank != Rank::Leader && (rank != Rank::Deputy || isLeader);
        rows.Add({rank, GetRights(rank).Select([&](Right right) {
                      return PermissionContext::State{right, permissions.HasPermission(rank, right), isChangeable, save};
                  }), {this, &RankPermissionsListContext::OnOpened}});
    }
    PermissionsItems->Set(rows);
}

void RankPermissionsListContext::OnOpened(Rank rank) {
    for (int32_t i = 0; i < PermissionsItems->Count(); ++i)
        if ((*PermissionsItems)[i]->RankId() == rank)
            ScrollToIndex.Set(i);
        else
            (*PermissionsItems)[i]->ShowPermissions.Set(false);
    Trigger.Set();
}

void RankPermissionsListContext::OnShowHelperWizardClick() { SupportUtility::OpenKnowledgeBase(); }

void RankPermissionsListContext::Save() {
    // All ranks are saved together: what is chosen while that goes on follows as soon as it is over.
    _hasChanged = IsBusy;
    if (_hasChanged) return;
    auto byRank = Dictionary<int32_t, int32_t>::New();
    for (int32_t i = 0; i < PermissionsItems->Count(); ++i) {
        const auto item = (*PermissionsItems)[i];
        byRank.Set(static_cast<int32_t>(item->RankId()), item->GetMask());
    }
    Do(New<SaveAlliancePermissionsCmd>(byRank)->IfError([self = Ref(this)] { self->_hasChanged = false; }));
}

void RankPermissionsListContext::OnSaved() {
    if (IsBusy) return;
    if (_hasChanged)
        AppViewModel::CallOnNextFrame([self = Ref(this)] { self->Save(); }, "RankPermissionsListContext");
    else
        MarkAsDirty();  // what the server refused is shown again as it was
}

void MemberPermissionListItemContext::Set(const UserReadGuard& user, const Params& params) {
    Set(user, params.Member);
    PermissiontSet.Set(params.HasPermission);
    ShowPermissionChecker.Set(params.Member.Member->RankId != Rank::Leader);
}

int64_t MemberPermissionListItemContext::MemberId() const { return _member->UserId; }

void TowerTroopsPermissionsContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const bool fromTowers = NotEmptyState()->IsReturnAttackPermissions;
    TitleText.SetLocalizedValue(fromTowers ? "forms-towerTroopsPermissionsForm-formTitle"
                                           : "forms-towerTroopsPermissionsForm-returnTroopsFromSlot-formTitle");
    if (!alliance.HasAlliance()) return;
    const auto permitted = fromTowers ? alliance.Towers().MembersPermittedToReturnTowerTroops()
                                      : alliance.Towers().MembersPermittedToReturnTowerTroopsFromSlots();
    auto members = alliance.Membership().Members().ToList();
    members.Sort([](const auto& a, const auto& b) { return a->RankId < b->RankId; });
    Members->Set(user, members.Select([&](const auto& member) {
        return MemberPermissionListItemContext::Params{{member, alliance.Id()}, permitted && permitted.Contains(member->UserId)};
    }));
}

void TowerTroopsPermissionsContext::OnSaveChanges() {
    auto ids = List<int64_t>::New();
    for (int32_t i = 0; i < Members->Count(); ++i)
        if (const auto member = (*Members)[i]; member->PermissiontSet) ids.Add(member->MemberId());
    const auto back = [] { AppViewModel::Forms()->OpenPrevious(); };
    if (CurrentState->IsReturnAttackPermissions)
        Do(New<SetMembersPermittedToReturnTowerTroopsCmd>(ids), back);
    else
        Do(New<SetMembersPermittedToReturnTowerTroopsFromSlots>(ids), back);
}

void RankListItemContext::Set(const Params& params) {
    _params = params;
    RankId.Set(static_cast<int32_t>(params.Rank));
    RankText.Set(AllianceInfoHelper::GetRankName(params.Rank));
    IsSelected.Set(params.IsSelected);
}

void ChangeRankContext::Set() {
    const auto own = AppModel::ReadUserOrUseCurrent().Alliance().UserRankId();
    auto items = List<RankListItemContext::Params>::New();
    for (const auto rank : AllRanks)
        if (own != Rank::Deputy || rank > Rank::Deputy)
            items.Add({rank, rank == CurrentState()->Rank, {this, &ChangeRankContext::SelectRank}});
    Ranks->Set(items);
}

void ChangeRankContext::SelectRank(Rank rank) {
    CurrentState()->Rank = rank;
    for (int32_t i = 0; i < Ranks->Count(); ++i) (*Ranks)[i]->IsSelected.Set((*Ranks)[i]->Rank() == rank);
}

void ChangeRankContext::Apply() {
    if (CurrentState()->Rank != Rank::Leader) return Send();
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto member = user.Alliance().Membership().Members().FirstOrDefault(
        [&](const auto& each) { return each->UserId == CurrentState()->UserId; });
    if (member && !user.Alliance().Activity().IsActiveAllianceMember(*member)) {
        ClosePopup();
        return AllianceDialogs::Tell("popup-clanShutdown-can-not-promote-inactive-user");
    }
    AllianceDialogs::Ask("popup-changeRank-changeLeaderConfirmation", [self = Ref(this)] { self->Send(); });
}

void ChangeRankContext::Send() {
    Do(New<ChangeRankCmd>(CurrentState()->UserId, CurrentState()->Rank), {this, &ChangeRankContext::ClosePopup});
}

void AllianceBroadcastMessageContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-allianceBroadcastMessage-formTitle");
    const Action<Rank> toggle = [this](Rank rank) {
        // The deputies always read along.
        for (int32_t i = 0; i < Ranks->Count(); ++i)
            if (const auto item = (*Ranks)[i]; item->Rank() == rank && rank != Rank::Deputy) item->IsSelected.Set(!item->IsSelected);
    };
    auto items = List<RankListItemContext::Params>::New();
    for (const auto rank : AllRanks)
        if (rank != Rank::Leader) items.Add({rank, true, toggle});
    Ranks->Set(items);
}

void AllianceBroadcastMessageContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Messages().OnMessagesChanged);
}

void AllianceBroadcastMessageContext::Refresh(const UserReadGuard& user) {
    if (const auto own = user.Alliance().UserAllianceId()) AllianceNote->Set(user, *own);
    Messages->Set(user.Messages().Repository().Messages().Where([&](const auto& message) {
        return message->Body->TypeId == MessageTypeId::AllianceGlobalMessage && message->Body->UserIdFrom == user.Id();
    }).OrderByDescending([](const auto& message) { return message->Body->Time; }));
    AvailableMessageCount.Set(AllianceInfoHelper::GetMessagesLeft(user));
}

void AllianceBroadcastMessageContext::OnSend() {
    const auto text = TextMessageToSend.Value().Trim();
    if (text == "") return;
    if (AvailableMessageCount <= 0) return AllianceDialogs::Tell("forms-allianceMembersForm-globalMessagesAmountInsufficient");
    auto ranks = List<Rank>::New();
    for (int32_t i = 0; i < Ranks->Count(); ++i)
        if (const auto item = (*Ranks)[i]; item->IsSelected) ranks.Add(item->Rank());
    Do(New<SendAllianceMessageCmd>(text, ranks), [this] {
        TextMessageToSend.Set("");
        MarkAsDirty();
        AllianceDialogs::Tell("forms-allianceBroadcastMessage-sent");
    });
}

void AllianceSettingsContext::Initialize(const UserReadGuard&) {
    const auto& configuration = *StaticData::Current()->AllianceData;
    TitleText.SetLocalizedValue("forms-allianceSettingsForm-formTitle");
    MinLevelValue.Set(configuration.MinimumMemberLevel);
    MaxLevelValue.Set(100);
}

void AllianceSettingsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    // What the player edits isn't changed under his hands later.
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return;
    const auto appearance = alliance.Appearance();
    DescriptionText.Set(appearance && !appearance->ExtendedDescription.IsNull() ? appearance->ExtendedDescription : String(""));
    RequiredLevel.Set(std::max(MinLevelValue.Value(), alliance.Membership().RequiredMemberLevel().value_or(0)));
    Languages->Set(AppModel::Settings().GetEnabledLanguages().Select([](Language language) {
        return DropDownContext::Item{LanguageHelper::LocalizedName(language), static_cast<int32_t>(language)};
    }), static_cast<int32_t>(alliance.Membership().Language()));
}

void AllianceSettingsContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return;
    const auto& membership = alliance.Membership();
    MembersCurrentCount.Set(membership.Members().Count([](const auto& member) { return member->RankId != Rank::Trainee; }));
    MembersMaxCurrent.Set(membership.MembersLimit());
    AcademyPlacesAvailable.Set(alliance.Academy() ? alliance.Academy()->CurrentCapacity : 0);
    const auto& extensions = StaticData::Current()->AllianceData->AllianceExtensions;
    ShowIncreaseButton.Set(extensions &&
                           extensions.Any([&](const auto& each) { return each->MembersLimit > membership.MembersLimit(); }));
}

/// Repeated blanks and line breaks become one.
static String WithoutRepeatedBlanks(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        const auto sign = text.substr(0, text.starts_with("\r\n\r\n") ? 2 : 1);
        const bool isBlank = sign == " " || sign.ends_with('\n');
        result += sign;
        do text.remove_prefix(sign.size());
        while (isBlank && text.starts_with(sign));
    }
    return result;
}

void AllianceSettingsContext::SaveSettings() {
    const auto description = WithoutRepeatedBlanks(DescriptionText.Value().ViewOrEmpty());
    if (!ProfanityManager::Check(description)) return AllianceDialogs::Tell("forms-allianceSettings-alert-profanityWordsInDescription");
    auto academy = AppModel::ReadUserOrUseCurrent().Alliance().Academy();
    if (academy) {
        academy = academy->Clone();
    } else {
        academy = New<AllianceAcademyData>();
        academy->AcademyEnabled = true;
        academy->AcademyWasEverEnabled = true;
    }
    Do(New<UpdateAllianceSettingsCmd>("", description, RequiredLevel, false, static_cast<Language>(Languages->Index()), academy),
       [] { AppViewModel::Forms()->OpenPrevious(); });
}

void AllianceSettingsContext::IncreaseMembersCapacity() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const int32_t limit = user.Alliance().Membership().MembersLimit();
    const auto extension = StaticData::Current()->AllianceData->AllianceExtensions.FirstOrDefault(
        [&](const auto& each) { return each->MembersLimit > limit; });
    if (!extension) return;
    MiniBankHelper::ValidatePurchase(
        {.Price = extension->Price->Clone(),
         .OnOkCallback = Agreed(New<AllianceExtendCmd>(user.Alliance().Id(), extension)->IfOk([] {
             AllianceDialogs::Tell("popup-messageBox-allianceMemenbersCapacityIncreased");
         })),
         .DescriptionText = Localizer::Instance()->Localize("popup-purchaseConformation-increaseMembersCapacityInfoText",
                                                            extension->MembersLimit),
         .ForceConfirmGoldMoney = true});
}

void AllianceSettingsContext::SetMembersCredentials() { AppViewModel::Forms()->Open(FormType::RankPermissionsListForm); }

}
