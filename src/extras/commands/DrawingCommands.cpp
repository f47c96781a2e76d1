#include "extras/commands/DrawingCommands.h"

#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

/// Checks if the player has all the parts of drawings that are to be sold. The player can have several copies of a
/// part. `parts` contains a part once for each copy to sell.
void SellDrawingCmd::Validate(const UserReadGuard& user, const Parts& parts) {
    for (const auto& part : parts) {
        const auto drawing = user.Drawings().GetDrawing(part->TypeId);
        const int32_t soldCount =
            parts.Count([&](const auto& other) { return other->TypeId == part->TypeId && other->Part == part->Part; });
        if (!drawing || drawing->DrawingInfo->DrawingParts[part->Part] < soldCount)
            throw ClientLogicException(ErrorCode::Drawing_PartNotFound, "Drawing part not found");
        if (!StaticData::GetObjectType(part->TypeId))
            throw ClientLogicException(ErrorCode::Drawing_NotFound, "Drawing type not found");
    }
}

/// Removes the sold parts of drawings, and adds their price to the player's resources, before the server has answered.
void SellDrawingCmd::PreEdit(UserEditGuard& user, const Parts& parts) {
    _price = New<Resources>();
    for (const auto& part : parts) {
        _price->Add(*user.Drawings().GetDrawingPartPrice(*part));
        user.Drawings().RemoveDrawingPart(*part);
        AddUndo([part](UserEditGuard& user) { user.Drawings().AddDrawingPart(*part); });
    }
    user.Resources().Add(*_price);
    AddUndo([price = _price](UserEditGuard& user) { user.Resources().Subtract(*price); });
}

void SellDrawingCmd::Edit(UserEditGuard& user, const Parts&, const Ref<Resources>&) {
    user.Stats().MinedResources(*_price);
}

}
