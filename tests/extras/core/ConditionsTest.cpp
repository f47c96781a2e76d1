/*
 * Checks that conditions joined by And or Or stop at the first result that decides them, report it
 * once and can wait for an answer that comes later.
 */
#include "extras/core/Conditions.h"

#include "base/Exception.h"

namespace vantrel {
namespace {

/// A condition whose result the test sets later.
class Later : public Condition {
public:
    void Check() override { ++checks; }
    void Answer(bool yes) { yes ? RaiseSucceeded() : RaiseFailed(); }
    int checks = 0;
};

TEST(Conditions, QueuesEndWithTheDecisiveOutcome) {
    const Ref<ICondition> yes = New<CndAlwaysTrue>(), no = New<CndAlwaysFalse>();
    const auto later = New<Later>();
    std::string outcomes;
    const auto check = [&](const Ref<ICondition>& condition) {
        IfFail(IfOk(condition, [&] { outcomes += '+'; }), [&] { outcomes += '-'; })->Check();
    };
    // In turn: all say yes; a no decides And before later is reached; a yes decides Or before
    // later is reached; nobody says yes.
    check(And(yes, {yes, yes}));
    check(And(yes, {no, later}));
    check(Or(no, {no, yes, later}));
    check(Or(no, {no}));
    EXPECT_EQ(outcomes, "+-+-");
    EXPECT_EQ(later->checks, 0);

    // Other conditions can be checked while this one waits.
    check(And(yes, {later, no}));
    EXPECT_EQ(outcomes, "+-+-");
    // The yes lets the queue go on to the next condition, whose no ends it.
    later->Answer(true);
    EXPECT_EQ(outcomes, "+-+--");
    // The queue has ended, so a second answer adds no outcome.
    later->Answer(true);
    EXPECT_EQ(outcomes, "+-+--");

    EXPECT_THROW(And(yes, {nullptr})->Check(), NullReferenceException);
}

}
}
