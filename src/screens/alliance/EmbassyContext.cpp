#include "screens/alliance/EmbassyContext.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/messages/ChatManager.h"
#include "model/player/Buyable.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/chat/ChatRooms.h"
#include "screens/chat/MainSceneChatContext.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/LocalizedText.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceEmblemPartContext, Context,
    FIELD(PartId), FIELD(ColorIndex), FIELD(IsSelected), METHOD(OnClickSelect))
VANTREL_TYPE(CreateAllianceContext, RefreshableContext,
    FIELD(RequiredLevel), FIELD(Cost), FIELD(IsEnoughLevel), FIELD(AllianceName), FIELD(AllianceAbb), FIELD(Emblem),
    FIELD(Colors), FIELD(Backgrounds), FIELD(Logos), METHOD(OnCreateAllianceClick))
VANTREL_TYPE(EmbassyContext, FormContextBase,
    HIDDEN(BuildingInfo), HIDDEN(AllianceInfo), HIDDEN(CreateAlliance), HIDDEN(Alliances), HIDDEN(Requests),
    HIDDEN(ConstructionRequests), HIDDEN(JointAttacks), FIELD(RequestsCount), FIELD(ConstructionHelpRequestsCount),
    FIELD(JointAttacksCount), FIELD(UnreadMessagesCount), FIELD(Tabs), FIELD(HasAnAlliance), FIELD(AllianceHelpEnabled),
    FIELD(ShowSettings), FIELD(JointAttackAvailable), FIELD(EmbassyLocked), FIELD(EmbassyLockedInfo),
    METHOD(OpenSettings), METHOD(OpenChat))

void AllianceEmblemPartContext::Set(const Params& params) {
    PartId.Set(params.PartId);
    ColorIndex.Set(params.ColorIndex);
    IsSelected.Set(params.IsSelected);
    _onSelected = params.OnSelected;
}

/// Shows what a new alliance costs, and clears the input fields.
void CreateAllianceContext::Initialize(const UserReadGuard&) {
    const auto configuration = StaticData::Current()->AllianceData;
    RequiredLevel.SetLocalizedValue("forms-embassy-createAlliance-level", configuration->MinimumOwnerLevel);
    Cost.Set(configuration->AllianceCreationGoldMoneyPrice);
    AllianceName.Set("");
    AllianceAbb.Set("");
    _emblem = New<AllianceEmblemData>();
    _emblem->BackgroundId = _emblem->LogoId = _emblem->ColorId = 1;
    ShowEmblem();
}

void CreateAllianceContext::OfferEmblems(const EmblemChoices& choices) {
    _choices = choices;
    if (_emblem) ShowEmblem();
}

void CreateAllianceContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Experience().OnChanged); }

void CreateAllianceContext::Refresh(const UserReadGuard& user) {
    IsEnoughLevel.Set(user.Experience().Level() >= StaticData::Current()->AllianceData->MinimumOwnerLevel);
}

void CreateAllianceContext::Select(int32_t AllianceEmblemData::*part, int32_t id) {
    (*_emblem).*part = id;
    ShowEmblem();
}

/// Shows the emblem, and the lists where the player selects its background, colour and logo. Backgrounds and logos are
/// shown in the selected colour.
void CreateAllianceContext::ShowEmblem() {
    Emblem->Set(_emblem, "");
    // `part` is the field of the emblem that changes when the player selects an element of `list`.
    const auto fill = [&](auto& list, const List<int32_t>& ids, int32_t AllianceEmblemData::*part) {
        if (!ids) return;
        const auto select = [self = Weak<CreateAllianceContext>(this), part](int32_t chosenId) {
            if (const auto held = self.Lock()) held->Select(part, chosenId);
        };
        const bool isColorList = part == &AllianceEmblemData::ColorId;
        list->Set(ids.Select([&](int32_t id) {
            return AllianceEmblemPartContext::Params{.PartId = id,
                                                     .ColorIndex = isColorList ? id : _emblem->ColorId,
                                                     .IsSelected = id == (*_emblem).*part,
                                                     .OnSelected = select};
        }));
    };
    fill(Backgrounds, _choices.Backgrounds, &AllianceEmblemData::BackgroundId);
    fill(Colors, _choices.Colors, &AllianceEmblemData::ColorId);
    fill(Logos, _choices.Logos, &AllianceEmblemData::LogoId);
}

