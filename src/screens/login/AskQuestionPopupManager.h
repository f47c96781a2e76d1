#pragma once

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

/// Shows the player what the authentication service asks him.
class AskQuestionPopupManager : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;

private:
    EventSubscriber _subscriber;
};

}
