#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace vantrel {

class Object;
class String;
struct TypeInfo;

/// What a `Ref` can point to: an object, or one of the interfaces it implements.
/// It is the first base of both, so that a `Ref` counts without knowing its type and headers get by with forward
/// declarations.
class RefTarget {
public:
    virtual const Object& AsObject() const noexcept = 0;

protected:
    ~RefTarget() = default;
};

/// Base of every interface (`class ITimer : public Interface`). A class takes interfaces on with `Implements`.
class Interface : public RefTarget {
protected:
    ~Interface() = default;
};

/// The references to one object. They lie in front of it and outlive it for as long as a weak one is left.
struct RefCounts {
    // Far below zero, so that references which come and go then don't matter.
    static constexpr int32_t Leaving = INT32_MIN / 4;    // the last one was dropped
    static constexpr int32_t Destroyed = INT32_MIN / 2;  // and nobody had the object on loan

    std::atomic<int32_t> strong{1};
    std::atomic<int32_t> weak{1};  // one for all strong references together
    const uint32_t size;           // of the whole block
    std::atomic<bool> isLent{false};  // may be used without a reference: see `Loan`
    bool isOwned = false;             // by the tree of scene nodes: see `Link`
    std::atomic<bool> isGone{false};  // taken out of the game, whoever still refers to it

    /// Adds a strong reference unless the object is already going away.
    bool TryAddRef() noexcept;
    bool IsAlive() const noexcept { return strong.load(std::memory_order_acquire) > 0; }
    /// Unlike one that is merely leaving, it can't come back.
    bool IsDestroyed() const noexcept { return strong.load(std::memory_order_relaxed) < (Leaving + Destroyed) / 2; }
    void AddWeak() noexcept { weak.fetch_add(1, std::memory_order_relaxed); }
    void ReleaseWeak() noexcept;
};

/// Base of everything that is handed around by reference. Made with `New<T>(...)` only: the counts lie in front of
/// the object, so that a weak reference can still ask them once the object is gone.
class Object : public RefTarget {
public:
    Object() noexcept = default;
    Object(const Object&) noexcept {}
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object();

    /// The run-time type with its names and members.
    virtual const TypeInfo& GetType() const;
    /// The text shown in logs: the full type name unless a class tells more.
    virtual String ToString() const;
    /// Equality as collections see it; identity unless a class tells otherwise, together with `GetHashCode`.
    virtual bool Equals(const Object& other) const { return this == &other; }
    virtual int32_t GetHashCode() const;

    const Object& AsObject() const noexcept override { return *this; }

    void AddRef() const noexcept { Counts().strong.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        auto& strong = Counts().strong;
        int32_t count = strong.load(std::memory_order_relaxed);
        while (count != 1)
            if (strong.compare_exchange_weak(count, count - 1, std::memory_order_release, std::memory_order_relaxed))
                return;
        ReleaseLast();
    }
    RefCounts& Counts() const noexcept { return CountsOf(this); }
    /// Also of an object that is gone, for whoever has a weak reference.
    static RefCounts& CountsOf(const Object* object) noexcept {
        return *reinterpret_cast<RefCounts*>(reinterpret_cast<uintptr_t>(object) - HeaderSize);
    }

    static void* operator new(size_t size);
    static void* operator new(size_t, void* place) noexcept { return place; }
    static void operator delete(void* object) noexcept;
    static void* operator new[](size_t) = delete;

protected:
    /// Second step of making an object, run by `New` once every constructor is through: overridable factories and
    /// hooks are called here, never in a constructor.
    virtual void SetUp() {}

private:
    template <class T, class... Args>
    friend class Maker;

    static constexpr size_t HeaderSize = 16;  // keeps the object aligned like any allocation

    void ReleaseLast() const noexcept;
};

/// In the body of a class that is known by name: gives it its description, which `VANTREL_TYPE` fills in the source
/// file (see `Register.h`). What follows is public.
#define VANTREL_OBJECT(Class)                              \
public:                                                    \
    struct TypeTable;                                      \
    static const ::vantrel::TypeInfo ThisType;             \
    const ::vantrel::TypeInfo& GetType() const override;

/// `class ShopWrapper : public Implements<WrapperBase, INormalizable>`: a class with its base and the interfaces it
/// adds.
template <class Base, class... Interfaces>
class Implements : public Base, public Interfaces... {
public:
    using Base::Base;
    const Object& AsObject() const noexcept override { return *this; }
};

}
