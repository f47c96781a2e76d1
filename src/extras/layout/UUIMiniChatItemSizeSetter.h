#pragma once

#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"

namespace vantrel {

/// Arranges a line of the small chat. The name gets the width that it needs and the message gets the rest.
class UUIMiniChatItemSizeSetter : public Component {
    VANTREL_OBJECT(UUIMiniChatItemSizeSetter)
    Link<Text> Name;
    Link<Text> Message;
    float Spacing = 12;

protected:
    void EachFrameLate() override;
};

}
