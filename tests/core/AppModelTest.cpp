/*
 * Runs the application model through its life with small fake managers and a fake user thread. The
 * fakes add words to one shared string, and the tests compare that string with the expected order
 * of calls. One test covers the creation of managers, the other a session from Create, Init,
 * InitUser and Start to Stop, with calls out of turn in between.
 */
#include "base/Exception.h"
#include "base/List.h"
#include "core/AppModel.h"
#include "core/IUserThread.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/SessionManager.h"
#include "core/StaticEvent.h"

// The tests of this layer are linked without the higher layers. These classes replace the real ones.
namespace vantrel {

// Static, because the managers are created by the model and have no link to the running test.
static std::string happened;

class UserWrapper : public Object {};

class ErrorManager : public Object {
public:
    ErrorManager();
};
class SettingsManager : public Object {
public:
    SettingsManager() { happened += "settings "; }
    void Refresh() { happened += "refresh "; }
};
/// This manager uses another manager, which is created later.
ErrorManager::ErrorManager() {
    // Asking for the settings here creates them on the spot, so "settings" is noted before
    // "errors".
    AppModel::Settings();
    happened += "errors ";
}
class ChatManager : public Object {
public:
    ChatManager() { happened += "chat "; }
    void Clear() { happened += "clearChat "; }
};
// The order of these lines isn't the order of creation: Chat stands first here but is created
// last.
VANTREL_MANAGER(Chat, ChatManager, .OnStop = &ChatManager::Clear)
VANTREL_MANAGER(Errors, ErrorManager)
VANTREL_MANAGER(Settings, SettingsManager, .OnInit = &SettingsManager::Refresh, .OnResume = &SettingsManager::Refresh,
                .OnStop = &SettingsManager::Refresh)

class FakeThread final : public Implements<Object, IUserThread> {
public:
    void SetSuspended(bool suspended) override { happened += suspended ? "suspend " : "resume "; }
    bool AutoRefreshAllowed() const noexcept override { return _allowed; }
    void SetAutoRefreshAllowed(bool allowed) noexcept override { _allowed = allowed; }
    void SetResultUnknown() noexcept override {}
    bool IsResultUnknown() const noexcept override { return false; }
    void Dispose() override { happened += "endThread "; }

private:
    bool _allowed = true;
};
VANTREL_HOOK(MakeUserThread, [](bool) -> Ref<IUserThread> { return New<FakeThread>(); })
VANTREL_HOOK(AbortGameCommands, [] { happened += "abort "; })

void AppModel::InitUser(const Ref<User>&, const List<int64_t>&) { SetUser(7, 8, New<UserWrapper>()); }

namespace {

class AppModelTest : public testing::Test {
protected:
    AppModelTest() {
        MainThread::InitOnMainThread();
        // The string outlives a test, so words left by the previous one must go.
        happened.clear();
    }
    // A test may end with a running session, as the second one does. The model is shared by all
    // tests, so it is reset here.
    ~AppModelTest() override {
        AppModel::Reset();
        MainThread::Reset();
    }
    // Reading also empties the string, so a check sees just the calls made since the last one.
    static std::string Happened() { return std::exchange(happened, ""); }
};

TEST_F(AppModelTest, MakesItsManagersOnceAndInOrder) {
    AppModel::Create();
    EXPECT_EQ(Happened(), "settings errors chat ");
    // The address is kept to show that Stop doesn't replace the managers.
    const auto* chat = &AppModel::Chat();
    AppModel::Stop();
    EXPECT_EQ(&AppModel::Chat(), chat);
    // No manager is registered for the journal here, and asking for it throws instead of returning
    // nothing.
    EXPECT_THROW(AppModel::Journal(), InvalidOperationException);

    AppModel::Reset();
    Happened();
    AppModel::Chat();  // Tests can create a single manager.
    EXPECT_EQ(Happened(), "chat ");
}

TEST_F(AppModelTest, LivesThroughASession) {
    AppModel::Create();
    AppModel::Init();
    Happened();

    // There is no user yet, so Start is refused, while Resume is quietly ignored.
    EXPECT_THROW(AppModel::Start(true), InvalidOperationException);
    AppModel::Resume();
    EXPECT_EQ(Happened(), "");
    AppModel::InitUser(nullptr, nullptr);
    EXPECT_TRUE(AppModel::IsActive());
    AppModel::Start(true);
    EXPECT_THROW(AppModel::Start(true), InvalidOperationException);
    AppModel::SetAutoRefreshAllowed(false);
    EXPECT_FALSE(AppModel::AutoRefreshAllowed());
    AppModel::Suspend();
    AppModel::Resume();
    // The first "resume" comes without a refresh. The settings are refreshed only after the
    // suspension, through their OnResume hook.
    EXPECT_EQ(Happened(), "resume suspend resume refresh ");
    const auto told = SessionManager::TakeSessionField<int>();
    told->Set(5);

    AppModel::Stop();
    // Stop sets session fields back to their defaults, but the id of the user stays readable.
    EXPECT_EQ(told->Value(), 0);
    // The thread ends first, then the game commands are aborted, and the managers' OnStop hooks
    // run last.
    EXPECT_EQ(Happened(), "endThread abort clearChat refresh ");
    EXPECT_FALSE(AppModel::IsActive());
    EXPECT_EQ(AppModel::UserId(), 7);
    EXPECT_THROW(AppModel::AutoRefreshAllowed(), InvalidOperationException);
    // A second Stop does no harm, and the same model can then begin another session.
    AppModel::Stop();
    AppModel::InitUser(nullptr, nullptr);
    AppModel::Start(false);
}

}
}
