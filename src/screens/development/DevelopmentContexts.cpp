#include "screens/development/DevelopmentContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "model/alliance/AllianceNote.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/army/Unit.h"
#include "model/heroes/EffectInfo.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationTypeId.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "net/ConnectionError.h"
#include "net/ErrorCode.h"
#include "platform/analytics/FirebaseManager.h"
#include "screens/development/TestNotifications.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/forms/TournamentStates.h"
#include "screens/scene/AutoAcademyInviteContext.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "services/accounts/AccountStore.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/debug/DebugManager.h"
#include "services/log/TestCallCmd.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "session/launch/LaunchManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(DevelopmentButtonContext, Context,
    FIELD(ButtonName), FIELD(Input), FIELD(ShowInput), FIELD(CanCancel), METHOD(OnButtonClick),
    METHOD(OnCancelButtonClick))
VANTREL_TYPE(DevelopmentPopupContext, PopupContextBase, FIELD(ServerDropDown), FIELD(Buttons), METHOD(ClosePopup))
VANTREL_TYPE(NotificationDevelopmentPopupContext, PopupContextBase, FIELD(Buttons), METHOD(ClosePopup))
VANTREL_TYPE(LocalNotificationDevelopmentPopupContext, PopupContextBase, FIELD(Buttons), METHOD(ClosePopup))
VANTREL_TYPE(ForceLoginPopupContext, PopupContextBase,
             FIELD(SocialId), FIELD(AuthKey), FIELD(Email), FIELD(Password), FIELD(PasswordHashed), FIELD(ClusterId),
             METHOD(InvertPasswordHashed), METHOD(DoLogin),
             METHOD(ClosePopup))

static constinit Logger Log("DevelopmentPopup");

static void ShowMessage(const char* text) { AppViewModel::Dialogs()->OpenMessageBox(text); }

void DevelopmentButtonContext::Set(const State& state) {
    ButtonName.Set(state.Name);
    ShowInput.Set(state.ShowInput);
    CanCancel.Set(static_cast<bool>(state.Cancel));
    _run = state.Run;
    _cancel = state.Cancel;
}

void DevelopmentPopupContext::SetUp() {
    ServerDropDown->OnItemSelected.Subscribe({this, &DevelopmentPopupContext::OnItemSelected});
}

void DevelopmentPopupContext::Open(const ToOpen<PopupType>& popup) {
    CloseImmediately();
    AppViewModel::Alerts()->Open(popup);
}

static void ReportEvent(const String& name) {
    try {
        AppModel::Advertising().Report(ParseEnum<EAdvertisingEvent>(name.View(), /*ignoreCase=*/true));
    } catch (const Exception&) {
        AppViewModel::Dialogs()->OpenMessageBox(Format("Cannot find advertising event with name: '{0}'.", name));
    }
}

/// Makes the next request to the server fail with the error `code`. Developers can then see how the game handles this
/// error.
static void FailNextRequest(const String& code) {
    int32_t number = 0;
    if (!TryParse(code.View(), number)) return ShowMessage("That is no number.");
    AppModel::Debug().SetNextLogicException(ErrorCode{number});
}

static void FollowLink(const String& target) {
    const auto data = New<LaunchData>();
    data->Url = Format("zq{0}:\\?t=1&f={1}", BuildSettingsConfig::ApplicationId(), target);
    data->ServerId = AppModel::Auth().GetCurrentClusterId();
    AppModel::Launch().ProcessLaunchParams(data);
}

