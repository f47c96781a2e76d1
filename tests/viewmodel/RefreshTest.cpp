/*
 * Checks how contexts are refreshed: events and calls mark them as dirty, and a queue refreshes
 * them once per frame, unless another thread holds the player's state. PanelContext adds a letter
 * for each of its methods that is called, so a string such as isr shows the calls and their order.
 * The later tests cover tabs, the navigation paths that lead to them, and taps that wait while
 * input is blocked.
 */
#include <latch>
#include <thread>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/NormalizationWrapper.h"
#include "support/PlayerFixture.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/RefreshableContextQueue.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {
namespace {

const UserEvent<int32_t> Changed{"Changed"};

class PanelContext : public RefreshableContext {
    VANTREL_OBJECT(PanelContext)
    std::string calls;

protected:
    void Initialize(const UserReadGuard&) override { calls += "i"; }
    void Subscribe(const UserReadGuard& user) override {
        calls += "s";
        // Listens for the key 7 alone, so an event with 6 causes no refresh.
        Subscriber.Enable(Changed, 7);
        Subscriber.EnableOnNormalized(user);
    }
    void Refresh(const UserReadGuard&) override {
        calls += "r";
        if (fails) throw Exception("screen");
    }
    void RefreshOnNormalized(const UserReadGuard&) override { calls += "n"; }

public:
    bool fails = false;
};
VANTREL_TYPE(PanelContext, RefreshableContext)

struct RefreshTest : PlayerFixture {
    // The view model is shared by the whole process, so no test may leave its queue or waiting
    // view to the next.
    ~RefreshTest() override { AppViewModel::Reset(); }

    // Events go first because their handlers mark contexts as dirty. In the other order a refresh
    // would come one frame late.
    static void Frame() {
        MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
        EXPECT_TRUE(AppViewModel::RefreshQueue()->TryRefresh(TimeSpan::FromSeconds(10)));
    }
};

TEST_F(RefreshTest, ContextsRefreshOnceForAllReasonsOfAFrame) {
    const auto panel = New<PanelContext>();
    panel->Enable();
    Frame();
    EXPECT_EQ(panel->calls, "");  // No player is signed in.

    panel->Disable();
    SignIn(R"({"Revision":1})");
    // Enabling twice must neither subscribe nor refresh twice.
    panel->Enable();
    panel->Enable();
    Frame();
    EXPECT_EQ(panel->calls, "isr");

    Changed.Enqueue(6);
    Frame();
    EXPECT_EQ(panel->calls, "isr");
    // The event and the direct mark fall into one frame and lead to a single r.
    Changed.Enqueue(7);
    panel->MarkAsDirty();
    Frame();
    EXPECT_EQ(panel->calls, "isrr");

    AppModel::ReadUser().Normalization().OnNormalized.Enqueue();
    Frame();
    EXPECT_EQ(panel->calls, "isrrn");
    AppModel::ReadUser().Normalization().OnNormalized.Enqueue();
    // Subscribing again brings a full refresh, which takes the place of the n that the event alone
    // would cause.
    panel->MarkAsDirtyAndResubscribe();
    Frame();
    EXPECT_EQ(panel->calls, "isrrnsr");

    panel->Disable();
    Changed.Enqueue(7);
    panel->MarkAsDirty();
    Frame();
    EXPECT_EQ(panel->calls, "isrrnsr");
}

TEST_F(RefreshTest, OneFailingScreenDoesNotStopTheOthers) {
    SignIn(R"({"Revision":1})");
    const auto failing = New<PanelContext>(), other = New<PanelContext>();
    // The failing panel is enabled before the other one, so its exception comes while the other
    // still waits for its turn.
    failing->fails = true;
    failing->Enable();
    other->Enable();
    Frame();
    EXPECT_EQ(other->calls, "isr");
}

TEST_F(RefreshTest, AFrameNeverWaitsForThePlayersState) {
    SignIn(R"({"Revision":1})");
    const auto panel = New<PanelContext>();
    panel->Enable();
    // The first latch makes sure that the other thread holds the state before the refresh is
    // tried, the second that it keeps it until the result is known.
    std::latch hasState(1), isDone(1);
    std::thread other([&] {
        const auto user = AppModel::EditUser();
        hasState.count_down();
        isDone.wait();
    });
    hasState.wait();
    EXPECT_FALSE(AppViewModel::RefreshQueue()->TryRefresh(TimeSpan::FromSeconds(10)));
    // Must come before join, or the two threads would wait for each other forever.
    isDone.count_down();
    other.join();
    EXPECT_EQ(panel->calls, "");
}

TEST_F(RefreshTest, OnlyTheActiveTabIsEnabled) {
    const Ref<Context> first = New<PanelContext>(), second = New<PanelContext>();
    const auto tabs = New<TabsContextExtended>(std::initializer_list<Ref<Context>>{first, second});
    int byUser = 0, opened = 0;
    tabs->OnTabIndexChangeByUser.Subscribe([&] { ++byUser; });
    tabs->SetCallback(second, [&] { ++opened; });
    tabs->SetTab(0);
    tabs->Enable();
    EXPECT_TRUE(first->Enabled());
    tabs->TabIndex.Set(1);  // The screen changes the tab in this way.
    EXPECT_FALSE(first->Enabled());
    EXPECT_TRUE(second->Enabled());
    EXPECT_EQ(byUser, 1);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(tabs->PreviousIndex, 0);
    // SetTab changes the tab from code, so it isn't counted as a choice of the user, unlike
    // setting TabIndex.
    tabs->SetTab(0);
    EXPECT_EQ(byUser, 1);
    EXPECT_THROW((*tabs)[2], Exception);
}

TEST_F(RefreshTest, FormsLeadToTheirTabs) {
    const auto path = FormNavigation::ThenSubtab(FormNavigation::OpenTab(2), 1)->TabNavigation;
    EXPECT_EQ(path->CurrentIndex(), 2);
    // Tab 2 is on the path, so its chain goes on with subtab 1 and the default 0 is ignored. Tab 1
    // below is not, so the given 4 is used.
    EXPECT_EQ(path->GetChainForTab(2, 0)->CurrentIndex(), 1);
    EXPECT_EQ(path->GetChainForTab(1, 4)->CurrentIndex(), 4);
    EXPECT_TRUE(path->GetChainForTab(2, 0)->GetChainForTab(1, 3)->IsEmpty());
    // A default doesn't replace a tab that the path has chosen.
    path->SetDefault(5);
    EXPECT_EQ(path->CurrentIndex(), 2);
}

TEST_F(RefreshTest, TapsWaitForTheActionOnItsWay) {
    const auto& waiting = AppViewModel::WaitingView();
    int tapped = 0;
    // The event is only queued, so a frame is needed to deliver it.
    const auto announce = [](UserEditState state) {
        StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state});
        Frame();
    };
    announce(UserEditState::ClickersBlocked);
    // The tap is kept while clickers are blocked, without showing the waiting view.
    waiting->DoClickerAction([&] { ++tapped; });
    EXPECT_FALSE(waiting->Active);
    waiting->SetWaitingView(UserEditState::Blocked);
    EXPECT_TRUE(waiting->Active);
    // The waiting view was blocked separately, so this event alone doesn't release the tap. It
    // runs once the view is unblocked too.
    announce(UserEditState::Unblocked);
    EXPECT_EQ(tapped, 0);
    waiting->SetWaitingView(UserEditState::Unblocked);
    EXPECT_EQ(tapped, 1);
    EXPECT_FALSE(waiting->Active);
}

}
}
