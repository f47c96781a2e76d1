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

/// A member of a context whose value can be shown on the screen. The bindings in a template find the property by its
/// name and react when its value changes.
///
///     class OfferContext : public Context {
///         VANTREL_OBJECT(OfferContext)
///         StringProperty Title;
///         BoolProperty IsOver;
///         Property<Ref<GoodsContext>> Selected;
///     };
///
/// Setting an equal value is cheap and raises no event, so a context can set all its properties at each refresh. A
/// property is destroyed together with its context. If a handler of `OnChange` may release the context, keep a `Ref` to
/// the context while you set the property. Use this class only on the main thread.
class PropertyBase {
public:
    static const TypeInfo ThisType;

    PropertyBase() = default;
    PropertyBase(const PropertyBase&) = delete;
    PropertyBase& operator=(const PropertyBase&) = delete;

    Notice<> OnChange;

    /// Returns the value. Use this function if you don't know the type of the property.
    virtual Value GetRawValue() const = 0;
    /// Sets a value of any type. Returns false if the property can't store the value.
    virtual bool SetRawValue(const Value& value) { return false; }
    /// Returns the declared type of the value. For a `Property<Ref<T>>`, returns `ObjectType` instead of the type of
    /// `T`. For an event without a value, such as `TriggerProperty`, returns null.
    virtual const TypeInfo* GetNestedType() const = 0;
    /// Adds a binding whose path leads through the object in this property. When the property gets another object, the
    /// binding follows its path again.
    void AddCrossBinding(const Link<IBinding>& binding) { _crossBindings.Add(binding); }
    /// Raises `OnChange` although the value is the same as before. Bindings that were added with `AddCrossBinding`
    /// aren't called, because the object on their path is still the same.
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
// Every `Property<Ref<T>>` has the type `ObjectType`. `TypeOf<T>` would need the definition of `T`, but headers with
// such properties often only declare `T`.
template <class T>
inline constexpr const TypeInfo* NestedType<Ref<T>> = &ObjectType;

template <class T>
class ReadProperty : public PropertyBase {
public:
    static constexpr TypeInfo ThisType = {
        .name = "Property", .kind = TypeKind::Struct, .base = &PropertyBase::ThisType, .element = NestedType<T>};

    virtual const T& Value() const = 0;
    operator const T&() const { return Value(); }
    template <class E>
        requires(std::is_enum_v<E> && std::is_same_v<T, int32_t>)
    bool operator==(E value) const {
        return Value() == static_cast<T>(value);
    }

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
    /// Returns true if the value has changed. If a handler of `OnChange` calls this function for the same property, the
    /// call is ignored, because it could cause an endless loop.
    bool Set(T value) { return SetImpl(std::move(value), /*forceNotify=*/false); }
    /// Templates compare enumerations by their numbers, so contexts store them in an `IntProperty`.
    template <class E>
        requires(std::is_enum_v<E> && std::is_same_v<T, int32_t>)
    bool Set(E value) {
        return Set(static_cast<T>(value));
    }
    /// Like `Set`, but raises `OnChange` even if the value stays the same.
    bool SetAndNotify(T value) { return SetImpl(std::move(value), /*forceNotify=*/true); }
    bool SetRawValue(const vantrel::Value& value) override {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, String>)
            Set(value.template To<T>());
        else
            return false;
        return true;
    }

protected:
    /// Stores the value and, if it has changed, calls the handlers of `OnChange` and the bindings. If the value is the
    /// same as before, calls the handlers only if `forceNotify` is true. Returns true if the value has changed.
    virtual bool SetImpl(T value, bool forceNotify) {
        if (_changing) return false;  // called by a handler of this property's `OnChange`
        struct Changing {
            bool& flag;
            explicit Changing(bool& f) : flag(f) { flag = true; }
            ~Changing() { flag = false; }
        };
        const Changing changing(_changing);
        if (IsValueDifferent(value)) {
            // After this swap, `value` contains the old value. So if the old value is an object, it isn't destroyed
            // before all handlers have run.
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

/// A number with a fraction. Ignores tiny changes, which only come from rounding.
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
    /// Example: `SetFormat("{0} / {1}", has, needs)`.
    template <class... Args>
    bool SetFormat(const String& format, const Args&... args) {
        return Set(Format(format, args...));
    }
    /// Sets the property to the text with this localization key, in the player's language. Does nothing if the current
    /// text was already set with the same key.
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

/// An event without a value. Bindings react each time `Set` is called.
class TriggerProperty : public PropertyBase {
public:
    void Set() { OnValueChanged(); }
    Value GetRawValue() const override { return nullptr; }
    const TypeInfo* GetNestedType() const override { return nullptr; }
};

/// Makes a property of another context available in this context too. Both properties always have the same value.
/// Bindings can read this value but can't change it.
template <class T>
class WrapperProperty : public Property<T> {
public:
    /// `inner` is the property with the original value, and `owner` is the context that contains `inner`. The new
    /// property keeps `owner` in memory, so that `inner` stays valid.
    WrapperProperty(Ref<Object> owner, ReadProperty<T>& inner) : _owner(std::move(owner)), _inner(inner) {
        _inner.OnChange.Subscribe(_relay);
    }
    ~WrapperProperty() { _inner.OnChange.Unsubscribe(_relay); }

    const T& Value() const override { return _inner.Value(); }

protected:
    /// Bindings can't change the value.
    bool SetImpl(T, bool) override { return false; }

private:
    const Ref<Object> _owner;
    ReadProperty<T>& _inner;
    // Called when `inner` has changed. Reports this as a change of this property.
    const Action<> _relay{[this] { this->OnValueChanged(); }};
};

}
