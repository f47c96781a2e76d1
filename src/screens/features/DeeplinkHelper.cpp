/*
 * Opens the screen that a deep link points to, at once if the game is on its main scene and
 * otherwise when that scene has loaded. `ProcessForm` checks the number of the target and stores
 * it in `_pending`, where 0 means that no link is waiting. If the link names another server,
 * `OfferServer` first lets the player choose one. `OnSceneLoaded` picks up a target that came too
 * early. Both paths end in `OpenPending`, which clears `_pending` and passes the target to `Open`.
 */
#include "screens/features/DeeplinkHelper.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/FormsHelper.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/scene/AutoOpenContexts.h"
#include "screens/scene/MainSceneManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/LoginParams.h"
#include "services/settings/GameCluster.h"
#include "services/text/Localized.h"
#include "session/launch/DeepLinkData.h"
#include "session/launch/LaunchManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"
#include "viewmodel/login/ServerSelectionState.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

static constinit Logger Log("DeeplinkHelper");

// True only on the two main scenes. An active `AppModel` isn't enough, because another scene can
// still be showing.
static bool IsGameLaunched() {
    if (!AppModel::IsActive()) return false;
    const auto scene = AppViewModel::AppView()->CurrentScene();
    return scene == SceneId::Main || scene == SceneId::MainSync;
}

/// Returns false if the player can't use the target of the link yet, or if the target doesn't exist on this server. The
/// link is ignored in this case, and the current screen stays open.
static bool CanOpen(DeepLinkFormTarget target) {
    const auto user = AppModel::ReadUser();
    // Looks only at the static data, not at what the player has built. `openIfBuilt` in `Open`
    // deals with that later.
    const auto existsOnServer = [](int32_t building) { return StaticData::GetObjectType(building) != nullptr; };
    switch (target) {
    case DeepLinkFormTarget::Events: return FormsHelper::CheckCanOpenEventForm(user);
    case DeepLinkFormTarget::Hospital: return existsOnServer(BuildingTypeId::BuildingIdHospital);
    case DeepLinkFormTarget::Bunker: return existsOnServer(BuildingTypeId::BuildingIdBunker);
    case DeepLinkFormTarget::DragonStone: return existsOnServer(BuildingTypeId::BuildingIdDragon);
    case DeepLinkFormTarget::Obelisk: return existsOnServer(BuildingTypeId::BuildingIdSkillPointCenter);
    case DeepLinkFormTarget::GeneralsCenterForm:
        return existsOnServer(BuildingTypeId::BuildingIdGeneralHeadquarters);
    case DeepLinkFormTarget::VipStatus: return Features()->Vip->IsEnabled(user);
    case DeepLinkFormTarget::MyItems:  // this link only works with a uranium mine of level 2
        return user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdUraniumMine, /*minLevel=*/2) != nullptr;
    // A negative id means that no slot is free, while 0 is a valid id. `MakeStateForFreeSlot`
    // relies on this check.
    case DeepLinkFormTarget::Construction: return user.Sector().GetFreeSlotId(SlotKindId::Standard) >= 0;
    default: return true;
    }
}

// Picks the message with the highest id. If the list is null or empty, returns a state without a
// message, so the news screen can still be opened.
static Ref<NewsState> GetLatestNews() {
    const auto user = AppModel::ReadUser();
    const auto& all = user.Messages().GlobalMessages();
    if (all.IsNullOrEmpty()) return New<NewsState>();
    return New<NewsState>(all.FindMax(&GlobalMessage::Id));
}

// Looks up the slot again without testing the result, so call it only after `CanOpen` has accepted
// `Construction`.
static Ref<BuildingShopState> MakeStateForFreeSlot() {
    const auto state = New<BuildingShopState>();
    state->SlotId = AppModel::ReadUser().Sector().GetFreeSlotId(SlotKindId::Standard);
    return state;
}

