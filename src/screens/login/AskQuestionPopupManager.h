#pragma once

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

/// Shows questions during the sign-in, for example which game account the player wants to use. Also asks for a
/// confirmation if a link changes the player's account.
class AskQuestionPopupManager : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;

private:
    EventSubscriber _subscriber;
};

}
