#include "model/economy/DrawingWrapper.h"

#include "model/economy/DrawingArchive.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"

namespace vantrel {

bool DrawingWrapperReadOnly::HasCompleteDrawing(int32_t typeId) const {
    const auto& archive = GameData().DrawingArchive;
    return archive && archive->Drawings && archive->Drawings.Any([&](const auto& drawing) {
        return drawing->TypeId == typeId && drawing->Level() == 1;
    });
}

}
