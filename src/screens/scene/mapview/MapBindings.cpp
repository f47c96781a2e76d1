#include "screens/scene/mapview/MapBindings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/scene/map/MapProperties.h"

namespace vantrel {

VANTREL_TYPE(UUIMapPosPropertyBinding, PropertyBinding, FIELD(CellSize))
VANTREL_TYPE(BaseLookBinding, SpriteLoaderBinding)
VANTREL_TYPE(SizeBinding, BooleanBinding, FIELD(True), FIELD(False))

void UUIMapPosPropertyBinding::OnChange() {
    if (const auto* pos = Found().As<MapValueProperty<MapPosStruct>>()) {
        const auto cell = pos->Value() * static_cast<float>(CellSize);
        Node()->Transform()->SetLocalPosition({static_cast<float>(cell.X), 0, static_cast<float>(cell.Y)});
    }
    PropertyBinding::OnChange();
}

/// Returns the names of the pictures for a base's look. The first picture that exists is shown. A default look has only
/// one picture for each relation of its owner to the player. Any other look can have a picture of its own. If it has
/// none, it uses a picture that several looks share.
List<String> BaseLookBinding::NamesOf(const String& look) const {
    int32_t id = 0;
    const auto text = look.ViewOrEmpty();
    const size_t end = std::min(text.find_first_not_of("-0123456789"), text.size());
    TryParse(text.substr(0, end), id);
    // Default looks have ids up to `Level40`.
    if (id <= static_cast<int32_t>(SectorSkins::Level40))
        return {vantrel::Format("Pictures/Map/Base{0}{1}", std::max(id, 1), String(text.substr(end)))};
    return {vantrel::Format("Pictures/Map/Look{0}", id),
            vantrel::Format("Pictures/Map/Look{0}", TemporarySectorSkinHelper::GetLook(id))};
}

void SizeBinding::ApplyNewValue(bool newValue) {
    const float size = newValue ? True : False;
    Node()->Transform()->SetLocalScale({size, size, size});
}

}