/// Creates the alliance for gold. Refuses a name or a short name that isn't allowed.
void CreateAllianceContext::OnCreateAllianceClick() {
    AllianceName.Set(AllianceName.Value().TrimEnd(" "));
    if (!ProfanityManager::CheckAllianceName(AllianceName)) return ShowMessage("popups-createAlliance-wrongWords");
    if (!ProfanityManager::CheckAllianceShortName(AllianceAbb))
        return ShowMessage("popups-createAlliance-wrongSymbolsInAbbreviation");
    Buy(Resources::FromGoldMoney(static_cast<double>(Cost)),
        New<CreateAllianceCmd>(AllianceName, AllianceAbb, _emblem->EmblemString()),
        [this] { Initialize(AppModel::ReadUser()); });  // clear the input fields
}

EmbassyContext::EmbassyContext() {
    Tabs->InitWithTabs(
        {BuildingInfo, AllianceInfo, CreateAlliance, Alliances, Requests, ConstructionRequests, JointAttacks});
    Tabs->SetCallback(Alliances, {Alliances.operator->(), &AlliancesTabContext::Reload});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

/// Shows the embassy, a building that is called `Consulate` in the data. If its next level is locked, shows which
/// player level the next level requires.
void EmbassyContext::Initialize(const UserReadGuard& user) {
    const auto building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdConsulate, /*minLevel=*/0);
    if (!building) throw InvalidOperationException("SceneObject not found");
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    BuildingInfo->Set(UserRef(user, building), building->GraphicsInfo->SlotId);
    EmbassyLocked.Set(building->Buyable().IsLocked() && building->Level() != building->MaxLevel());
    const auto next = building->SaleableInfo();
    if (EmbassyLocked && next)
        EmbassyLockedInfo.SetLocalizedValue("forms-gems-embassyLocked", next->RequiredUserLevel.value_or(0));
}

/// Returns the requested tab, or another one if the player can't use it. Players in an alliance can't create one, so
/// they see their alliance instead. Players without an alliance only have three tabs. Instead of the other tabs, they
/// see the list of alliances.
static EmbassyTab GetOpenTab(const UserReadGuard& user, EmbassyTab requestedTab) {
    using enum EmbassyTab;
    if (user.Alliance().UserInAlliance()) return requestedTab == CreateAlliance ? AllianceInfo : requestedTab;
    const bool isForEveryone =
        requestedTab == BuildingInfo || requestedTab == CreateAlliance || requestedTab == Alliances;
    return isForEveryone ? requestedTab : Alliances;
}

/// `TabNavigation` contains the tab that was requested when the screen was opened, and the tab inside this tab. Selects
/// both. Does this only once, so that a player who returns from another screen finds the same tabs as before.
void EmbassyContext::ChooseTabs(const UserReadGuard& user) {
    if (_fulfilledNavigation == TabNavigation) return;
    _fulfilledNavigation = TabNavigation;
    // Returns the requested tab inside `tab`, or `defaultSubtab` if another tab was requested.
    const auto getSubtab = [&](EmbassyTab tab, int32_t defaultSubtab) {
        return TabNavigation->GetChainForTab(tab, defaultSubtab)->CurrentIndex();
    };
    const auto defaultList =
        user.Alliance().HasAlliance() ? AlliancesTab::AlliancesList : AlliancesTab::EnterToAlliance;
    Alliances->SetTab(getSubtab(EmbassyTab::Alliances, static_cast<int32_t>(defaultList)));
    Requests->Tabs->SetTab(getSubtab(EmbassyTab::Requests, 0));
    Tabs->SetTab(GetOpenTab(user, EmbassyTab{TabNavigation->CurrentIndex()}));
}

