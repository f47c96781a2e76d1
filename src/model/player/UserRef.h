#pragma once

#include "base/Equality.h"
#include "base/Ref.h"

namespace vantrel {

class UserReadGuard;

/// A reference to an object in the player's state. It can be stored anywhere, but Get() needs an open `UserReadGuard`:
///
///     const UserRef building(user, found);
///     building.Get(user)->Level();
///
/// The reference remains valid after a refresh has removed the object from the state.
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

    /// Compares the references, not the contents of the objects. AreEqual() compares the contents.
    friend bool operator==(const UserRef& a, const UserRef& b) noexcept { return a._reference == b._reference; }
    friend bool AreEqual(const UserRef& a, const UserRef& b) { return vantrel::AreEqual(a._reference, b._reference); }

private:
    Ref<T> _reference;
};

}
