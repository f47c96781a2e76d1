#include "screens/scene/mapview/MapBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/scene/map/MapProperties.h"

namespace vantrel {

VANTREL_TYPE(UUIMapPosPropertyBinding, PropertyBinding,
             "Assets.Core.Views.EngineUI.Bindings.UI.UUIMapPosPropertyBinding", FIELD(CellSize))

void UUIMapPosPropertyBinding::OnChange() {
    if (const auto* pos = Found().As<MapValueProperty<MapPosStruct>>()) {
        const auto cell = pos->Value() * static_cast<float>(CellSize);
        Node()->Transform()->SetLocalPosition({static_cast<float>(cell.X), 0, static_cast<float>(cell.Y)});
    }
    PropertyBinding::OnChange();
}

}
