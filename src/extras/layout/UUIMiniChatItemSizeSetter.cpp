#include "extras/layout/UUIMiniChatItemSizeSetter.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(UUIMiniChatItemSizeSetter, Component, FIELD(Name), FIELD(Message), FIELD(Spacing))

/// Gives the name the width that it needs, and the rest of the line to the message.
void UUIMiniChatItemSizeSetter::EachFrameLate() {
    if (!Name || !Message) return;
    constexpr int32_t Horizontal = 0;
    const float width = Name->SizeOn(Horizontal).preferred;
    Name->Rectangle().SetPivot({0, 0.5f});
    Name->Rectangle().SetSize(Horizontal, width);
    Message->Rectangle().SetPivot({0, 0.5f});
    Message->Rectangle().SetOffsetMin({width + Spacing, 0});
    Message->Rectangle().SetOffsetMax({});
}

}
