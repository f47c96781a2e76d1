/*
 * Manages the player's drawings, where each drawing type is one SceneObject with a counter for
 * each of its parts. Lookups go through Get(), which hides a missing archive behind an empty list.
 * AddDrawingPart() and RemoveDrawingPart() change the counters and then queue an event with the
 * drawing. AddDrawing() creates the archive on demand but queues no event itself.
 */
#include "model/economy/DrawingWrapper.h"

#include <algorithm>
#include <limits>

#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingArchive.h"
#include "model/economy/DrawingPart.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_USER_PART(DrawingWrapper, DrawingArchive)

List<Ref<SceneObject>> DrawingWrapper::Get() const {
    const auto& archive = GameData().DrawingArchive;
    return archive && archive->Drawings ? archive->Drawings : List<Ref<SceneObject>>::New();
}

Ref<SceneObject> DrawingWrapper::GetDrawing(int32_t typeId) const {
    return Get().FirstOrDefault([&](const auto& drawing) { return drawing->TypeId == typeId; });
}

Ref<SceneObject> DrawingWrapper::GetDrawingForTechnology(int32_t technologyTypeId) const {
    return GetDrawing(StaticData::GetDrawingId(technologyTypeId));
}

// The part index must be valid for this drawing, since it is used directly to read the counter. A
// part that was sold completely has the count 0 and gives false.
bool DrawingWrapper::HasDrawingPart(const DrawingPart& part) const {
    const auto drawing = GetDrawing(part.TypeId);
    return drawing && drawing->DrawingInfo->DrawingParts[part.Part] > 0;
}

// Level 1 marks a complete drawing. The part counters are not consulted.
bool DrawingWrapper::HasCompleteDrawing(int32_t typeId) const {
    const auto drawing = GetDrawing(typeId);
    return drawing && drawing->Level() == 1;
}

int32_t DrawingWrapper::Count() const {
    return Get().Sum([](const auto& drawing) {
        const auto type = drawing->Type();
        // A missing IsBlockedForTrade means that trade is allowed.
        if (!type || !type->DrawingInfo || type->DrawingInfo->IsBlockedForTrade.value_or(false)) return 0;
        // Duplicates count too: a drawing with the part counts 2, 0 and 1 adds 3.
        return drawing->DrawingInfo->DrawingParts.Sum([](int32_t count) { return count; });
    });
}

/// A player who produces more uranium and titanite per hour gets more for a part. Returns empty resources if the
/// drawing is unknown.
Ref<const Resources> DrawingWrapper::GetDrawingPartPrice(const DrawingPart& part) const {
    const auto type = StaticData::GetObjectType(part.TypeId);
    if (!type || !type->DrawingInfo) return Resources::Empty();
    constexpr double NoLimit = std::numeric_limits<double>::max();
    const double minPrice = Features()->Shop->DrawingMinSellPrice;
    // Multiply the hourly production by a factor of the drawing. The player gets at least `minPrice` of money, uranium
    // and titanite, and no other resources.
    auto price = Resources::Scale(*Owner().Resources().ResourcesPerHour, type->DrawingInfo->MiningPerHourSellFactor)
                     ->Threshold(*Resources::FromTUM(minPrice, minPrice, minPrice),
                                 *Resources::FromTUM(NoLimit, NoLimit, NoLimit));
    // The amount of money doesn't depend on the production of money. It is equal to the amount of uranium or titanite,
    // whichever is smaller.
    price->Money = std::min(price->Uranium, price->Titanite);
    // For example, with 1000 uranium and 500 titanite per hour, a factor of 2 and a minimum of
    // 300, the price is 2000 uranium, 1000 titanite and 1000 money.
    return price;
}

void DrawingWrapper::AddDrawing(const Ref<SceneObject>& drawing) {
    if (GetDrawing(drawing->TypeId))
        throw ClientLogicException(ErrorCode::Drawing_AlreadyExists, "Drawing is already added");
    // A reference, so that a newly created archive ends up in the player's game data.
    auto& archive = GameData().DrawingArchive;
    if (!archive) archive = New<DrawingArchive>();
    if (!archive->Drawings) archive->Drawings = List<Ref<SceneObject>>::New();
    archive->Drawings.Add(drawing);
}

void DrawingWrapper::AddDrawingPart(const DrawingPart& part) {
    auto drawing = GetDrawing(part.TypeId);
    // The assignment inside the call keeps the new drawing in `drawing`, so the counter and the
    // event below use the same object that was stored. AddDrawing() can't throw for a duplicate
    // here, because the lookup has just found none.
    if (!drawing) AddDrawing(drawing = SceneObjectFactory::MakeDrawing(part.TypeId));
    ++drawing->DrawingInfo->DrawingParts[part.Part];
    OnAdded.Enqueue(drawing);
}

void DrawingWrapper::RemoveDrawingPart(const DrawingPart& part) {
    const auto drawing = GetDrawing(part.TypeId);
    if (!drawing) throw ClientLogicException(ErrorCode::Drawing_NotFound, "Drawing was not found");
    // Also a reference, so the decrement changes the stored counter. Both checks throw before
    // anything is changed.
    auto& count = drawing->DrawingInfo->DrawingParts[part.Part];
    if (count <= 0) throw ClientLogicException(ErrorCode::Drawing_PartNotFound, "Drawing part was not found");
    --count;
    OnRemoved.Enqueue(drawing);
}

}
