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

/// Returns a target that calls `before` and then `own` with the same arguments. This function doesn't know the types of
/// the arguments, so the caller passes `invoke`, which makes both calls.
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

/// In a combined target, `own` is the last callback, and `before` contains all the others. For example, A + B + C has C
/// as `own` and A + B as `before`.
const CallbackTarget* CallbackTarget::Without(const CallbackTarget* all, const CallbackTarget* part) {
    if (all->Same(*part)) return nullptr;
    const bool isCombined = all->own;
    if (!isCombined) return WithNewReference(all);
    if (all->own->Same(*part)) return WithNewReference(all->before);

    // The last callback isn't `part`, so look for `part` in the others.
    const auto* shortened = Without(all->before, part);
    if (!shortened) return WithNewReference(all->own);
    const bool isFound = shortened != all->before;
    const auto* result = isFound ? Combine(shortened, all->own, all->invoke) : WithNewReference(all);
    shortened->Release();
    return result;
}

}
