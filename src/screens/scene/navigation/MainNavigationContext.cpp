#include "screens/scene/navigation/MainNavigationContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(MainNavigationContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.MainNavigationContext",
    FIELD(MainSceneMode), FIELD(AllUnreadMailItemsCount), FIELD(UnreadDialogsCount), FIELD(UnreadVantrelReportsCount),
    FIELD(UnreadSocialReportsCount), FIELD(UnreadScientificReportsCount), FIELD(NewsCount), FIELD(EventsCount),
    FIELD(LocationsCount), FIELD(RaidLocationsCount), FIELD(BlackMarketDiscount), FIELD(TroopsPurchaseDiscount),
    FIELD(ShowBuyExperienceButton), FIELD(GeneralsAvailable), FIELD(GeneralsEnabled), FIELD(IsActive),
    METHOD(OnGoToMapClick), METHOD(OnGoToSectorClick), METHOD(OnShowBlackMarketClick), METHOD(OnShowAllianceClick), METHOD(OnShowUnitShopClick),
    METHOD(OnShowCommandCenterClick), METHOD(OnShowMailClick), METHOD(OnShowSettingsClick), METHOD(OnShowFeaturesClick), METHOD(OnTechsButtonClick),
    METHOD(OnShowRatingClick), METHOD(OnNewSkillClick), METHOD(OnGeneralsButtonClick))

/// The quest that leads the player to his first general.
static constexpr int32_t GeneralsWizard = 350'000;

static Ref<MainSceneContext> Scene() { return AppViewModelOf<MainSceneManager>::Impl()->Context(); }
static void Open(FormType type, const Ref<Object>& state = nullptr) { AppViewModel::Forms()->Open(type, state); }
static void OpenTab(FormType type, int32_t tab) { AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab)); }

MainNavigationContext::MainNavigationContext() : MainSceneMode(Scene(), Scene()->MainSceneMode) {}

void MainNavigationContext::Initialize(const UserReadGuard&) {
    GeneralsEnabled.Set(AppModel::Settings().Features()->Generals->Enabled);
    const auto center = StaticData::GetObjectType(BuildingTypeId::BuildingIdGeneralHeadquarters);
    if (const auto level = center && center->SaleableInfo ? center->SaleableInfo->GetLevelInfo(1) : nullptr)
        _generalsCenterRequiredUserLevel = level->RequiredUserLevel.value_or(0);
}

void MainNavigationContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Messages().OnMessagesChanged);
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

void MainNavigationContext::Refresh(const UserReadGuard& user) {
    RefreshMail(user);
    const auto& generals = user.RawGameData()->GeneralsData;
    GeneralsAvailable.Set(generals && generals->CompletedWizardPrototypes &&
                          generals->CompletedWizardPrototypes.Contains(GeneralsWizard));

    const auto& discounts = *user.GlobalEvents().StaticDiscounts;
    TroopsPurchaseDiscount.Set(discounts.Get(StaticDiscountTypeId::BlackMarketTroops) != nullptr);
    BlackMarketDiscount.Set(discounts.GetAll().Count() > 0);
    RaidLocationsCount.Set(user.Raids().GetActiveRaidLocationsCount());

    const auto market = AppModel::Settings().Features()->BlackMarket;
    const int32_t level = user.Experience().Level();
    ShowBuyExperienceButton.Set(market->SaleableExperienceEnabled &&
                                (market->SaleableExperienceMaxLevel == 0 || level < market->SaleableExperienceMaxLevel) &&
                                level < StaticData::Current()->UserLevelData->PointsForLevel.Count());
}

void MainNavigationContext::RefreshMail(const UserReadGuard& user) {
    const auto& mail = user.Messages().Repository();
    UnreadDialogsCount.Set(mail.GetUnreadDialogsCount());
    UnreadVantrelReportsCount.Set(mail.GetUnreadReportsCount(AdviserTypeId::Vantrel) +
                                  (GeneralsEnabled ? mail.GetUnreadReportsCount(AdviserTypeId::GeneralsMonster) : 0));
    UnreadSocialReportsCount.Set(mail.GetUnreadReportsCount({AdviserTypeId::Diplomatic, AdviserTypeId::Trade}));
    UnreadScientificReportsCount.Set(mail.GetUnreadReportsCount(AdviserTypeId::Scientific));
    NewsCount.Set(user.Messages().GetGlobalMessagesUnreadCount());
    EventsCount.Set(NewsCount);
    AllUnreadMailItemsCount.Set(UnreadDialogsCount + UnreadVantrelReportsCount + UnreadSocialReportsCount +
                                UnreadScientificReportsCount + NewsCount);
}

void MainNavigationContext::OnGoToMapClick() { AppViewModelOf<MainSceneManager>::Impl()->OpenMap(); }
void MainNavigationContext::OnGoToSectorClick() { AppViewModelOf<MainSceneManager>::Impl()->OpenSector(); }
void MainNavigationContext::OnShowBlackMarketClick() { Open(FormType::BlackMarketForm); }
void MainNavigationContext::OnShowUnitShopClick() { Open(FormType::UnitShopForm); }
void MainNavigationContext::OnShowCommandCenterClick() { Open(FormType::CommandCenter, New<CommandCenterState>()); }
void MainNavigationContext::OnShowMailClick() { Open(FormType::MailForm, New<MailState>(MailTab::VantrelReports)); }
void MainNavigationContext::OnShowSettingsClick() { OpenTab(FormType::SettingsForm, 1); }
void MainNavigationContext::OnShowFeaturesClick() { Open(FormType::FeaturesAgregatorForm); }
void MainNavigationContext::OnShowRatingClick() { Open(FormType::RatingsForm); }
void MainNavigationContext::OnNewSkillClick() { OpenTab(FormType::CurrentUserInfoForm, 3); }
void MainNavigationContext::OnTechsButtonClick() {
    Open(FormType::ScientificCenterForm, New<ScientificCenterState>(ScientificCenterTab::TechTree1));
}

void MainNavigationContext::OnShowAllianceClick() {
    if (!AppModel::IsActive()) return;
    const bool hasAlliance = AppModel::ReadUserOrUseCurrent().Alliance().HasAlliance();
    OpenTab(FormType::EmbassyForm, static_cast<int32_t>(hasAlliance ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances));
}

void MainNavigationContext::OnGeneralsButtonClick() {
    if (GeneralsAvailable) return Open(FormType::GeneralsCenterForm, New<GeneralsCenterState>());
    AppViewModel::Dialogs()->OpenMessageBox(
        Localizer::Instance()->Localize("alerts-generals-needToReachLevel", _generalsCenterRequiredUserLevel));
}

}
