#pragma once

#include "model/map/MapRect.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// A property with a position or an area of the map. A template can use a `UUIMapPosPropertyBinding` to place a node at
/// the position.
template <class T>
class MapValueProperty : public PropertyBase {
public:
    const T& Value() const noexcept { return _value; }
    operator const T&() const noexcept { return _value; }
    bool Set(const T& value) {
        if (value == _value) return false;
        _value = value;
        OnValueChanged();
        return true;
    }
    vantrel::Value GetRawValue() const override { return vantrel::Value::Of(_value.ToString()); }
    const TypeInfo* GetNestedType() const override { return TypeOf<String>; }

private:
    T _value{};
};

class MapPosProperty : public MapValueProperty<MapPosStruct> {
public:
    using MapValueProperty::Set;
    /// Sets the position. Null sets (0, 0).
    bool Set(const Ref<const MapPos>& pos) { return Set(MapPosStruct(pos)); }
};

class MapRectProperty : public MapValueProperty<MapRectStruct> {
public:
    Ref<MapRect> GetRect() const { return New<MapRect>(Value().X1, Value().Y1, Value().X2, Value().Y2); }
};

}
