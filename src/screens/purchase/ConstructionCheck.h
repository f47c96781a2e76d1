#pragma once

#include "base/Action.h"
#include "model/player/UserRef.h"

namespace vantrel {

class AlertPopupContextState;
class Resources;
class SceneObject;

/// Returns true if the player can build or research the next level now. Otherwise shows the reason and returns false.
/// If resources are missing, the player can get them first: `onReady` is then called as soon as the player has enough.
/// Pass true for `isInstant` if the player pays gold to finish the work at once.
bool CheckConstruction(const UserRef<SceneObject>& object, const Ref<Resources>& price, bool isInstant,
                       const Action<>& onReady = nullptr);

/// Returns the popup that asks whether to cancel a construction or research. It says how much of the price the player
/// gets back.
Ref<AlertPopupContextState> CancelQuestion(const UserRef<SceneObject>& object);
/// Returns an action that calls `cancel`, or shows a message if it is too late to cancel the construction.
Action<> UnlessTooLateToCancel(const UserRef<SceneObject>& object, const Action<>& cancel);

}