void DevelopmentPopupContext::OnEnabled() {
    const auto servers = BuildSettingsConfig::LoginServers();
    ServerDropDown->Set(servers->ServerNames, servers->CurrentIndex);
    const auto openPopup = [this](const char* name, PopupType popup) {
        return DevelopmentButtonContext::State{name, [this, popup](const String&) { Open(popup); }};
    };
    const auto run = [](const char* name, Action<> action) {
        return DevelopmentButtonContext::State{name, [action](const String&) { action(); }};
    };
    Buttons->Set(List<DevelopmentButtonContext::State>{
        openPopup("Notifications", PopupType::NotificationDevelopmentPopup),
        openPopup("Reminders", PopupType::LocalNotificationDevelopmentPopup),
        openPopup("Force login", PopupType::ForceLoginPopup),
        openPopup("Rate us", PopupType::AppRatePopup),
        openPopup("Rate the VIP support", PopupType::VipRatePopup),
        openPopup("Alliances", PopupType::IntroductionClanPopup),
        openPopup("The map", PopupType::GlobalMapIntroductionPopup),
        openPopup("Future city: what it takes", PopupType::FutureCityRequirementsPopup),
        {"Future city: welcome", [this](const String&) { Open(New<FutureCityWelcomeState>(New<UserPrize>())); }},
        {"Join the academy", [this](const String&) { Open(New<JoinAcademyState>(New<AllianceNote>(), nullptr)); }},
        run("Tournament between alliances",
            [this] {
                CloseImmediately();
                AppViewModel::Forms()->Open(New<CvcTournamentState>(New<GlobalEvent>()));
            }),
        run("Move the alliance's city",
            [this] {
                CloseImmediately();
                AllianceCityPlacesContext::Choose();
            }),
        {"Report an advertising event", &ReportEvent, true},
        {"Follow a link", &FollowLink, true},
        {"Let the next request fail", &FailNextRequest, true},
        run("Pause the next request", [] { AppModel::Debug().SetPauseForNextCommand(); }),
        run("Pause and fail the next request", [] { AppModel::Debug().SetPauseAndErrorForNextCommand(); }),
        run("Pause all requests, or no more", [] { AppModel::Debug().ToggleAllCommandsPause(); }),
        run("Update the receipt", [] { AppModel::Payments().UpdateReceipt(); }),
        run("Send an event", [] { Service<IFirebaseManager>()->LogEvent("main", "TestGoogleAnalytics", "test", 0); }),
        run("Native dialog",
            [] {
                AppViewModel::Dialogs()->OpenNativeMessageBox("DevTest", "Debug call for native dialogs",
                                                              DialogResult::Ok, nullptr);
            }),
        run("Throw", [] { throw IndexOutOfRangeException("Thrown for a test"); }),
        run("Forget all that the device has stored",
            [] {
                AppModel::Settings().Local.DeleteAll();
                AccountStore::DeleteCopies();
            }),
    });
}

/// Restarts the game with the selected sign-in server after a confirmation, if the server answers.
void DevelopmentPopupContext::OnItemSelected() {
    const auto servers = BuildSettingsConfig::LoginServers();
    const int32_t index = ServerDropDown->Index();
    if (index == servers->CurrentIndex) return;
    ServerDropDown->SetIndex(servers->CurrentIndex);  // keep the old selection until the server has really changed
    // Don't change to a server without an address. The player could neither sign in there nor return, because this
    // popup can't be opened on the sign-in screen.
    const auto address = servers->AuthServerUrls[index];
    if (String::IsNullOrEmpty(address)) return ShowMessage("It has no address.");
    const auto changeServer = [=] {
        servers->CurrentIndex = index;
        AppModel::Settings().SetLogin(New<LoginSettings>(*servers));
        Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    };
    vantrel::Ask("Apply changes and restart game?", [=] {
        New<TestCallCmd>(address)
            ->IfOver([=](const Ref<TestCallCmd>& test) {
                if (IsConnectionError(test->Response()->Exception))
                    ShowMessage("It doesn't answer.");
                else
                    changeServer();
            })
            ->Execute();
    });
}

/// Adds a button for each type of notification in the game. A tap shows the notification.
void NotificationDevelopmentPopupContext::OnEnabled() {
    auto buttons = List<DevelopmentButtonContext::State>::New();
    for (const auto& test : TestNotification::All())
        buttons.Add({test.Name, [&test](const String&) {
                         const auto notification = test.Make(AppModel::ReadUser());
                         if (!notification) return Log.WarnFormat("There is nothing for '{0}'", test.Name);
                         AppModel::EditUser().Notifications().Enqueue(notification);
                     }});
    Buttons->Set(buttons);
}

