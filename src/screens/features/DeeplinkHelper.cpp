#include "screens/features/DeeplinkHelper.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/MarketStates.h"
#include "services/launch/DeepLinkData.h"
#include "services/launch/LaunchManager.h"
#include "services/login/AuthManager.h"
#include "services/login/LoginParams.h"
#include "services/settings/GameCluster.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

static ILog& Log = LogManager::GetLogger("DeeplinkHelper");

static bool IsGameLaunched() {
    if (!AppModel::IsActive()) return false;
    const auto scene = AppViewModel::AppView()->CurrentScene();
    return scene == SceneId::Main || scene == SceneId::MainSync;
}

static void Open(DeepLinkFormTarget target) {
    const auto open = [](FormType type, const Ref<Object>& state = nullptr) { AppViewModel::Forms()->Open(type, state); };
    const auto openTab = [](FormType type, int32_t tab) { AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab)); };
    const auto openOf = [](int32_t building, FormType type) {
        FormManagerExtensions::OpenIfBuilt(building, type, FormNavigation::CreateEmpty());
    };
    AppViewModel::CloseAllPopups();
    AppViewModel::Forms()->Close();
    using enum DeepLinkFormTarget;
    switch (target) {
        case Bank: return open(FormType::BankForm);
        case TopazVault: return openTab(FormType::BankForm, 4);
        case CrystalVault: return openTab(FormType::BankForm, 1);
        case BlackMarket: return open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::InfantryTroops));
        case News:
        case LastNews: return open(FormType::MailForm, New<MailState>(MailTab::News));
        case Mail: return open(FormType::MailForm, New<MailState>(MailTab::VantrelReports));
        case MyLeague: {
            const bool hasAlliance = AppModel::ReadUserOrUseCurrent().Alliance().HasAlliance();
            return openTab(FormType::EmbassyForm, static_cast<int32_t>(hasAlliance ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances));
        }
        case Hospital: return open(FormType::HospitalForm);
        case Events: return open(FormType::TournamentSelectorForm);
        case VipStatus: return open(FormType::VipStatusForm);
        case Profile: return openTab(FormType::SettingsForm, 2);
        case Settings: return open(FormType::SettingsForm);
        case Battlegrounds: return AppViewModelOf<IFormOpener>::Impl()->OpenRaidLocations();
        case Hamlets: return AppViewModelOf<IFormOpener>::Impl()->OpenDynamicMines();
        case Hero: return openTab(FormType::CurrentUserInfoForm, 0);
        case Bunker: return openTab(FormType::BunkerForm, 1);
        case DragonStone: return openOf(BuildingTypeId::BuildingIdDragon, FormType::DragonInfoForm);
        case Obelisk: return openOf(BuildingTypeId::BuildingIdSkillPointCenter, FormType::ObeliskForm);
        case GeneralsCenterForm: return openOf(BuildingTypeId::BuildingIdGeneralHeadquarters, FormType::GeneralsCenterForm);
        case MyItems: return open(FormType::MyItemsForm);
        case RankOffence:
        case RankDefense:
        case RankRaid:
        case RankBattlegrounds: return open(FormType::RatingsForm);
        case Construction: return open(FormType::BuildingShopForm);
        case SupportForm: return open(FormType::SupportForm);
    }
}

void DeeplinkHelper::Subscribe() {
    _subscriber.Subscribe<GlobalEventAppViewModelInit>("DeeplinkHelper", [this](const auto&) {
        AppModel::Launch().AddGameReceiver(DeepLinkTarget::Form, {this, &DeeplinkHelper::ProcessForm});
        AppModel::Launch().OnServerChanged.Subscribe(_onServerChanged);
        AppModel::Launch().OnDeeplinkDropped.Subscribe(_onDropped);
        AppViewModel::OnSceneLoaded().Subscribe(_onSceneLoaded);
    });
}

void DeeplinkHelper::ProcessForm(const Ref<DeepLinkData>& link) {
    if (link->FormTarget < static_cast<int32_t>(DeepLinkFormTarget::Bank) ||
        link->FormTarget > static_cast<int32_t>(DeepLinkFormTarget::GeneralsCenterForm))
        return Log.Error("Unknown deeplink form target");
    _pending = link->FormTarget;
    auto& launch = AppModel::Launch();
    const auto server = launch.PreferredServerId();
    if (!IsGameLaunched()) return;
    if (server) launch.ClearServerId();
    if (!server || !OfferServer(*server)) OpenPending();
}

bool DeeplinkHelper::OfferServer(int32_t serverId) {
    const auto cluster = AppModel::Auth().GetCluster(serverId);
    const auto current = AppModel::Auth().GetCurrentCluster();
    if (!IsGameLaunched() || !cluster || !cluster->Details || (current && current->Id == serverId)) return false;
    AppViewModel::Dialogs()->OpenMessageBox(
        Localizer::Instance()->Localize("forms-settings-serverSelection-confirmation", cluster->Details->Name),
        DialogResult::Ok | DialogResult::Cancel, [serverId](DialogResult answer) {
            if (answer == DialogResult::Ok) AppViewModelOf<ILoginManager>::Impl()->RequestRestart(LoginParams::Cluster(serverId));
        });
    return true;
}

void DeeplinkHelper::OpenPending() {
    if (_pending && IsGameLaunched()) Open(DeepLinkFormTarget{std::exchange(_pending, 0)});
}

}
