/*
 * Checks that a list loaded page by page sends one request at a time, can repeat a failed one, and
 * ignores an answer meant for a list that was cleared since. The test runs the queued work and
 * answers the requests by hand.
 */
#include "viewmodel/containers/GrowingList.h"

#include "net/CmdFixture.h"
#include "viewmodel/Context.h"

namespace vantrel {
namespace {

/// Loads the numbers up to 5 in pages of two.
class NumbersContext : public Context {
public:
    BoolProperty IsLoading;

    void LoadPage() {
        _numbers.Load(this, New<StepsCmd>(), [this](const Ref<StepsCmd>&) {
            // Pages end at 2, 4 and 5 numbers. The result says whether more can be loaded.
            for (int i = 0; i < 2 && _numbers.Count() < 5; ++i) _numbers.Add(_numbers.Count() + 1);
            return _numbers.Count() < 5;
        });
    }
    void Reload() {
        // Clearing comes first: it drops the request on its way, so that LoadPage can send a new
        // one at once.
        _numbers.Clear();
        LoadPage();
    }
    int32_t Count() const { return _numbers.Count(); }

private:
    // Must stay below IsLoading, which it receives while it is constructed.
    GrowingList<int32_t> _numbers{IsLoading};
};

using GrowingListTest = CmdFixture;

TEST_F(GrowingListTest, LosesNoPageAndTakesNoneOfAnotherChoice) {
    const auto context = New<NumbersContext>();
    const auto load = [&] {
        context->LoadPage();
        threads->RunAll();
    };
    load();
    load();  // The player scrolls on before the page has arrived.
    ASSERT_EQ(web->sent.size(), 1u);
    web->Answer(200);
    EXPECT_EQ(context->Count(), 2);
    load();
    web->Fail(WebExceptionStatus::ProtocolError);
    EXPECT_FALSE(context->IsLoading);
    load();
    web->Answer(200);
    EXPECT_EQ(context->Count(), 4);

    load();
    const auto late = web->sent.back();
    context->Reload();
    threads->RunAll();
    late->OnFinished(nullptr, ExceptionRef::Of(WebException("failed", WebExceptionStatus::ProtocolError)));
    // The late failure must not end the loading that Reload began.
    EXPECT_TRUE(context->IsLoading);
    web->Answer(200);
    EXPECT_EQ(context->Count(), 2);
    for (int i = 0; i < 2; ++i) {
        load();
        web->Answer(200);
    }
    load();  // There are no more pages.
    EXPECT_EQ(context->Count(), 5);
    // Two requests before 4 numbers were a failure and its repetition, so there were three, then
    // the dropped one and three after the reload.
    EXPECT_EQ(web->sent.size(), 7u);
}

}
}
