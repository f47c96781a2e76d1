#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace vantrel {

class Object;
class String;
struct TypeInfo;

/// The base class of everything to which a `Ref` can point: objects, and the interfaces that they implement. Because
/// RefTarget is always the first base class, a `Ref<T>` can call AsObject() without knowing the definition of T. So a
/// forward declaration of T is enough in most headers.
class RefTarget {
public:
    virtual const Object& AsObject() const noexcept = 0;

protected:
    ~RefTarget() = default;
};

/// The base class of every interface: `class ITimer : public Interface`. A class implements interfaces through
/// `Implements`.
class Interface : public RefTarget {
protected:
    ~Interface() = default;
};

/// The reference counts of one object. They are stored in front of the object. Their memory is freed when the last weak
/// reference is gone, which may be later than the object's destructor.
struct RefCounts {
    std::atomic<int32_t> strong{1};
    std::atomic<int32_t> weak{1};     // all strong references together count as one weak reference
    bool isOwned = false;             // true if the object belongs to the tree of scene nodes, see `Link`
    std::atomic<bool> isGone{false};  // true once the object is removed from the game, even if references are left

    /// Adds a strong reference. Returns false if the object is already being destroyed.
    bool TryAddRef() noexcept;
    bool IsAlive() const noexcept { return strong.load(std::memory_order_acquire) > 0; }
    void AddWeak() noexcept { weak.fetch_add(1, std::memory_order_relaxed); }
    void ReleaseWeak() noexcept;
};

/// The base class of everything that is passed around by reference. Objects can only be created with `New<T>(...)`,
/// which puts the reference counts in front of the object.
class Object : public RefTarget {
public:
    Object() noexcept = default;
    Object(const Object&) noexcept {}
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object();

    /// Returns the description of the object's class. It contains the names of the class and lists its members.
    virtual const TypeInfo& GetType() const;
    /// Returns a text for the log. By default this is the name of the type.
    virtual String ToString() const;
    /// Collections use this to compare objects, for example to find a key. By default an object equals only itself. A
    /// class that overrides Equals() must override GetHashCode() too.
    virtual bool Equals(const Object& other) const { return this == &other; }
    virtual int32_t GetHashCode() const;

    const Object& AsObject() const noexcept override { return *this; }

    void AddRef() const noexcept { Counts().strong.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        if (Counts().strong.fetch_sub(1, std::memory_order_acq_rel) == 1) Destroy();
    }
    RefCounts& Counts() const noexcept { return CountsOf(this); }
    /// Returns the reference counts of an object. This also works after the object was destroyed, as long as there is a
    /// weak reference to it.
    static RefCounts& CountsOf(const Object* object) noexcept {
        return *reinterpret_cast<RefCounts*>(reinterpret_cast<uintptr_t>(object) - HeaderSize);
    }

    static void* operator new(size_t size);
    static void* operator new(size_t, void* place) noexcept { return place; }
    static void operator delete(void* object) noexcept;
    static void* operator new[](size_t) = delete;

protected:
    /// New() calls this after the constructor. Override it if a new object must call virtual functions. In the
    /// constructor of a base class, such a call wouldn't reach the functions of the derived class.
    virtual void SetUp() {}

private:
    template <class T, class... Args>
    friend class Maker;

    static constexpr size_t HeaderSize = 16;  // a multiple of 16, which keeps the object aligned

    void Destroy() const noexcept;
};

/// Lets JSON, templates and bindings find the members of a class by name. Put this macro into the body of the class,
/// and list the members with VANTREL_TYPE in the source file (see `Register.h`). Members that follow this macro are
/// public.
#define VANTREL_OBJECT(Class)                              \
public:                                                    \
    struct TypeTable;                                      \
    static const ::vantrel::TypeInfo ThisType;             \
    const ::vantrel::TypeInfo& GetType() const override;

/// Adds interfaces to a base class: `class ShopWrapper : public Implements<WrapperBase, INormalizable>`.
template <class Base, class... Interfaces>
class Implements : public Base, public Interfaces... {
public:
    using Base::Base;
    const Object& AsObject() const noexcept override { return *this; }
};

}
