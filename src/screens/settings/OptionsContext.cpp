#include "screens/settings/OptionsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Locator.h"
#include "model/config/StaticData.h"
#include "model/config/StaticNotificationData.h"
#include "model/market/GiftApplyCodeCmd.h"
#include "model/market/GiftsWrapper.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/SetNotificationSettingsCmd.h"
#include "model/messages/SetUserLocaleCmd.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/QuestStates.h"
#include "screens/login/ChooseLanguageContext.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/LoginParams.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "session/login/AuthCommands.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(NotificationSettingsItemContext, Context,
    FIELD(Notifications), FIELD(NotificationState), METHOD(SetNotificationState))
VANTREL_TYPE(GiftCodeContext, RefreshableContext,
    FIELD(GiftCode), FIELD(IsAvailable), FIELD(ShowAlert), METHOD(OnApplyClick))
VANTREL_TYPE(OptionsContext, RefreshableContext,
    FIELD(MusicOn), FIELD(SoundOn), FIELD(AnimationOn), FIELD(HdMode), FIELD(IncognitoOn),
    FIELD(NotificationInternalOn), FIELD(HdModeIsSupported), FIELD(AnimationIsSupported), FIELD(IncognitoIsSupported),
    FIELD(IsGiftCodeAvailable), FIELD(GiftCode), FIELD(Languages), FIELD(Notifications), METHOD(OnSave))

void NotificationSettingsItemContext::Set(const State& state) {
    _group = state.Group;
    Notifications.Set(state.Name);
    NotificationState.Set(state.Notification);
}

void NotificationSettingsItemContext::SetNotificationState(int32_t state) {
    NotificationState.Set(state);
    IsUnsaved = true;
}

void GiftCodeContext::SetUp() {
    GiftCode.OnChange.Subscribe([this] { ShowAlert.Set(false); });
}

void GiftCodeContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void GiftCodeContext::Refresh(const UserReadGuard& user) {
    const auto blockedTo = user.Gifts().BlockedTo();
    const bool wasAvailable = IsAvailable;
    IsAvailable.Set(!blockedTo || *blockedTo <= AppModel::ServerTime().UtcNow());
    // After too many wrong codes, the player can't enter any code for some time. Show a message when this time begins.
    if (wasAvailable && !IsAvailable) AppViewModel::Popups()->Open(PopupType::IncorrectUsageGiftCodePopup);
}

/// Sends the code to the server and shows the gift. Shows a warning if the player hasn't entered a code.
void GiftCodeContext::OnApplyClick() {
    if (GiftCode.Value() == "") return void(ShowAlert.Set(true));
    // If the server has already accepted this code and the player hasn't collected the gift yet, show the gift again.
    if (GiftCode == _appliedCode && ShowGift()) return;
    Do(New<GiftApplyCodeCmd>(GiftCode.Value())->BlockUi()->IfOk([self = Ref(this), code = GiftCode.Value()] {
        self->_appliedCode = code;
        self->ShowGift();
    }));
}

/// Opens the popup with the gift. Returns false if there is no gift to collect.
bool GiftCodeContext::ShowGift() {
    const auto user = AppModel::ReadUser();
    // The server sends a gift as a quest. If there are several, show the last one.
    const auto gift = user.Quests().OpenedStates().LastOrDefault(
        [](const auto& state) { return QuestWrapper::IsDynamicGift(*state); });
    if (gift) AppViewModel::Popups()->Open(PopupType::GiftRewardPopup, New<GiftRewardPopupState>(UserRef(user, gift)));
    return gift != nullptr;
}

static bool IsAnimationOn() {
    auto& settings = AppModel::Settings();
    return !settings.AnimationBlocked && settings.AnimationEnabled() == SettingState::Enabled;
}

static bool IsIncognito() {
    const auto player = AppModel::Settings().SocialUser();
    return player && player->Data && player->Data->IncognitoMode;
}

static Language CurrentLanguage(const UserReadGuard& user) {
    return LanguageHelper::GetLanguage(user.GameSettings().LocaleName());
}

/// Subscribes to all controls of the tab. A change of a control calls the method that applies this setting.
void OptionsContext::SetUp() {
    MusicOn->IsOn.OnChange.Subscribe({this, &OptionsContext::OnMusic});
    SoundOn->IsOn.OnChange.Subscribe({this, &OptionsContext::OnSound});
    AnimationOn->IsOn.OnChange.Subscribe({this, &OptionsContext::OnAnimation});
    HdMode->IsOn.OnChange.Subscribe({this, &OptionsContext::OnHdMode});
    IncognitoOn->IsOn.OnChange.Subscribe({this, &OptionsContext::OnIncognito});
    NotificationInternalOn->IsOn.OnChange.Subscribe({this, &OptionsContext::OnInternalNotifications});
    Languages->OnItemSelected.Subscribe({this, &OptionsContext::OnLanguage});
    // At the end of the session, the page closes too late to send a request. So save the settings before.
    _subscriber.Subscribe<GlobalEventSessionEnding>("OptionsContext",
                                                    [this](const GlobalEventSessionEnding&) { OnDisabled(); });
}

void OptionsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.GameSettings().OnChanged); }

/// Sets the controls to the current settings. Fills the lists of languages and notifications only the first time.
void OptionsContext::Refresh(const UserReadGuard& user) {
    const auto features = Features();
    MusicOn->Set(user.GameSettings().MusicEnabled());
    SoundOn->Set(user.GameSettings().SoundsEnabled());
    NotificationInternalOn->Set(user.Notifications().IsEnabled());
    IncognitoOn->Set(IsIncognito());
    IncognitoIsSupported.Set(features->IncognitoModeEnabled);
    IsGiftCodeAvailable.Set(features->Gift->IsEnabled());
    AnimationIsSupported.Set(!AppModel::Settings().AnimationBlocked);
    AnimationOn->Set(IsAnimationOn());
    HdModeIsSupported.Set(AppViewModel::AppView()->IsHdModeSwitchable());
    HdMode->Set(AppViewModel::AppView()->IsHdModeEnabled());
    Languages->SetIndex(static_cast<int32_t>(CurrentLanguage(user)));

    // The player changes several notifications and then saves them together. Filling the lists again would undo the
    // changes that aren't saved yet.
    if (!_areListsFilled) FillLists(user);
    _areListsFilled = true;
}

/// Lists the languages and the groups of notifications that the player can turn on and off.
void OptionsContext::FillLists(const UserReadGuard& user) {
    const auto languages = ChooseLanguageContext::GetLanguages().Select([](Language language) {
        return DropDownContext::Item{LanguageHelper::LocalizedName(language), static_cast<int32_t>(language)};
    });
    Languages->Set(languages, static_cast<int32_t>(CurrentLanguage(user)));
    auto groups = List<NotificationSettingsItemContext::State>::New();
    if (const auto settings = StaticData::Current()->GetNotificationsSettings())
        for (const auto& [group, data] : settings)
            if (data)
                groups.Add(
                    {group, LocalizedText::TextOf(data->GroupName), user.Notifications().GetStateForGroup(group)});
    Notifications->Set(groups);
}

static void Restart() { Service<ILoginManager>()->RequestRestart(LoginParams::Default()); }

static SettingState StateOf(bool isOn) { return isOn ? SettingState::Enabled : SettingState::Disabled; }

void OptionsContext::Reset() { MarkAsDirty(); }

void OptionsContext::OnMusic() {
    if (MusicOn->IsOn != AppModel::ReadUser().GameSettings().MusicEnabled())
        AppModel::EditUser().GameSettings().SetMusicEnabled(MusicOn->IsOn);
}

void OptionsContext::OnSound() {
    if (SoundOn->IsOn != AppModel::ReadUser().GameSettings().SoundsEnabled())
        AppModel::EditUser().GameSettings().SetSoundsEnabled(SoundOn->IsOn);
}

/// Called when the player turns animations on or off. Asks for a confirmation, because the game must restart. Then
/// saves the setting and restarts the game.
void OptionsContext::OnAnimation() {
    const bool isOn = AnimationOn->IsOn;
    if (isOn == IsAnimationOn()) return;
    const Action<> restoreSwitch(this, &OptionsContext::Reset);
    const Action<> askForRestart = [=] {
        vantrel::Ask(
            Choice(Localized("popup-options-animationRebootConfirmation")),
            [=] {
                AppModel::Settings().SetAnimationEnabled(StateOf(isOn));
                Restart();
            },
            /*onNo=*/restoreSwitch, /*onClosed=*/restoreSwitch);
    };
    // On devices with little memory, animations are off by default, because they can slow down the game. So first ask
    // if the player really wants to turn them on.
    const bool mightSlowDownGame = isOn && !AppModel::Settings().DefaultAnimationValue;
    if (mightSlowDownGame)
        vantrel::Ask(Choice(Localized("popup-options-animationLagConfirmation")), askForRestart, /*onNo=*/restoreSwitch,
                     /*onClosed=*/restoreSwitch);
    else
        askForRestart();
}

/// Saves the setting for high resolution and restarts the game after a confirmation.
void OptionsContext::OnHdMode() {
    if (HdMode->IsOn == AppViewModel::AppView()->IsHdModeEnabled()) return;
    const Action<> restoreSwitch(this, &OptionsContext::Reset);
    vantrel::Ask(
        Choice(Localized("popup-options-hdModeRebootConfirmation")),
        [isOn = HdMode->IsOn.Value()] {
            AppModel::Settings().SetHdModeEnabled(StateOf(isOn));
            Restart();
        },
        /*onNo=*/restoreSwitch, /*onClosed=*/restoreSwitch);
}

