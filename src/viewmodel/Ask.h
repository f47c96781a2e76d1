#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class AlertPopupContextState;

/// Asks the player a question. Calls `onYes` after the first button ("Yes" or "OK"), `onNo` after the second one and
/// `onClosed` if the player closes the question without an answer.
///
/// In a context, use `Context::Ask` instead. When the player answers, the screen may already show something else, and
/// `Context::Ask` makes sure that the action still belongs to the question.
void Ask(const String& question, Action<> onYes, Action<> onNo = nullptr, Action<> onClosed = nullptr);
void Ask(const Ref<AlertPopupContextState>& question, Action<> onYes, Action<> onNo = nullptr,
         Action<> onClosed = nullptr);

/// Returns a question about something that can't be undone. Its "Yes" button is red.
///
///     Ask(Warning(Localized("friends-remove")), New<RemoveFriendCmd>(_id));
Ref<AlertPopupContextState> Warning(const String& question);
/// Returns a question with other buttons than "Yes" and "No". Without texts, the buttons are "OK" and "Cancel".
Ref<AlertPopupContextState> Choice(const String& question, const String& firstButton = nullptr,
                                   const String& secondButton = nullptr);
/// Returns a message that suggests something, for example to buy boosts. The first button has the text `firstButton`
/// and accepts the suggestion. The second button is "Close". Pass the message to `Ask`:
///
///     Ask(Suggestion(message, Localized("forms-boost-buyBoosts")), openShop);
Ref<AlertPopupContextState> Suggestion(const String& message, const String& firstButton);

/// Informs the player about a problem. The first button is "OK" and only closes the message. The second button calls
/// `openSolution`, which opens a screen where the player can solve the problem. `buttonKey` is the key of the second
/// button's text.
void OfferSolution(const String& message, const char* buttonKey, Action<> openSolution);

}
