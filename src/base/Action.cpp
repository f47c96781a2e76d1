#include "base/Action.h"

#include <functional>

namespace vantrel {

void CallbackTarget::SetReceiver(const Object& object) noexcept {
    receiver = &object;
    object.Counts().AddWeak();
}

void CallbackTarget::Free() const noexcept {
    const auto* object = receiver;
    free(this);
    if (object) Object::CountsOf(object).ReleaseWeak();
}

bool CallbackTarget::Same(const CallbackTarget& other) const noexcept {
    if (this == &other) return true;
    if (own || other.own)
        return own && other.own && before->Same(*other.before) && own->Same(*other.own);
    return receiver && receiver == other.receiver && std::memcmp(method, other.method, sizeof method) == 0;
}

int32_t CallbackTarget::GetHashCode() const noexcept {
    if (own) return before->GetHashCode() * 397 ^ own->GetHashCode();
    if (!receiver) return static_cast<int32_t>(std::hash<const void*>()(this) >> 4);
    uint64_t part;
    std::memcpy(&part, method, sizeof part);
    return static_cast<int32_t>((std::hash<const void*>()(receiver) >> 4) * 397 ^ part);
}

/// Returns a target that calls the targets `before` and `own`, in this order. The new target holds a reference to each
/// of them. `invoke` is the function that makes these two calls. The caller passes it, because only the caller knows
/// the types of the arguments.
const CallbackTarget* CallbackTarget::Combine(const CallbackTarget* before, const CallbackTarget* own,
                                              void (*invoke)()) {
    auto* both = new CallbackTarget();
    before->AddRef();
    own->AddRef();
    both->before = before;
    both->own = own;
    both->invoke = invoke;
    both->free = [](const CallbackTarget* dead) {
        dead->before->Release();
        dead->own->Release();
        delete dead;
    };
    return both;
}

static const CallbackTarget* WithNewReference(const CallbackTarget* target) {
    target->AddRef();
    return target;
}

/// Returns `all` without the last callback that equals `part`, or null if none is left. If there is no such callback,
/// returns `all` itself. A combined callback is a chain: `own` is its last callback, and `before` contains all others.
/// The caller owns a reference to the result.
const CallbackTarget* CallbackTarget::Without(const CallbackTarget* all, const CallbackTarget* part) {
    if (all->Same(*part)) return nullptr;
    const bool isCombined = all->own;
    if (!isCombined) return WithNewReference(all);
    if (all->own->Same(*part)) return WithNewReference(all->before);

    // The last callback stays, so look for `part` in the others.
    const auto* shortened = Without(all->before, part);
    if (!shortened) return WithNewReference(all->own);
    const bool isFound = shortened != all->before;
    const auto* result = isFound ? Combine(shortened, all->own, all->invoke) : WithNewReference(all);
    shortened->Release();
    return result;
}

}
