#pragma once

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

/// Shows the questions of the authentication service.
class AskQuestionPopupManager : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;

private:
    EventSubscriber _subscriber;
};

}
