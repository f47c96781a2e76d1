/*
 * Checks how actions and functions bind methods, combine, and behave once their receiver or they
 * themselves are dropped.
 */
#include "base/Action.h"

#include "base/Exception.h"

namespace vantrel {
namespace {

class Listener : public Object {
public:
    void OnNumber(int number) { sum += number; }
    int Twice(int number) const { return 2 * number; }
    int sum = 0;
};

TEST(Action, BoundMethodsCompareAndLetTheirReceiverGo) {
    auto listener = New<Listener>();
    Action<int> action(listener, &Listener::OnNumber);
    EXPECT_TRUE(action == Action<int>(listener, &Listener::OnNumber));
    EXPECT_FALSE(action == Action<int>(New<Listener>(), &Listener::OnNumber));
    action(2);
    EXPECT_EQ(listener->sum, 2);

    Func<int(int)> twice(listener, &Listener::Twice);
    EXPECT_EQ(twice(4), 8);
    Weak<Listener> weak(listener);
    listener = nullptr;
    // `action` and `twice` still exist here, so neither keeps its receiver alive. Calling them
    // afterwards is harmless: the action does nothing and the function returns 0.
    EXPECT_FALSE(weak.Lock());
    action(2);
    EXPECT_EQ(twice(4), 0);
}

TEST(Action, CombinesAndTakesApart) {
    std::string calls;
    const Action<> a([&] { calls += 'a'; }), b([&] { calls += 'b'; }), c([&] { calls += 'c'; });
    Action<> all;
    EXPECT_THROW(all(), NullReferenceException);
    all.SafeInvoke();
    all += a;
    all += b;
    all += a;
    all += c;
    all();
    all -= a;  // Removes the last `a`.
    all();
    all -= b;
    all -= c;
    EXPECT_TRUE(all == a);
    // Removing an action that was never added changes nothing.
    all -= Action<>([] {});
    all -= a;
    EXPECT_FALSE(all);
    // The first call adds "abac". Without the last `a`, the second adds "abc".
    EXPECT_EQ(calls, "abacabc");
}

TEST(Action, MayDropItselfWhileRunning) {
    Action<> action;
    int calls = 0;
    action = [&, text = std::string(100, 'x')] {
        action = nullptr;
        // Reads a capture after the assignment above, so the running callable must outlive its own
        // removal.
        calls += static_cast<int>(text.size());
    };
    action();
    EXPECT_EQ(calls, 100);
}

}
}