// The order matters: support is handled before any check, and `CanOpen` runs before anything is
// closed, so that a refused link only adds a message box to the current screen.
static void Open(DeepLinkFormTarget target) {
    if (target == DeepLinkFormTarget::SupportForm) return SupportUtility::OpenSupport(/*closeForms=*/true);
    if (!CanOpen(target)) return AppViewModel::Dialogs()->OpenMessageBox(Localized("popup-linkToClosedPlace"));
    // `ToOpen` takes a form type, a state, or a form type together with a state or navigation, so
    // this one lambda serves most targets.
    const auto openForm = [](const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); };
    const auto openTab = [](FormType type, int32_t tab) {
        AppViewModel::Forms()->Open(type, FormNavigation::OpenTab(tab));
    };
    const auto openIfBuilt = [](int32_t building, const ToOpen<FormType>& screen) {
        FormManagerExtensions::OpenIfBuilt(building, screen);
    };
    // From here on the target is accepted. Popups and forms are closed before the switch, because
    // closing them afterwards would also close the new screen.
    AppViewModel::CloseAllPopups();
    AppViewModel::Forms()->Close();
    using enum DeepLinkFormTarget;
    switch (target) {
    case Bank: return openForm(FormType::BankForm);
    case TopazVault: return openTab(FormType::BankForm, static_cast<int32_t>(BankTabType::Topazes));
    case CrystalVault: return openTab(FormType::BankForm, static_cast<int32_t>(BankTabType::SpecialOffers));
    case BlackMarket: return openForm({FormType::BlackMarketForm, New<BlackMarketState>(Categories::InfantryTroops)});
    case LastNews: return openForm(GetLatestNews());
    case News: return openForm(New<MailState>(MailTab::News));
    case Mail: return openForm(New<MailState>(MailTab::VantrelReports));
    case MyLeague: return Embassy::OpenAlliance();
    case Hospital: return openIfBuilt(BuildingTypeId::BuildingIdHospital, FormType::HospitalForm);
    case Events: return openForm(FormType::TournamentSelectorForm);
    case VipStatus: return openForm(FormType::VipStatusForm);
    case Profile: return openTab(FormType::SettingsForm, FormTabs::Account);
    case Settings: return openForm(FormType::SettingsForm);
    case Battlegrounds: return Service<IFormOpener>()->OpenRaidLocations();
    case Hamlets: return Service<IFormOpener>()->OpenDynamicMines();
    case Hero: return openTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems);
    case Bunker:
        return openIfBuilt(BuildingTypeId::BuildingIdBunker,
                           {FormType::BunkerForm, FormNavigation::OpenTab(FormTabs::BunkerTroops)});
    case DragonStone: return openIfBuilt(BuildingTypeId::BuildingIdDragon, FormType::DragonInfoForm);
    case Obelisk: return openIfBuilt(BuildingTypeId::BuildingIdSkillPointCenter, FormType::ObeliskForm);
    case GeneralsCenterForm:
        return openIfBuilt(BuildingTypeId::BuildingIdGeneralHeadquarters, FormType::GeneralsCenterForm);
    case MyItems: return openForm(FormType::MyItemsForm);
    case RankOffence:
    case RankDefence:
    case RankRaid:
    case RankBattlegrounds: return openForm(FormType::RatingsForm);
    case Construction: return openForm(MakeStateForFreeSlot());
    case SupportForm: return;  // this is a web page outside of the game
    }
}

void DeeplinkHelper::Subscribe() {
    // The handler uses `AppViewModel`, so the registration waits for this event.
    _subscriber.Subscribe<GlobalEventAppViewModelInit>("DeeplinkHelper", [this](const auto&) {
        AppModel::Launch().AddGameReceiver(DeepLinkTarget::Form, {this, &DeeplinkHelper::ProcessForm});
        AppModel::Launch().OnServerChanged.Subscribe(_onServerChanged);
        AppModel::Launch().OnDeeplinkDropped.Subscribe(_onDropped);
        AppViewModel::OnSceneLoaded().Subscribe(_onSceneLoaded);
    });
}

