/*
 * Tests the lifetime of counted objects through strong, weak and interface references, and the
 * keeping of exceptions beyond their handler. Node counts its living instances through a pointer
 * supplied by the test, so that counter must outlive the nodes. Its constructor and destructor
 * create references to the object itself, which are the delicate moments for the count.
 */
#include "base/Ref.h"

#include <thread>

#include "base/Exception.h"

namespace vantrel {
namespace {

class INamed : public Interface {
public:
    virtual int Name() const = 0;
};
class ICounted : public Interface {
public:
    virtual int Number() const = 0;
};

class Node : public Object {
public:
    explicit Node(int* alive) : _alive(alive) {
        ++*_alive;
        _self = Weak<Node>(this);
        // This reference ends before New has returned. Its release must not destroy the half-made
        // object.
        Ref<Node> handedOut(this);  // a constructor may create references to its object
    }
    ~Node() override {
        --*_alive;
        // The object is already dying, so dropping this reference must not destroy it a second
        // time, and the weak reference can no longer be locked.
        Ref<Node> lastUse(this);
        EXPECT_FALSE(_self.Lock());
    }
    void SetUp() override { wasSetUp = true; }

    Ref<Node> next;
    bool wasSetUp = false;

private:
    int* _alive;
    Weak<Node> _self;
};

class Named : public Implements<Node, INamed, ICounted> {
public:
    using Implements::Implements;
    int Name() const override { return 1; }
    int Number() const override { return 2; }
};

TEST(Ref, KeepsItsObjectUntilTheLastOneGoes) {
    int alive = 0;
    auto first = New<Named>(&alive);
    EXPECT_TRUE(first->wasSetUp);
    Weak<INamed> weak(first);
    Ref<ICounted> counted = first;
    // The object now lives on through counted alone, although that has an interface type. The weak
    // reference does not keep it.
    first = nullptr;
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(counted->Number(), 2);

    auto named = counted.As<INamed>();
    EXPECT_EQ(named->Name(), 1);
    EXPECT_EQ(weak.Lock(), named);
    counted = nullptr;
    named = nullptr;
    EXPECT_EQ(alive, 0);
    EXPECT_FALSE(weak.Lock());
}

TEST(Ref, MisuseThrows) {
    int alive = 0;
    Ref<Node> none;
    EXPECT_THROW(none->wasSetUp = true, NullReferenceException);
    EXPECT_THROW(*none, NullReferenceException);
    auto node = New<Node>(&alive);
    // As gives an empty reference on a mismatch, where Cast throws. Casting an empty reference
    // stays empty.
    EXPECT_FALSE(node.As<INamed>());
    EXPECT_THROW(node.Cast<INamed>(), InvalidCastException);
    EXPECT_FALSE(none.Cast<INamed>());
}

TEST(Ref, WeakOnesRaceWithTheLastStrongOne) {
    for (int round = 0; round < 200; ++round) {
        int alive = 0;
        auto node = New<Node>(&alive);
        std::atomic<bool> go = false;
        // The weak reference is made before the thread starts, while node still holds the object.
        std::thread other([&, weak = Weak<Node>(node)] {
            // Spinning lets Lock run as close as possible to the release of the last strong
            // reference. Either outcome is valid, but a locked object must be intact.
            while (!go) {
            }
            if (auto held = weak.Lock()) {
                EXPECT_TRUE(held->wasSetUp);
            }
        });
        go = true;
        node = nullptr;
        // The other thread may be the one that destroys the object, so alive is read only after
        // the join.
        other.join();
        EXPECT_EQ(alive, 0);
    }
}

TEST(Exception, IsKeptAndThrownAgainAsTheSameObject) {
    ExceptionRef kept;
    const Exception* thrown = nullptr;
    try {
        throw ArgumentNullException("dictionary", ExceptionRef::Of(FormatException("inner")));
    } catch (const ArgumentException& e) {
        thrown = &e;
        kept = ExceptionRef::Current();
    }
    // Comparing addresses shows that the exception was kept itself, not copied or cut down to the
    // caught base class.
    EXPECT_EQ(&*kept, thrown);
    EXPECT_EQ(kept->Message(), "dictionary");
    EXPECT_NE(kept->ToString().IndexOf("System.ArgumentNullException: dictionary ---> System.FormatException: inner"),
              -1);
    try {
        kept.Rethrow();
    } catch (const Exception& again) {
        EXPECT_EQ(&again, thrown);
    }

    try {
        throw std::runtime_error("foreign");
    } catch (...) {
        // An exception from outside the library gets its type name put before its message.
        EXPECT_EQ(ExceptionRef::Current()->Message(), "std::runtime_error: foreign");
    }
}

}
}
