#include "base/Loan.h"

#include <mutex>
#include <utility>
#include <vector>

namespace vantrel {

constinit thread_local Loan::Slot* Loan::free = nullptr;

struct Loan::Registry {
    struct Debt {
        Slot* slot;
        const Object* object;
    };

    std::mutex lock;
    Slot* all = nullptr;     // slots live for ever
    Slot* unused = nullptr;  // of threads that have ended
    std::vector<Debt> debts;
};

/// Hands a thread's slots on to the next thread.
struct Loan::ThreadEnd {
    ~ThreadEnd() {
        auto& registry = TheRegistry();
        const std::lock_guard lock(registry.lock);
        while (free) {
            auto* slot = std::exchange(free, free->next);
            slot->thread = nullptr;
            slot->next = std::exchange(registry.unused, slot);
        }
    }
};

Loan::Registry& Loan::TheRegistry() noexcept {
    static auto& registry = *new Registry();
    return registry;
}

Loan::Slot* Loan::MakeSlot() noexcept {
    thread_local ThreadEnd atEnd;
    auto& registry = TheRegistry();
    const std::lock_guard lock(registry.lock);
    auto* slot = registry.unused;
    if (slot) {
        registry.unused = slot->next;
    } else {
        slot = new Slot();
        slot->all = std::exchange(registry.all, slot);
    }
    slot->next = nullptr;
    slot->thread = &free;
    return slot;
}

// With the registry locked: a lender that is found here can't be destroyed before its own loans were looked for.
bool Loan::Slot::Uses(const Object& wanted) const noexcept {
    const auto* borrowed = lender.load();
    if (!borrowed) return false;
    if (borrowed == &wanted) return true;
    if (thread == &free) return object == &wanted;
    return borrowed == Unknown() || borrowed->Lends(wanted);
}

bool Loan::Leave(const Object& object) noexcept {
    auto& registry = TheRegistry();
    const std::lock_guard lock(registry.lock);
    for (auto* slot = registry.all; slot; slot = slot->all) {
        if (!slot->Uses(object)) continue;
        slot->isOwed.store(true);
        // Ended meanwhile, perhaps without seeing that. A new loan sees that the object is gone.
        if (!slot->lender.load()) continue;
        registry.debts.push_back({slot, &object});
        object.Counts().strong.fetch_add(1 - RefCounts::Leaving);
        return true;
    }
    return false;
}

void Loan::Settle(Slot& slot) noexcept {
    auto& registry = TheRegistry();
    std::vector<const Object*> objects;
    {
        const std::lock_guard lock(registry.lock);
        slot.isOwed.store(false);
        std::erase_if(registry.debts, [&](const Registry::Debt& debt) {
            if (debt.slot != &slot) return false;
            objects.push_back(debt.object);
            return true;
        });
    }
    for (const auto* object : objects) object->Release();
}

}
