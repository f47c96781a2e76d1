#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class DrawingPart;
class SceneObject;
class UserEditGuard;

/// The drawings of the player. The player collects each drawing in parts. Some technologies can only be researched with
/// a complete drawing.
class DrawingArchive : public Object {
    VANTREL_OBJECT(DrawingArchive)
    List<Ref<SceneObject>> Drawings;  // one for each type
    List<int64_t> ClicksForUserIds;
    List<int64_t> ClicksFromUserIds;
    std::optional<DateTime> LastClickDateByOtherUser;
    int32_t CurrentClicksCount = 0;
    List<Ref<const DrawingPart>> AddedDrawingPartsForClicks;

    void Update(UserEditGuard& user, const Ref<DrawingArchive>& other);
};

}
