#pragma once

#include <compare>
#include <type_traits>
#include <utility>

#include "base/Object.h"
#include "base/Throw.h"

namespace vantrel {

/// Returns the object behind a pointer to a class or an interface. This also works if T is only forward-declared,
/// because RefTarget is the first base class of everything that a `Ref` can point to.
template <class T>
const Object& ObjectOf(const T* target) noexcept {
    return reinterpret_cast<const RefTarget*>(target)->AsObject();
}

/// A counted reference to an object or an interface, which may be null. Using a null reference throws
/// `NullReferenceException`. A forward declaration of T is enough to copy and destroy a Ref.
template <class T>
class Ref {
public:
    using Target = T;
    static constexpr bool IsPlainMemory = true;

    constexpr Ref() noexcept = default;
    constexpr Ref(std::nullptr_t) noexcept {}
    /// Adds a reference to an existing object. Even the object's own constructor may create a `Ref(this)`. When this
    /// Ref is gone, the object isn't destroyed, because New() already holds another reference.
    Ref(T* object) noexcept : _object(object) { Take(); }
    Ref(const Ref& other) noexcept : _object(other._object) { Take(); }
    Ref(Ref&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) noexcept : Ref(static_cast<T*>(other.Get())) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(Ref<U>&& other) noexcept : _object(other.Detach()) {}
    ~Ref() { Drop(); }

    Ref& operator=(const Ref& other) noexcept {
        Ref(other).Swap(*this);
        return *this;
    }
    Ref& operator=(Ref&& other) noexcept {
        Ref(std::move(other)).Swap(*this);
        return *this;
    }
    Ref& operator=(std::nullptr_t) noexcept {
        Ref().Swap(*this);
        return *this;
    }

    T* operator->() const {
        if (!_object) ThrowNullReference();
        return _object;
    }
    T& operator*() const {
        if (!_object) ThrowNullReference();
        return *_object;
    }
    T* Get() const noexcept { return _object; }
    explicit operator bool() const noexcept { return _object != nullptr; }

    /// Casts the reference to another class or interface. Returns null if the object has another type.
    template <class U>
    Ref<U> As() const noexcept {
        return Ref<U>(dynamic_cast<U*>(_object));
    }
    template <class U>
    bool Is() const noexcept {
        return dynamic_cast<const U*>(_object) != nullptr;
    }
    /// Like As(), but throws `InvalidCastException` if the object has another type. Null stays null.
    template <class U>
    Ref<U> Cast() const {
        auto* object = dynamic_cast<U*>(_object);
        if (!object && _object) ThrowInvalidCast();
        return Ref<U>(object);
    }

    void Swap(Ref& other) noexcept { std::swap(_object, other._object); }
    /// Gives up the reference without releasing it. The caller must release the object.
    T* Detach() noexcept { return std::exchange(_object, nullptr); }
    /// Takes over a reference that was already counted, for example by Detach().
    static Ref Adopt(T* object) noexcept {
        Ref ref;
        ref._object = object;
        return ref;
    }

    friend bool operator==(const Ref& a, const Ref& b) noexcept { return a._object == b._object; }
    friend bool operator==(const Ref& a, std::nullptr_t) noexcept { return a._object == nullptr; }

private:
    // Take() adds a reference to the object, and Drop() releases one. They do nothing if `_object` is null.
    void Take() const noexcept {
        if (_object) ObjectOf(_object).AddRef();
    }
    void Drop() const noexcept {
        if (_object) ObjectOf(_object).Release();
    }

    T* _object = nullptr;
};

template <class T>
struct HeldType {
    using Type = T;
};
template <class T>
    requires std::is_base_of_v<Object, T>
struct HeldType<T> {
    using Type = Ref<T>;
};
/// The type in which generic code stores a T: `Ref<T>` for objects, and T itself for values.
template <class T>
using Held = typename HeldType<T>::Type;

/// A reference that doesn't keep its object alive. Lock() returns null after the object was destroyed.
template <class T>
class Weak {
public:
    static constexpr bool IsPlainMemory = true;

    constexpr Weak() noexcept = default;
    constexpr Weak(std::nullptr_t) noexcept {}
    Weak(T* object) noexcept : _object(object), _counts(object ? &ObjectOf(object).Counts() : nullptr) {
        if (_counts) _counts->AddWeak();
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Weak(const Ref<U>& ref) noexcept : Weak(static_cast<T*>(ref.Get())) {}
    Weak(const Weak& other) noexcept : _object(other._object), _counts(other._counts) {
        if (_counts) _counts->AddWeak();
    }
    Weak(Weak&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _counts(std::exchange(other._counts, nullptr)) {}
    ~Weak() {
        if (_counts) _counts->ReleaseWeak();
    }
    Weak& operator=(Weak other) noexcept {
        std::swap(_object, other._object);
        std::swap(_counts, other._counts);
        return *this;
    }

    Ref<T> Lock() const noexcept {
        return _counts && _counts->TryAddRef() ? Ref<T>::Adopt(_object) : Ref<T>();
    }
    bool IsAlive() const noexcept { return _counts && _counts->IsAlive(); }
    /// Returns true if `a` and `b` refer to the same object, even if the object is already destroyed.
    friend bool operator==(const Weak& a, const Weak& b) noexcept { return a._counts == b._counts; }

private:
    T* _object = nullptr;
    RefCounts* _counts = nullptr;
};

template <class T, class... Args>
class Maker {
public:
    /// Creates an object for New().
    static Ref<T> Make(Args&&... args) {
        auto ref = Ref<T>::Adopt(new T(std::forward<Args>(args)...));
        // Some base classes need to know the exact class. For example, `Component` finds out which frame hooks the
        // class overrides, so that the engine calls only these.
        if constexpr (requires(T& object) { object.template MadeAs<T>(); }) ref->template MadeAs<T>();
        static_cast<Object*>(ref.Get())->SetUp();  // can call virtual functions, unlike a constructor
        return ref;
    }
};

/// Creates an object. Calls the constructor and then the virtual function SetUp().
template <class T, class... Args>
Ref<T> New(Args&&... args) {
    return Maker<T, Args...>::Make(std::forward<Args>(args)...);
}

}

template <class T>
struct std::hash<vantrel::Ref<T>> {
    size_t operator()(const vantrel::Ref<T>& ref) const noexcept { return std::hash<const void*>()(ref.Get()); }
};
