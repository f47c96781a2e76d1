#include "screens/chat/ChatMessagesReader.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(ReadableChatMessageBinding, CommandBinding)
VANTREL_TYPE(UUIChatMessagesReader, Component, FIELD(TimeDelta))

/// Checks every `TimeDelta` seconds which messages are visible, and marks them as read. The centre of a message must be
/// visible.
void UUIChatMessagesReader::EachFrame() {
    _time += TimeCore::DeltaTime();
    if (_time < TimeDelta) return;
    _time = 0;
    const auto view = Node()->Get<ScrollView>();
    if (!view) return;
    for (const auto& message : Node()->GetAllBelow<ReadableChatMessageBinding>()) {
        const auto* rect = RectTransform::Of(message->Node().Get());
        if (rect && view->SeenOf(*rect).Contains(rect->Rect().Center())) message->Read();
    }
}

}