/// Sends the command to the server, and blocks the screen until the answer arrives. If the command succeeds, calls
/// `onOk` and restarts the game. Otherwise, calls `onError`.
template <class TCmd>
static void RunAndRestart(const Ref<TCmd>& cmd, Action<> onOk, Action<> onError) {
    BlockScreenDuring(cmd)
        ->IfOk([onOk = std::move(onOk)] {
            onOk.SafeInvoke();
            Restart();
        })
        ->IfError(std::move(onError))
        ->Execute();
}

/// Hides or shows the player's profile after a confirmation. Then restarts the game, because the setting applies only
/// after a restart.
void OptionsContext::OnIncognito() {
    const bool isOn = IncognitoOn->IsOn;
    if (isOn == IsIncognito()) return;
    const Action<> restoreSwitch(this, &OptionsContext::Reset);
    vantrel::Ask(
        Choice(Localized("popup-options-incognitoRebootConfirmation")),
        [=] { RunAndRestart(New<SetAllowShowProfileCmd>(/*allowShow=*/!isOn), /*onOk=*/nullptr, restoreSwitch); },
        /*onNo=*/restoreSwitch, /*onClosed=*/restoreSwitch);
}

/// Enables or disables all notifications after a confirmation. At the end, sets the switch to the saved setting,
/// because the player or the server may have refused the change.
void OptionsContext::OnInternalNotifications() {
    const bool areOn = AppModel::ReadUser().Notifications().IsEnabled();
    if (NotificationInternalOn->IsOn == areOn) return;
    const Action<> restoreSwitch(this, &OptionsContext::Reset);
    const Ref<SetNotificationSettingsCmd> cmd = areOn
                                                    ? Ref<SetNotificationSettingsCmd>(New<DisableNotificationsCmd>())
                                                    : Ref<SetNotificationSettingsCmd>(New<EnableNotificationsCmd>());
    cmd->IfFinished(restoreSwitch);
    // Don't use DoLater() here. It skips the command while OnSave() is still running, and the switch would stay in the
    // wrong position.
    vantrel::Ask(
        Localized(areOn ? "popup-options-notificationInternalDisabled-confirmation"
                        : "popup-options-notificationInternalEnabled-confirmation"),
        [cmd] { cmd->Execute(); }, /*onNo=*/restoreSwitch, /*onClosed=*/restoreSwitch);
}

/// Returns the command that saves the settings for notifications of the device. The player chooses one setting for a
/// whole group of notifications, but the server needs a setting for each type. So each type gets the setting of its
/// group.
Ref<SetNotificationSettingsCmd> OptionsContext::SavingNotifications() {
    auto states = Dictionary<int32_t, NotificationState>::New();
    for (int32_t i = 0; i < Notifications->Count(); ++i) {
        const auto item = (*Notifications)[i];
        item->IsUnsaved = false;
        const auto group = StaticData::Current()->GetNotificationGroupData(item->Group());
        if (group && group->NotificationTypes)
            for (const auto type : group->NotificationTypes)
                states.Set(type, NotificationState{item->NotificationState.Value()});
    }
    return New<SetNotificationSettingsCmd>(states)->IfError([self = Ref(this)] {
        for (int32_t i = 0; i < self->Notifications->Count(); ++i) (*self->Notifications)[i]->IsUnsaved = true;
    });
}

void OptionsContext::OnSave() {
    if (IsBusy) return;
    Do(SavingNotifications()->IfOk([] { ShowMessage("ui-notification-notificationSettingsSaved"); }));
}

/// Saves changed settings for notifications when the page closes, even if the player hasn't tapped "Save". This button
/// is often below the edge of the screen, so players can miss it.
void OptionsContext::OnDisabled() {
    if (!AppModel::IsActive()) return;
    for (int32_t i = 0; i < Notifications->Count(); ++i)
        if ((*Notifications)[i]->IsUnsaved) return SavingNotifications()->Execute();
}

/// Changes the language and restarts the game after a confirmation.
void OptionsContext::OnLanguage() {
    const Language language{Languages->Index()};
    const auto locale = LanguageHelper::ToLocale(language);
    if (language == CurrentLanguage(AppModel::ReadUser()) || String::IsNullOrEmpty(locale)) return;
    const Action<> restoreSwitch(this, &OptionsContext::Reset);
    vantrel::Ask(
        Choice(Localized("popup-options-languageRebootConfirmation")),
        [=] {
            RunAndRestart(
                New<SetUserLocaleCmd>(locale), [locale] { AppModel::Settings().SaveDeviceLocale(locale); },
                restoreSwitch);
        },
        /*onNo=*/restoreSwitch, /*onClosed=*/restoreSwitch);
}

}