// Accepts only targets from `Bank` to `GeneralsCenterForm`. A target added outside this range is
// logged as an error until the bounds are changed. An unknown target leaves `_pending` as it was,
// and a valid one replaces a link that is still waiting.
void DeeplinkHelper::ProcessForm(const Ref<DeepLinkData>& link) {
    const bool isKnown = link->FormTarget >= static_cast<int32_t>(DeepLinkFormTarget::Bank) &&
                         link->FormTarget <= static_cast<int32_t>(DeepLinkFormTarget::GeneralsCenterForm);
    if (!isKnown) return Log.Error("Unknown deeplink form target");
    _pending = link->FormTarget;
    const auto server = AppModel::Launch().PreferredServerId();
    // If the server popup opens, the target stays in `_pending`. It also stays there if the game
    // isn't launched yet, because `OpenPending` then does nothing.
    if (!server || !OfferServer(*server)) OpenPending();
}

// Returns true if the popup was opened, in which case the caller must not open the target yet.
bool DeeplinkHelper::OfferServer(int32_t serverId) {
    if (!IsGameLaunched()) return false;  // the sign-in screen asks for the server
    AppModel::Launch().ClearServerId();  // the next sign-in must not ask about this server again
    const auto& auth = AppModel::Auth();
    // For an unknown server or the current one there is nothing to choose, so the link opens here.
    if (!auth.GetCluster(serverId) || auth.GetCurrentClusterId() == serverId) return false;
    const auto state = New<ServerSelectionState>();
    state->View = ServerSelectionState::ViewState::ContinueFromDeeplink;
    state->PreferredServerId = serverId;
    state->OnCancel = [] {};  // the player stays on the current server
    // Runs after `OfferServer` has returned, so it captures `serverId` by value. Example: the link
    // is for server 7 and the player is on 3. Choosing 3 only closes the popups, 7 restarts with
    // the link kept, and 5 drops the link and then restarts.
    state->OnClusterSelect = [serverId](const Ref<GameCluster>& cluster) {
        AppViewModel::CloseAllPopups();
        if (cluster->Id == AppModel::Auth().GetCurrentClusterId()) return;
        // The player may select another server than that of the link. The link is useless on another server, so ignore
        // it.
        if (cluster->Id != serverId) AppModel::Launch().DropDeeplink();
        Service<ILoginManager>()->RequestRestart(LoginParams::Cluster(cluster->Id));
    };
    // Must come before `Open`, or it would close the server selection too.
    AppViewModel::CloseAllPopups();
    AppViewModel::Popups()->Open(state);
    return true;
}

// Passes itself as the callback and leaves `_pending` untouched if there is no context yet, so a
// later call can start again from the top.
void DeeplinkHelper::OnSceneLoaded() {
    if (!_pending || !IsGameLaunched()) return;
    const auto scene = Service<MainSceneManager>()->TryGetContext({this, &DeeplinkHelper::OnSceneLoaded});
    if (!scene) return;
    // Nothing may open automatically before the player has finished the tutorial, so forget the link.
    if (!AutoOpenQueries::IsAllowed(AppModel::ReadUser())) {
        // Without this, the link would open at a later scene load, once automatic opening is
        // allowed.
        _pending = 0;
        return;
    }
    // Comes before the link is opened, so that the automatic opening doesn't compete with its
    // screen.
    scene->AutoFirstOpening->PreventAutoStart();
    OpenPending();
}

// Does nothing before the game is launched and keeps the target for `OnSceneLoaded`.
void DeeplinkHelper::OpenPending() {
    if (!_pending || !IsGameLaunched()) return;
    const DeepLinkFormTarget target{_pending};
    // Cleared before `Open`, so each link is tried once, even if `CanOpen` refuses it.
    _pending = 0;
    Open(target);
}

}
