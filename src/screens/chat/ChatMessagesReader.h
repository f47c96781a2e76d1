#pragma once

#include "engine/nodes/Component.h"
#include "view/binding/common/BaseBinding.h"

namespace vantrel {

/// Calls its message's method once the player has had it in sight.
class ReadableChatMessageBinding : public CommandBinding {
    VANTREL_OBJECT(ReadableChatMessageBinding)
    void Read() { InvokeCommand(); }
};

/// Looks from time to time which messages the node's `ScrollView` shows.
class UUIChatMessagesReader : public Component {
    VANTREL_OBJECT(UUIChatMessagesReader)
    /// In seconds.
    float TimeDelta = 1;

protected:
    void EachFrame() override;

private:
    float _time = 0;
};

}