void EmbassyContext::Subscribe(const UserReadGuard& user) {
    ChooseTabs(user);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(AppModel::Chat().OnUnreadUpdated);
}

/// Returns true if the player may change the settings of the alliance. The leader may always do this, and deputies need
/// a permission.
static bool MayChangeSettings(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return false;
    if (alliance.UserRankId() == AllianceMemberRankId::Leader) return true;
    return alliance.UserRankId() == AllianceMemberRankId::Deputy &&
           alliance.Permissions().HasPermission(AllianceMemberRankId::Deputy, AlliancePermissionType::SetPermissions);
}

/// Shows the player's alliance and the numbers on the tabs, such as unread messages. If the player has just joined an
/// alliance, opens the tab about it. If the player has just left one, opens the list of alliances.
void EmbassyContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const bool hasAlliance = alliance.HasAlliance();
    HasAnAlliance.Set(hasAlliance);
    AllianceHelpEnabled.Set(hasAlliance && alliance.Help().IsEnabled());
    int32_t tab = Tabs->Index();
    const bool hasJustJoinedOrLeft = _hadAlliance && *_hadAlliance != hasAlliance;
    if (hasJustJoinedOrLeft)
        tab = static_cast<int32_t>(hasAlliance ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances);
    _hadAlliance = hasAlliance;

    const auto rank = alliance.UserRankId();
    const auto& permissions = alliance.Permissions();
    if (hasAlliance && rank)
        AllianceInfo->Set(user, alliance.Id(), permissions.HasPermission(*rank, AlliancePermissionType::Statistics),
                          permissions.HasPermission(*rank, AlliancePermissionType::Diplomatic));
    ShowSettings.Set(MayChangeSettings(user));
    // Only full members with a base on the map can take part in joint attacks. Trainees aren't full members. Their rank
    // has a higher number than `Recruit`, because the numbers of low ranks are higher.
    const bool isFullMember = hasAlliance && rank && *rank <= AllianceMemberRankId::Recruit && !alliance.UserIsTrial();
    JointAttackAvailable.Set(isFullMember && CooperativeAttackRules::IsEnabled() && user.MapPos());
    RequestsCount.Set(hasAlliance ? Requests->GetRequestsCount(user) : 0);
    ConstructionHelpRequestsCount.Set(hasAlliance ? ConstructionRequests->GetRequestsCount(user) : 0);
    const auto attacks = alliance.CooperativeAttack().GetAllianceCooperativeAttacks();
    const auto now = user.Normalization().Time();
    JointAttacksCount.Set(attacks ? attacks.Count([&](const auto& attack) { return attack->DepartureTime > now; }) : 0);
    UnreadMessagesCount.Set(hasAlliance ? ChatRooms::GetUnreadCount(user, ChatTab::Alliance) : 0);
    Tabs->SetTab(tab);
}

void EmbassyContext::OnTabChanged() {
    if (Tabs->Index() >= 0) TabNavigation->SetCurrentIndex(Tabs->Index());
}

void EmbassyContext::OpenChat() {
    MainSceneManager::Scene()->Chat->Select(ChatTab::Alliance);
    AppViewModel::Forms()->Open(FormType::ChatForm);
}

void EmbassyContext::OpenSettings() {
    const auto user = AppModel::ReadUser();
    if (user.Alliance().UserRankId() == AllianceMemberRankId::Deputy)
        AppViewModel::Forms()->Open(FormType::RankPermissionsListForm);
    else
        AppViewModel::Forms()->Open(FormType::AllianceSettingsForm, New<AllianceFormState>(user.Alliance().Id()));
}

}
