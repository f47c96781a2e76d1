#pragma once

#include <type_traits>

#include "base/Equality.h"
#include "base/String.h"
#include "base/Value.h"
#include "base/text/Format.h"
#include "services/text/Localized.h"
#include "viewmodel/IBinding.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// A value that a screen shows: a member of its context, which bindings find by its name and which tells them of its
/// changes.
///
///     class OfferContext : public SimpleContext {
///         VANTREL_OBJECT(OfferContext)
///         StringProperty Title;
///         BoolProperty IsOver;
///         Property<Ref<GoodsContext>> Selected;
///     };
///
/// Setting what it holds already costs a comparison and tells nobody, so screens set everything on every refresh.
/// It lives in its context: whoever calls handlers that may drop the context holds that. Main thread only.
class PropertyBase {
public:
    static const TypeInfo ThisType;

    PropertyBase() = default;
    PropertyBase(const PropertyBase&) = delete;
    PropertyBase& operator=(const PropertyBase&) = delete;

    Notice<> OnChange;

    /// The value for whoever doesn't know its type.
    virtual Value GetRawValue() const = 0;
    /// From whoever doesn't know its type; false when that can't be stored in it.
    virtual bool SetRawValue(const Value& value) { return false; }
    /// The declared type of the value, `ObjectType` for every object; null without a value.
    virtual const TypeInfo* GetNestedType() const = 0;
    void AddCrossBinding(const Link<IBinding>& binding) { _crossBindings.Add(binding); }
    /// Tells the listeners, but not those whose paths lead on from here.
    void Notify() { OnChange.Raise(); }
    String ToString() const;

protected:
    ~PropertyBase() = default;
    void OnValueChanged();

private:
    CrossBindings _crossBindings;
};

template <class T>
inline constexpr const TypeInfo* NestedType = TypeOf<T>;
// The class may be declared only.
template <class T>
inline constexpr const TypeInfo* NestedType<Ref<T>> = &ObjectType;

template <class T>
class ReadProperty : public PropertyBase {
public:
    static constexpr TypeInfo ThisType = {
        .name = "Property", .kind = TypeKind::Struct, .base = &PropertyBase::ThisType, .element = NestedType<T>};

    virtual const T& Value() const = 0;
    operator const T&() const { return Value(); }

    vantrel::Value GetRawValue() const override { return vantrel::Value::Of(Value()); }
    const TypeInfo* GetNestedType() const override { return NestedType<T>; }

protected:
    ~ReadProperty() = default;
};

template <class T>
class Property : public ReadProperty<T> {
public:
    Property() = default;
    explicit Property(T value) : _value(std::move(value)) {}

    const T& Value() const override { return _value; }
    /// Whether that changed it. A handler of its own change can't set it again.
    bool Set(T value) { return SetImpl(std::move(value), false); }
    /// Tells the listeners in any case.
    bool SetAndNotify(T value) { return SetImpl(std::move(value), true); }
    bool SetRawValue(const vantrel::Value& value) override {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, String>)
            Set(value.template To<T>());
        else
            return false;
        return true;
    }

protected:
    virtual bool SetImpl(T value, bool forceNotify) {
        if (_changing) return false;
        struct Changing {
            bool& flag;
            explicit Changing(bool& f) : flag(f) { flag = true; }
            ~Changing() { flag = false; }
        };
        const Changing changing(_changing);
        if (IsValueDifferent(value)) {
            std::swap(_value, value);
            this->OnValueChanged();
            return true;
        }
        if (forceNotify) this->Notify();
        return false;
    }
    virtual bool IsValueDifferent(const T& value) const { return !AreEqual(value, _value); }

private:
    T _value{};
    bool _changing = false;
};

using BoolProperty = Property<bool>;
using IntProperty = Property<int32_t>;
using LongProperty = Property<int64_t>;

/// Numbers that are computed anew each time and differ by their last digits stay as they are.
class FloatProperty : public Property<float> {
public:
    using Property::Property;

protected:
    bool IsValueDifferent(const float& value) const override;
};

class DoubleProperty : public Property<double> {
public:
    using Property::Property;

protected:
    bool IsValueDifferent(const double& value) const override;
};

class StringProperty : public Property<String> {
public:
    using Property::Property;
    using Property::Set;

    bool Set(int32_t value);
    bool Set(int64_t value);
    bool Set(double value);
    /// `SetFormat("{0} / {1}", has, needs)`.
    template <class... Args>
    bool SetFormat(const String& format, const Args&... args) {
        return Set(Format(format, args...));
    }
    /// The text of a key; asked once for as long as the key stays the same.
    bool SetLocalizedValue(const String& key);
    template <class... Args>
        requires(sizeof...(Args) > 0)
    bool SetLocalizedValue(const String& key, const Args&... args) {
        return Set(Localized(key, args...));
    }

protected:
    bool SetImpl(String value, bool forceNotify) override;

private:
    String _localizationKey;
};

/// Has no value: whoever listens does something each time.
class TriggerProperty : public PropertyBase {
public:
    void Set() { OnValueChanged(); }
    Value GetRawValue() const override { return nullptr; }
    const TypeInfo* GetNestedType() const override { return nullptr; }
};

/// Remembers that it fired until somebody asks, who may come later than that.
class SingleReadTriggerProperty : public PropertyBase {
public:
    void Set();
    /// True once after any number of firings.
    bool ReadTrigger() noexcept { return std::exchange(_fired, false); }
    Value GetRawValue() const override { return nullptr; }
    const TypeInfo* GetNestedType() const override { return nullptr; }

private:
    bool _fired = false;
};

/// Only its owner changes it, with `InternalSetValue`; bindings can't.
template <class T>
class ReadonlyProperty : public Property<T> {
public:
    bool InternalSetValue(T value) { return Property<T>::SetImpl(std::move(value), false); }

protected:
    bool SetImpl(T, bool) override { return false; }
};

/// Shows a property of another context, which it holds, and can't change it.
template <class T>
class WrapperProperty : public Property<T> {
public:
    /// `owner` is the context that has the property.
    WrapperProperty(Ref<Object> owner, ReadProperty<T>& inner) : _owner(std::move(owner)), _inner(inner) {
        _inner.OnChange.Subscribe(_relay);
    }
    ~WrapperProperty() { _inner.OnChange.Unsubscribe(_relay); }

    const T& Value() const override { return _inner.Value(); }

protected:
    bool SetImpl(T, bool) override { return false; }

private:
    const Ref<Object> _owner;
    ReadProperty<T>& _inner;
    const Action<> _relay{[this] { this->OnValueChanged(); }};
};

}
