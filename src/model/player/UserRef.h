#pragma once

#include "base/Equality.h"
#include "base/Ref.h"

namespace vantrel {

class UserReadGuard;

/// Refers to something in the player's state and can be kept anywhere, but asked only under a guard:
///
///     const UserRef building(user, found);
///     building.Get(user)->Level();
///
/// It still gives the same object after a refresh took that out of the state.
template <class T>
class UserRef {
public:
    static constexpr bool IsPlainMemory = true;

    UserRef() noexcept = default;
    UserRef(const UserReadGuard&, Ref<T> reference) noexcept : _reference(std::move(reference)) {}

    void Set(const UserReadGuard&, Ref<T> reference) noexcept { _reference = std::move(reference); }
    const Ref<T>& Get(const UserReadGuard&) const noexcept { return _reference; }
    void Reset() noexcept { _reference = nullptr; }
    bool IsNull() const noexcept { return !_reference; }
    int32_t GetHashCode() const { return static_cast<int32_t>(HashOf(_reference)); }

    /// The very same object; collections ask the objects.
    friend bool operator==(const UserRef& a, const UserRef& b) noexcept { return a._reference == b._reference; }
    friend bool AreEqual(const UserRef& a, const UserRef& b) { return vantrel::AreEqual(a._reference, b._reference); }

private:
    Ref<T> _reference;
};

}
