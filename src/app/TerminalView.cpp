#include "app/TerminalView.h"

#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <utility>

#include "base/text/Format.h"
#include "base/text/Url.h"
#include "base/text/Utf8.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/application/EngineApplication.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Text.h"
#include "model/army/TroopsFactory.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyCenter.h"
#include "model/map/UserWorldData.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Sector.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "system/Clock.h"
#include "system/System.h"
#include "view/shell/Popup.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/login/LoginManager.h"
#include "viewmodel/popups/AlertPopupContext.h"

namespace vantrel {

namespace {

constexpr struct {
    const char* name;
    double Resources::* amount;
} ResourceNames[] = {
    {"gold", &Resources::GoldMoney},
    {"credits", &Resources::Money},
    {"uranium", &Resources::Uranium},
    {"titanite", &Resources::Titanite},
    {"biochips", &Resources::Biochips},
    {"black crystals", &Resources::BlackCrystals},
    {"construction items", &Resources::ConstructionItems},
    {"topaz", &Resources::Topazes},
    {"plasma", &Resources::FuturePlasma},
};

/// Returns what finishes first: a building, a technology, troops in training or a march. Sets `time` to the time at
/// which it finishes. Returns null if nothing is underway.
String NextFinished(const UserEditGuard& user, DateTime& time) {
    const auto& data = *user.RawGameData();
    const auto name = [](const Ref<SceneObject>& object) {
        const auto type = object->Type();
        return Format("{0}, level {1},", type ? type->Name->ToString() : object->ToString(), object->NextLevel());
    };
    String next;
    // Each function below looks for something that finishes before `time`. If it finds something, it lowers `time`.
    time = DateTime::MaxValue();
    if (data.Sector)
        if (const auto building = data.Sector->GetNextFinishedBuilding(user, time)) next = name(building);
    if (data.TechnologyCenter)
        if (const auto technology = data.TechnologyCenter->GetNextResearchedTechnology(user, time))
            next = name(technology);
    const auto factory = data.TroopsData ? data.TroopsData->TroopsFactory : nullptr;
    if (factory && factory->GetNextFinishedOrder(user, time)) next = "troops in training";
    if (data.WorldData && data.WorldData->GetNextArrivedUnit(user, time)) next = "a unit's arrival";
    return next;
}

/// Returns the lines that the terminal shows: the player's name and level, the server's time, the resources and what
/// finishes next. Returns an empty text while another thread uses the player's state.
std::string StatusText() {
    auto user = AppModel::TryEditUser();
    if (!user) return {};
    Normalizer::Normalize(user);  // advances the player's state to the server's time
    const auto& data = *user.RawGameData();
    std::string text;
    const auto now = AppModel::ServerTime().UtcNow();
    const auto add = [&](const String& part) { text += part.View(); };
    add(Format("{0}, level {1}, {2:yyyy-MM-dd HH:mm:ss}\n",
               data.Sector && !String::IsNullOrEmpty(data.Sector->Name) ? data.Sector->Name
                                                                         : Format("Player {0}", user.Id()),
               data.Account->Level, now));
    const auto& amounts = *data.Account->Resources;
    const auto& rates = user.Resources().ResourcesPerHour;
    for (const auto& [name, amount] : ResourceNames) {
        // Write a resource like "credits 1,200 (+300/h)".
        const double rate = rates ? (*rates).*amount : 0;
        const String hourly = rate == 0 ? String("") : Format(" ({0:+#,0;-#,0}/h)", rate);
        add(Format("  {0,-18} {1,14:#,0}{2}\n", name, std::floor(amounts.*amount), hourly));
    }
    DateTime time;
    if (const auto next = NextFinished(user, time); !next.IsNull())
        add(Format("  Next: {0} in {1}\n", next, FormatHelper::GetDateTimeString(time - now, /*includeSeconds=*/true)));
    return text;
}

/// Prints a text without its control characters. The text may contain the names of other players, which mustn't change
/// the colours or the content of the terminal. Ends the game if nobody reads its output any more.
void Print(std::string_view text) {
    std::string printed;
    for (const char32_t c : Utf8::Characters(text)) {
        const bool isControl = (c < ' ' && c != '\n') || (c >= 0x7F && c < 0xA0);
        if (!isControl) Utf8::Add(printed, c);
    }
    std::fputs(printed.c_str(), stdout);
    if (std::fflush(stdout) != 0 && errno == EPIPE) EngineApplication::Quit();
}

}

/// Subscribes to errors and popups. They wait for a tap on one of their buttons, which isn't possible in the terminal.
/// So this class selects a button instead of the player.
TerminalView::TerminalView() : _isTerminal(isatty(STDOUT_FILENO)) {
    _subscriber.Subscribe<GlobalEventGameCmdError>("TerminalView", [this](const GlobalEventGameCmdError& error) {
        OnError(error, error.FaultDto(), /*isOfLogin=*/false);
    });
    _subscriber.Subscribe<GlobalEventHttpCmdError>("TerminalView", [this](const GlobalEventHttpCmdError& error) {
        OnError(error, error.FaultDto, error.Tag == LoginManager::ErrorTag);
    });
    for (const auto& layer : {AppViewModel::Popups(), AppViewModel::ModalPopups(), AppViewModel::Alerts()})
        _subscriber.Subscribe(layer->PopupChanged(), [this](const Link<IPopupState>& popup) { OnPopup(popup); });
}

TerminalView::~TerminalView() {
    if (_isPlaying) Say("Goodbye.");
}

/// Prints an error and answers its popup for the player. Selects "Retry" if there is such a button, otherwise
/// "Relogin", otherwise "Continue". After a failed login, first waits some seconds.
///
/// `fault` is the error that the server has sent. An error of the login (`isOfLogin`) always has one. For other errors,
/// it can be null.
void TerminalView::OnError(const GlobalEventCmdError& error, const Ref<FaultDto>& fault, bool isOfLogin) {
    if (GameCmdCoordinator::IsReplaced()) return;  // Refresh() ends the game
    const auto& message = error.Message->MainMessage;
    auto answer = ErrorDialogResult::Continue;
    if (HasFlag(error.Buttons, ErrorDialogResult::Relogin)) answer = ErrorDialogResult::Relogin;
    if (HasFlag(error.Buttons, ErrorDialogResult::Retry)) answer = ErrorDialogResult::Retry;
    if (!isOfLogin) {
        Say(message);
        return error.ResultProcessingAction.SafeInvoke(answer);
    }
    constexpr int32_t ShortestWaitInMs = 5000;
    const int32_t wait = std::max(error.TimeoutMs, ShortestWaitInMs);
    Say(Format("Can't sign in at {0}: {1} ({2})\nTrying again in {3} seconds. Ctrl-C ends the game.",
               HideQueryValues(AppModel::Settings().Login()->AuthUrl), message, fault->Message, wait / 1000));
    _nextTry = System::Clock().Elapsed() + TimeSpan::FromMilliseconds(wait);
    _tryAgain = [action = error.ResultProcessingAction, answer] { action.SafeInvoke(answer); };
}

void TerminalView::OnPopup(const Link<IPopupState>& popup) {
    // During the login, the game waits until the popup is closed, so Refresh() will close `_popup`. In the main scene,
    // the game goes on while a popup is open, so ignore the popup.
    const bool isLoggingIn = AppViewModel::AppView()->CurrentScene() != SceneId::Main;
    if (isLoggingIn && popup && popup->IsOpened()) _popup = popup;
}

/// Prints the texts of the popup, without those of its buttons. Cancels the popup if possible. Otherwise the game can't
/// continue without a tap on a button, so it ends.
void TerminalView::AnswerPopup(const Popup& popup) {
    for (const auto& text : popup.Node()->GetAllBelow<Text>())
        if (!text->Node()->GetInParents<Selectable>() && !String::IsNullOrEmpty(text->GetText())) Say(text->GetText());
    const auto alert = popup.Context().As<AlertPopupContext>();
    if (alert && alert->IsCancellable) return alert->CancelAlert();
    if (!alert) Say("Open the game in a window to answer.");
    EngineApplication::Quit();
}

/// Answers a popup that was opened, tries a failed login again when its waiting time is over, and prints the status
/// once a second. Ends the game if the player has signed in on another device, and logs in again if the content of the
/// game has changed.
void TerminalView::Refresh(bool isPlaying) {
    _isPlaying = isPlaying;
    if (GameCmdCoordinator::IsReplaced() && !EngineApplication::IsQuitting()) {
        Say(Localized("model-logic-errorManager-otherDevice"));
        return EngineApplication::Quit();  // a new login would end the session on the other device
    }
    if (isPlaying && GameCmdCoordinator::IsOutdated())
        return Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    if (const auto popup = std::exchange(_popup, nullptr).As<Popup>()) AnswerPopup(*popup);
    const auto now = System::Clock().Elapsed();
    if (_tryAgain && now >= _nextTry) {
        const auto tryAgain = std::exchange(_tryAgain, nullptr);
        tryAgain();
    }
    if (!isPlaying || now < _nextStatus) return;
    ShowStatus();
    _nextStatus = now + TimeSpan::FromSeconds(1);
}

void TerminalView::ShowStatus() {
    const auto text = StatusText();
    if (text.empty()) return;  // the old status stays for another second
    ClearStatus();
    if (_isTerminal) _shownLines = static_cast<int>(std::count(text.begin(), text.end(), '\n'));
    Print(text);
}

void TerminalView::Say(const String& text) {
    ClearStatus();
    Print(text.ViewOrEmpty());
    Print("\n");
}

void TerminalView::ClearStatus() {
    if (_shownLines) std::printf("\033[%dA\033[J", _shownLines);
    _shownLines = 0;
}

}
