#pragma once

#include "engine/nodes/Component.h"
#include "view/binding/BaseBinding.h"

namespace vantrel {

/// Calls a method of the message's context when the player has seen the message. See `UUIChatMessagesReader`.
class ReadableChatMessageBinding : public CommandBinding {
    VANTREL_OBJECT(ReadableChatMessageBinding)
    void Read() { InvokeCommand(); }
};

/// Checks regularly which messages are visible in the node's `ScrollView`, and marks them as read.
class UUIChatMessagesReader : public Component {
    VANTREL_OBJECT(UUIChatMessagesReader)
    /// Seconds between two checks.
    float TimeDelta = 1;

protected:
    void EachFrame() override;

private:
    float _time = 0;
};

}
