#pragma once

#include <utility>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Refers to a scene node, a component or an asset. It becomes null when its target is destroyed:
///
///     Link<Button> Close;           // a field, set by a template
///     if (Close) Close->Show();     // false as soon as the button is gone
///
/// `T` can be a class or an interface. Using a link that is null throws `NullReferenceException`.
///
/// A link keeps an asset alive, but not a node or a component. So two components can link to each other without a
/// memory leak. The memory of a destroyed node is freed only at the end of the frame. So a button can destroy the
/// screen that contains it, and its function can still run to the end.
template <class T>
class Link {
public:
    using Target = T;
    static constexpr bool IsPlainMemory = true;

    constexpr Link() noexcept = default;
    constexpr Link(std::nullptr_t) noexcept {}
    Link(T* target) noexcept : _target(target), _counts(target ? &ObjectOf(target).Counts() : nullptr) { Take(); }
    Link(const Link& other) noexcept : _target(other._target), _counts(other._counts) { Take(); }
    Link(Link&& other) noexcept
        : _target(std::exchange(other._target, nullptr)), _counts(std::exchange(other._counts, nullptr)) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Link(const Link<U>& other) noexcept : Link(static_cast<T*>(other.Get())) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Link(const Ref<U>& other) noexcept : Link(static_cast<T*>(other.Get())) {}
    ~Link() { Drop(); }
    Link& operator=(Link other) noexcept {
        std::swap(_target, other._target);
        std::swap(_counts, other._counts);
        return *this;
    }

    /// Returns null if the target was destroyed.
    T* Get() const noexcept { return _counts && !_counts->isGone.load(std::memory_order_relaxed) ? _target : nullptr; }
    T* operator->() const {
        auto* target = Get();
        if (!target) ThrowNullReference();
        return target;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const noexcept { return Get() != nullptr; }

    /// Converts to another class or interface. Returns null if the target has another type.
    template <class U>
    Link<U> As() const noexcept {
        return Link<U>(dynamic_cast<U*>(Get()));
    }
    template <class U>
    bool Is() const noexcept {
        return dynamic_cast<const U*>(Get()) != nullptr;
    }

    /// Links to destroyed objects are equal to null.
    friend bool operator==(const Link& a, const Link& b) noexcept { return a.Get() == b.Get(); }
    friend bool operator==(const Link& a, const T* b) noexcept { return a.Get() == b; }
    friend bool operator==(const Link& a, std::nullptr_t) noexcept { return !a.Get(); }
    /// The hash code doesn't change when the target is destroyed. Otherwise a dictionary couldn't find the link any
    /// more.
    int32_t GetHashCode() const noexcept { return static_cast<int32_t>(reinterpret_cast<uintptr_t>(_target) >> 4); }

private:
    /// Adds this link to the reference counts of the target. An asset exists as long as there is a link to it, so the
    /// link is a strong reference. Nodes and components have `isOwned`: they exist until the game destroys them, so the
    /// link is only a weak reference. It keeps `_counts` in memory, because `Get` reads there whether the target was
    /// destroyed.
    void Take() const noexcept {
        if (!_counts) return;
        if (_counts->isOwned)
            _counts->AddWeak();
        else
            _counts->strong.fetch_add(1, std::memory_order_relaxed);
    }
    void Drop() const noexcept {
        if (!_counts) return;
        if (_counts->isOwned)
            _counts->ReleaseWeak();
        else
            ObjectOf(_target).Release();
    }

    T* _target = nullptr;
    RefCounts* _counts = nullptr;
};

template <class T>
struct TypeFor<Link<T>> {
    static constexpr TypeInfo Description = {
        .name = "Link",
        .kind = TypeKind::Struct,
        .element = TypeOf<T>,
        .traits = &TraitsOf<Link<T>>,
        .access = [](const void* at) -> void* {
            auto* target = static_cast<const Link<T>*>(at)->Get();
            return target ? const_cast<Object*>(&ObjectOf(target)) : nullptr;
        },
        .refer = [](void* at, Object* object) {
            auto* target = object ? dynamic_cast<T*>(object) : nullptr;
            *static_cast<Link<T>*>(at) = Link<T>(target);
            return target || !object;
        },
    };
    static constexpr const TypeInfo* Info = &Description;
};

}
