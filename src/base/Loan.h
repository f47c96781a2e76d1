#pragma once

#include <atomic>

#include "base/Object.h"

namespace vantrel {

/// What can be borrowed: an object that never changes, and with it the objects that it lends.
class Lender : public Object {
public:
    Lender() noexcept { Counts().isLent.store(true, std::memory_order_relaxed); }
    virtual bool Lends(const Object& object) const noexcept = 0;
};

/// Lets a thread use many objects for the price of two atomic operations, in place of two for each: an event calls its
/// subscribers so. For the length of a block it borrows a lender and what that lends. Whoever drops the last reference
/// to one of these then finds the loan, and leaves that reference to the borrower, who drops it at the end.
///
/// Nothing is destroyed while in use: the borrower announces its loan, then reads the lender, then asks of each object
/// whether it is alive. Whoever drops a last reference first marks the object as gone, then looks for loans. All these
/// steps have one order for all threads, so at least one of the two sees the other.
class Loan {
public:
    Loan() noexcept : _slot(free ? free : MakeSlot()) { free = _slot->next; }
    ~Loan() {
        _slot->object = nullptr;
        _slot->lender.exchange(nullptr);
        if (_slot->isOwed.load()) Settle(*_slot);
        _slot->next = free;
        free = _slot;
    }
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;

    /// Borrows what the place holds at this moment, which may be nothing, in place of what was borrowed before.
    template <class T>
    T* Borrow(const std::atomic<T*>& place) noexcept {
        _slot->lender.exchange(_slot->Unknown());
        T* lender = place.load();
        _slot->lender.store(lender, std::memory_order_release);
        return lender;
    }
    /// Names the object in use from now on, or none; false when it is gone. The thread itself may destroy all others.
    bool Use(const Object* object) noexcept {
        _slot->object = object;
        return !object || Object::CountsOf(object).strong.load() > 0;
    }

private:
    friend class Object;

    /// A thread has as many as it has nested loans.
    struct Slot {
        std::atomic<const Lender*> lender{nullptr};
        std::atomic<bool> isOwed{false};  // somebody left it references to drop
        const Object* object = nullptr;   // for its thread alone
        const void* thread = nullptr;
        Slot* next = nullptr;  // of the thread's free ones
        Slot* all = nullptr;   // the next of all there are

        /// Stands for the lender that is about to be read.
        const Lender* Unknown() const noexcept { return reinterpret_cast<const Lender*>(this); }
        bool Uses(const Object& object) const noexcept;
    };
    struct Registry;
    struct ThreadEnd;

    static Registry& TheRegistry() noexcept;
    static Slot* MakeSlot() noexcept;
    /// Leaves the last reference, of an object marked as gone, to somebody who has it on loan; false if nobody has.
    static bool Leave(const Object& object) noexcept;
    static void Settle(Slot& slot) noexcept;

    static constinit thread_local Slot* free;

    Slot* const _slot;
};

}
