#pragma once

#include "base/Exception.h"
#include "base/text/Format.h"
#include "view/binding/BaseBinding.h"
#include "view/binding/PropertiesHelper.h"

namespace vantrel {

/// A binding that uses one property of any type, the "bound property". `Path` leads to it, and Found() returns it.
class PropertyBinding : public Binding {
    VANTREL_OBJECT(PropertyBinding)
protected:
    const FoundProperty& Found() const noexcept { return _property; }
    void Bind() override { _property = Follow(Path); }
    void Unbind() override { _property = {}; }

private:
    FoundProperty _property;
};

/// Shows one of several values. The property at `Path` contains the index of the value. A `bool` counts as 0 or 1.
/// Subclasses must list `Values` and `OutOfRangeCaseIndex` in their type tables, so that templates can set them.
template <class T>
class MultiValueBinding : public PropertyBinding {
public:
    List<T> Values;
    /// The index to use if the value of the property isn't a valid index. It isn't used if IgnoreOutOfRange() returns
    /// true.
    int32_t OutOfRangeCaseIndex = 0;

protected:
    virtual void SetNewValue(const T& value) = 0;
    /// If this returns true, an invalid index shows `T()`, for example 0 or null, and not the value at
    /// `OutOfRangeCaseIndex`.
    virtual bool IgnoreOutOfRange() const { return false; }

    void OnChange() override {
        auto index = PropertiesHelper::TryGetIndex(Found());
        if (!index || !Values) return;
        const auto isOutside = [&] { return *index < 0 || *index >= Values.Count(); };
        if (isOutside() && IgnoreOutOfRange()) {
            SetNewValue(T());
        } else {
            if (isOutside()) index = OutOfRangeCaseIndex;
            if (isOutside()) ThrowOutOfRange(*index, Values.Count());
            SetNewValue(Values[*index]);
        }
        PropertyBinding::OnChange();
    }

private:
    [[noreturn]] static void ThrowOutOfRange(int32_t index, int32_t count) {
        throw IndexOutOfRangeException(Format("IndexProperty is out of range! [value={0}] [count={1}]", index, count));
    }
};

/// Shows the value that belongs to a key. The property at `Path` contains the key. Subclasses must list `Keys`,
/// `Values` and `OutOfRangeCaseIndex` in their type tables, so that templates can set them.
template <class K, class T>
class DictionaryBinding : public PropertyBinding {
public:
    List<K> Keys;
    List<T> Values;
    /// The index of the value for unknown keys. If it is -1, an unknown key throws an exception.
    int32_t OutOfRangeCaseIndex = -1;

protected:
    virtual void SetNewValue(const T& value) = 0;

    void OnChange() override {
        const auto key = PropertiesHelper::TryGet<K>(Found());
        if (!key || !Values) return;
        int32_t index = Keys ? Keys.IndexOf(*key) : -1;
        if (index < 0) index = OutOfRangeCaseIndex;
        if (index < 0 || index >= Values.Count())
            throw KeyNotFoundException(Format("Cant find Key value in dictionary: {0}", *key));
        SetNewValue(Values[index]);
        PropertyBinding::OnChange();
    }
};

/// A binding that uses several properties. It ignores properties that don't exist.
class MultiPropertiesBinding : public MultiBinding {
    VANTREL_OBJECT(MultiPropertiesBinding)
protected:
    const std::vector<FoundProperty>& Found() const noexcept { return _properties; }
    void Bind() override;
    void Unbind() override { _properties.clear(); }

private:
    std::vector<FoundProperty> _properties;
};

}
