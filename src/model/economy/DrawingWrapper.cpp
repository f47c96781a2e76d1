#include "model/economy/DrawingWrapper.h"

#include "model/economy/DrawingArchive.h"
#include "model/economy/DrawingPart.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "services/errors/ClientLogicException.h"
#include "services/errors/ErrorCode.h"

namespace vantrel {

Ref<SceneObject> DrawingWrapperReadOnly::GetDrawing(int32_t typeId) const {
    const auto& archive = GameData().DrawingArchive;
    if (!archive || !archive->Drawings) return nullptr;
    return archive->Drawings.FirstOrDefault([&](const auto& drawing) { return drawing->TypeId == typeId; });
}

bool DrawingWrapperReadOnly::HasCompleteDrawing(int32_t typeId) const {
    const auto drawing = GetDrawing(typeId);
    return drawing && drawing->Level() == 1;
}

void DrawingWrapper::AddDrawingPart(const DrawingPart& part) {
    auto drawing = GetDrawing(part.TypeId);
    if (!drawing) {
        drawing = SceneObjectFactory::MakeDrawing(part.TypeId);
        auto& archive = GameData().DrawingArchive;
        if (!archive) archive = New<DrawingArchive>();
        if (!archive->Drawings) archive->Drawings = List<Ref<SceneObject>>::New();
        archive->Drawings.Add(drawing);
    }
    ++drawing->DrawingInfo->DrawingParts[part.Part];
    OnAdded.Enqueue(drawing);
}

void DrawingWrapper::RemoveDrawingPart(const DrawingPart& part) {
    const auto drawing = GetDrawing(part.TypeId);
    if (!drawing) throw ClientLogicException(ErrorCode::Drawing_NotFound, "Drawing was not found");
    auto& count = drawing->DrawingInfo->DrawingParts[part.Part];
    if (count <= 0) throw ClientLogicException(ErrorCode::Drawing_PartNotFound, "Drawing part was not found");
    --count;
    OnRemoved.Enqueue(drawing);
}

}
