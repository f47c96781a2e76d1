#pragma once

#include <string>

#include "base/Action.h"
#include "base/String.h"
#include "base/TimeSpan.h"
#include "core/EventSubscriber.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class FaultDto;
class IPopupState;
class Popup;
struct GlobalEventCmdError;

/// Shows the game in the terminal when it has no window. Once a second, it prints the player's name, the server's time,
/// the resources and what finishes next. It also prints errors. The player can't tap the buttons of popups in the
/// terminal, so this class selects one.
class TerminalView {
public:
    /// Create this object after `AppView::Start`, because the constructor subscribes to the popups of this view.
    TerminalView();
    ~TerminalView();

    /// Call this after each frame.
    void Refresh(bool isPlaying);

private:
    void OnError(const GlobalEventCmdError& error, const Ref<FaultDto>& fault, bool isOfLogin);
    void OnPopup(const Link<IPopupState>& popup);
    void AnswerPopup(const Popup& popup);
    void ShowStatus();
    /// Prints a text above the status.
    void Say(const String& text);
    void ClearStatus();

    const bool _isTerminal;  // otherwise the output goes to a file, where each status is added below the last one
    int _shownLines = 0;
    // The times of the next status and of the next attempt to log in. They are values of `IClock::Elapsed`.
    TimeSpan _nextStatus;
    TimeSpan _nextTry;
    Action<> _tryAgain;  // null unless the login has failed
    Link<IPopupState> _popup;  // opened in this frame
    bool _isPlaying = false;
    EventSubscriber _subscriber;
};

}
