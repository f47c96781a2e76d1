#pragma once

#include <utility>

#include "base/Value.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// An event without a value, for actions that must happen only once after each `Set`, such as an animation. The code
/// that starts the action calls `ReadTrigger`, which returns true only the first time.
class SingleReadTriggerProperty : public PropertyBase {
public:
    void Set();
    /// Returns true if `Set` was called since the last call of this function.
    bool ReadTrigger() noexcept { return std::exchange(_fired, false); }
    Value GetRawValue() const override { return nullptr; }
    const TypeInfo* GetNestedType() const override { return nullptr; }

private:
    bool _fired = false;
};

/// A property that bindings can read but not change. Its context changes the value with `InternalSetValue`.
template <class T>
class ReadonlyProperty : public Property<T> {
public:
    bool InternalSetValue(T value) { return Property<T>::SetImpl(std::move(value), false); }

protected:
    bool SetImpl(T, bool) override { return false; }
};

}
