#pragma once

#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"

namespace vantrel {

/// A line of a small chat: the name as wide as it is, and the message in the rest of the line.
class UUIMiniChatItemSizeSetter : public Component {
    VANTREL_OBJECT(UUIMiniChatItemSizeSetter)
    Link<Text> Name;
    Link<Text> Message;
    float Spacing = 12;

protected:
    void EachFrameLate() override;
};

}