/// Adds two buttons for each type of notification that the device shows while the game is closed. One button schedules
/// the notification, which then appears after 15 seconds. The other button cancels it.
void LocalNotificationDevelopmentPopupContext::OnEnabled() {
    using enum NotificationTypeId;
    auto buttons = List<DevelopmentButtonContext::State>::New();
    const auto add = [&](NotificationTypeId type, Func<Ref<LocalNotification>(DateTime)> make) {
        const auto scheduled = std::make_shared<Ref<LocalNotification>>();
        buttons.Add({.Name = vantrel::ToString(type),
                     .Run =
                         [=](const String&) {
                             const auto soon = AppModel::ReadUser().Normalization().Time() + TimeSpan::FromSeconds(15);
                             *scheduled = make(soon);
                             Service<ILocalNotificationManager>()->Schedule(*scheduled);
                         },
                     .Cancel =
                         [=] {
                             if (*scheduled) Service<ILocalNotificationManager>()->Cancel(*scheduled);
                             *scheduled = nullptr;
                         }});
    };
    for (const auto type :
         {BuildingFinished, ResearchFinished, SkillFinished, TroopsFinished, DailyQuestFinished,
          ResourcesConversionFinished, RobberyAvailable, DailyQuestsRefresh, AvailableChestAward, GiftsAvailable,
          ResourceConsumptionBoostExpired, ResourceBoostExpired, InventoryItemDismantled, InventoryItemUpgraded,
          DragonExpired, AbilityFinished, TroopsTierFinished, ExternalBuildingFinished, ExternalBuildingDeployed,
          ExternalBuildingRevived})
        add(type, [type](DateTime soon) { return New<LocalNotification>(type, soon); });
    // The notification appears two hours before the effect ends. To show it at `soon`, let the effect end two hours
    // later.
    add(UserEffectExpired, [](DateTime soon) {
        return LocalNotification::EffectExpired(EffectTypeId::BunkerTroopsCapacity, soon + TimeSpan::FromHours(2));
    });
    add(UnitArrived, [](DateTime soon) { return LocalNotification::UnitArrived(*New<Unit>(), soon); });
    Buttons->Set(buttons);
}

/// The account data that the developer entered last. It is lost when the program ends.
struct ForcedLogin {
    String SocialId, AuthKey, Email, Password, ClusterId;
    bool PasswordHashed = false;
};
static ForcedLogin& LastLogin() {
    static auto& last = *new ForcedLogin{"", "", "", "", ""};
    return last;
}

/// Fills in the account data that the developer entered last.
void ForceLoginPopupContext::OnEnabled() {
    const auto& last = LastLogin();
    SocialId.Set(last.SocialId);
    AuthKey.Set(last.AuthKey);
    Email.Set(last.Email);
    Password.Set(last.Password);
    PasswordHashed.Set(last.PasswordHashed);
    ClusterId.Set(last.ClusterId);
}

/// Restarts the game and signs in with the account that the developer has entered. The developer must enter the
/// account's id and key, or its e-mail address and password. Both pairs can be entered too.
void ForceLoginPopupContext::DoLogin() {
    int32_t cluster = 0;
    if (!TryParse(ClusterId.Value().View(), cluster)) return ShowMessage("Failed to force login: invalid clusterId");
    int64_t id = 0;
    const bool hasIdAndKey = TryParse(SocialId.Value().View(), id) && AuthKey.Value() != "";
    const bool hasEmail = Email.Value() != "" && Password.Value() != "";
    if (!hasIdAndKey && !hasEmail) return ShowMessage("Failed to force login: invalid input data");
    LastLogin() = {SocialId, AuthKey, Email, Password, ClusterId, PasswordHashed};
    const auto hash = PasswordHashed ? Password.Value() : LoginParams::HashPassword(Password.Value().View());
    auto params = LoginParams::Default();
    if (hasIdAndKey) {
        // Store the account on the device, because a login with the default parameters uses the stored account.
        const auto user = New<DeviceUser>();
        user->Credentials = New<PrimaryCredentials>();
        user->Credentials->Id = id;
        user->Credentials->AuthKey = AuthKey;
        if (hasEmail) {
            user->GlobalCredentials = New<GlobalAuthCredentials>();
            user->GlobalCredentials->Email = Email;
            user->GlobalCredentials->Password = hash;
        }
        AppModel::Auth().SetDeviceUser(cluster, user, /*guest=*/!hasEmail);
    } else {
        params = LoginParams::Global(Email, hash, cluster);
    }
    Service<ILoginManager>()->RequestRestart(params);
}

}
