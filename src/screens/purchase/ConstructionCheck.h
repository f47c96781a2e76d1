#pragma once

#include "base/Action.h"
#include "model/player/UserRef.h"

namespace vantrel {

class AlertPopupContextState;
class Resources;
class SceneObject;

/// Returns true if the player can build or research the next level now. Otherwise shows the reason or offers what is
/// missing. `onReady` is called when the player has everything.
bool CheckConstruction(const UserRef<SceneObject>& object, const Ref<Resources>& price, bool isInstant,
                       const Action<>& onReady = nullptr);

/// Returns the question before a construction or research is cancelled. It says how much of the price the player gets
/// back.
Ref<AlertPopupContextState> CancelQuestion(const UserRef<SceneObject>& object);
/// Returns the action for the answer "yes". If the job can't be cancelled any more by then, the action only shows a
/// message.
Action<> UnlessTooLateToCancel(const UserRef<SceneObject>& object, const Action<>& cancel);

}
