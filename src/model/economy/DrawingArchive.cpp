#include "model/economy/DrawingArchive.h"

#include "base/Register.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(DrawingArchive, Object,
    FIELD(Drawings, "d"),
    FIELD(ClicksForUserIds, "c"),
    FIELD(ClicksFromUserIds, "o"),
    FIELD(LastClickDateByOtherUser, "y"),
    FIELD(CurrentClicksCount, "x"),
    FIELD(AddedDrawingPartsForClicks, "a"))

/// Updates the player's drawings with newer data from the server, and notifies the screens about new and removed
/// drawings.
void DrawingArchive::Update(UserEditGuard& user, const Ref<DrawingArchive>& other) {
    auto drawings = Drawings;
    UpdatableUtils::UpdateAll(
        user, drawings, other->Drawings, &SceneObject::TypeId,
        [](UserEditGuard& user, const Ref<SceneObject>& drawing) { user.Drawings().OnAdded.Enqueue(drawing); },
        [](UserEditGuard& user, const Ref<SceneObject>& drawing) { user.Drawings().OnRemoved.Enqueue(drawing); });
    // `drawings` is now up to date and still contains the old objects, to which screens can refer. CopyMembers()
    // replaces `Drawings` by the server's list, so restore `drawings` afterwards.
    UpdatableUtils::CopyMembers(*this, *other);
    Drawings = drawings;
}

}
