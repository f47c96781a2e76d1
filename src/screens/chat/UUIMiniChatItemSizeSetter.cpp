#include "screens/chat/UUIMiniChatItemSizeSetter.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(UUIMiniChatItemSizeSetter, Component,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.UUIMiniChatItemSizeSetter", FIELD(Name), FIELD(Message), FIELD(Spacing))

/// Gives the name the width that it needs, and the rest of the line to the message.
void UUIMiniChatItemSizeSetter::EachFrameLate() {
    if (!Name || !Message) return;
    const float width = Name->SizeOn(0).preferred;
    Name->Rectangle().SetPivot({0, 0.5f});
    Name->Rectangle().SetSize(0, width);
    Message->Rectangle().SetPivot({0, 0.5f});
    Message->Rectangle().SetOffsetMin({width + Spacing, 0});
    Message->Rectangle().SetOffsetMax({});
}

}
