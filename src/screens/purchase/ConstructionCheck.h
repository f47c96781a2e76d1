#pragma once

#include "base/Action.h"
#include "model/player/UserRef.h"

namespace vantrel {

class AlertPopupContextState;
class Resources;
class SceneObject;

/// Whether the player can have the next level of a building or technology now. Otherwise he is told why not, or offered
/// what he lacks: `onReady` comes once he has that.
bool CheckConstruction(const UserRef<SceneObject>& object, const Ref<Resources>& price, bool isInstant,
                       const Action<>& onReady = nullptr);

/// Before it is cancelled, which costs a part of the price: with what comes back.
Ref<AlertPopupContextState> CancelQuestion(const UserRef<SceneObject>& object);
/// What follows that question. The player may have thought for too long: then he is only told so.
Action<> UnlessTooLateToCancel(const UserRef<SceneObject>& object, const Action<>& cancel);

}
