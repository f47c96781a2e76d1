#include "screens/scene/navigation/MainNavigationContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/ChatManager.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/chat/ChatRooms.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/navigation/NavigationNews.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainNavigationContext, RefreshableContext,
    FIELD(MainSceneMode), FIELD(IsReportOpeningSoon), FIELD(AllUnreadMailItemsCount), FIELD(AllianceHelpRequestsCount),
    FIELD(AllianceJoinRequestsCount), FIELD(AllianceActivityIcon), FIELD(ExternalBuildingsBrokenCount),
    FIELD(BlackMarketDiscount), FIELD(UnreadChatCount), FIELD(ShowsChat), FIELD(Side), METHOD(OnGoToMapClick),
    METHOD(OnGoToSectorClick), METHOD(OnShowAllianceClick), METHOD(OnShowCommandCenterClick), METHOD(OnShowMailClick),
    METHOD(OnShowChatClick), METHOD(OnShowFeaturesClick))

static void Open(const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); }

MainNavigationContext::MainNavigationContext()
    : MainSceneMode(MainSceneManager::Scene(), MainSceneManager::Scene()->MainSceneMode),
      IsReportOpeningSoon(MainSceneManager::Scene(),
                          MainSceneManager::Scene()->AutoBattleReportOpening->IsOpeningSoon) {}

/// Refreshes the navigation when something changes that its buttons show, such as the number of unread messages.
void MainNavigationContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().RequestsChanged);
    Subscriber.Enable(user.Alliance().Activity().OnChanged);
    Subscriber.Enable(AppModel::Chat().OnChatUpdated);
    Subscriber.Enable(AppModel::Chat().OnUnreadUpdated);
    Subscriber.EnableOnNormalized(user);
}

/// Returns the number of unread conversations and reports.
static int32_t GetUnreadCount(const UserReadGuard& user) {
    using enum AdviserTypeId;
    const auto& mail = user.Messages().Repository();
    return mail.GetUnreadDialogsCount() + mail.GetUnreadReportsCount({Vantrel, Diplomatic, Trade, Scientific}) +
           (Features()->Generals->Enabled ? mail.GetUnreadReportsCount(GeneralsMonster) : 0);
}

/// Returns the first tab of the mail with unread messages. If everything is read, returns the tab with the battle
/// reports.
static MailTab GetMailTab(const UserReadGuard& user) {
    using enum AdviserTypeId;  // the topics of reports; `Vantrel` contains the battle reports
    const auto& mail = user.Messages().Repository();
    if (mail.GetUnreadReportsCount({Vantrel, GeneralsMonster}) > 0) return MailTab::VantrelReports;
    if (mail.GetUnreadDialogsCount() > 0) return MailTab::Mail;
    if (mail.GetUnreadReportsCount({Diplomatic, Trade}) > 0) return MailTab::SocialReports;
    if (mail.GetUnreadReportsCount(Scientific) > 0) return MailTab::ScientificReports;
    return user.Messages().GetGlobalMessagesUnreadCount() > 0 ? MailTab::News : MailTab::VantrelReports;
}

bool NavigationNews::HasTroopsDiscount(const UserReadGuard& user) {
    return user.GlobalEvents().StaticDiscounts->Get(StaticDiscountTypeId::BlackMarketTroops) &&
           user.Experience().Level() >= StaticData::Current()->BlackMarketData->TroopsMinimalUserLevel;
}

/// Returns true if the black market has a discount for something that this player can buy. Returns false if the
/// player's level is too low for the black market. Discounts for the future city count only if the player can enter it.
bool NavigationNews::HasDiscount(const UserReadGuard& user) {
    constexpr int32_t FirstLevelWithMarket = 5;
    if (user.Experience().Level() < FirstLevelWithMarket) return false;
    if (HasTroopsDiscount(user)) return true;  // checks `BlackMarketTroops`, which has its own minimum level
    const auto& discounts = *user.GlobalEvents().StaticDiscounts;
    for (const auto& member : EnumTableOf<StaticDiscountTypeId>().members) {
        const auto type = static_cast<StaticDiscountTypeId>(member.value);
        const bool isAlreadyChecked = type == StaticDiscountTypeId::BlackMarketTroops;
        if (!discounts.Get(type) || isAlreadyChecked) continue;
        const bool isForFutureCity = type == StaticDiscountTypeId::FutureResurrection;
        if (!isForFutureCity || user.FutureCity().FutureCityAvailable()) return true;
    }
    return false;
}

static AllianceActivityType GetActivity(const UserReadGuard& user) {
    const auto& activity = user.Alliance().Activity();
    if (!activity.IsEnabled()) return AllianceActivityType::NoPrize;
    if (activity.HasActiveAward()) return AllianceActivityType::Prize;
    return activity.GetClanShutdownTime() ? AllianceActivityType::Shutdown : AllianceActivityType::NoPrize;
}

/// Returns the number of requests for help in the alliance that the player hasn't answered yet. Leaves out the type
/// `Attack`, because each request for an attack has a more exact type, such as `AttackTower`.
static int32_t GetHelpRequestsCount(const UserReadGuard& user) {
    int32_t count = 0;
    for (const auto& member : EnumTableOf<AllianceHelpRequestTypeId>().members) {
        const auto type = static_cast<AllianceHelpRequestTypeId>(member.value);
        if (type != AllianceHelpRequestTypeId::Attack) count += user.Alliance().Help().GetAllianceRequestsCount(type);
    }
    return count;
}

/// Updates the numbers of new things on the buttons.
void MainNavigationContext::Refresh(const UserReadGuard& user) {
    AllUnreadMailItemsCount.Set(GetUnreadCount(user) + user.Messages().GetGlobalMessagesUnreadCount());
    AllianceHelpRequestsCount.Set(GetHelpRequestsCount(user));
    AllianceJoinRequestsCount.Set(AllianceHelper::GetJoinRequestsCount(user));
    AllianceActivityIcon.Set(GetActivity(user));
    int32_t unreadCount = 0;
    for (const auto tab : ChatRooms::Available(user)) unreadCount += ChatRooms::GetUnreadCount(user, tab);
    UnreadChatCount.Set(unreadCount);
    ExternalBuildingsBrokenCount.Set(user.ExternalBuildings().GetBrokenCount());
    RefreshOnNormalized(user);
}

/// Updates the sign for discounts and the newest chat messages. Both can disappear after some time, and no event
/// reports this.
void MainNavigationContext::RefreshOnNormalized(const UserReadGuard& user) {
    BlackMarketDiscount.Set(NavigationNews::HasDiscount(user));
    ShowsChat.Set(ChatRooms::IsAnybodyTalking(user));
}

void MainNavigationContext::OnGoToMapClick() { Service<MainSceneManager>()->OpenMap(); }
void MainNavigationContext::OnGoToSectorClick() { Service<MainSceneManager>()->OpenSector(); }
void MainNavigationContext::OnShowCommandCenterClick() {
    Open(New<CommandCenterState>(CommandCenterTab::TroopsInSector));
}
void MainNavigationContext::OnShowMailClick() { Open(New<MailState>(GetMailTab(AppModel::ReadUser()))); }
void MainNavigationContext::OnShowChatClick() { Open(FormType::ChatForm); }
void MainNavigationContext::OnShowFeaturesClick() { Open(FormType::FeaturesAgregatorForm); }

void MainNavigationContext::OnShowAllianceClick() {
    if (AppModel::IsActive()) Embassy::OpenAlliance();
}

}
