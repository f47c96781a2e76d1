#include "app/LocalServer.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <fstream>
#include <thread>

#include "support/SteppedClock.h"
#include "support/TestFolder.h"
#include "system/WaitEvent.h"
#include "system/Web.h"

namespace vantrel {
namespace {

bool Answers(const String& address) {
    WaitEvent ended;
    bool isThere = false;
    const auto request = New<WebRequest>();
    request->Url = address + "/control/parameters";
    request->OnFinished = [&](const Ref<WebResponse>& response, const ExceptionRef&) {
        isThere = static_cast<bool>(response);
        ended.Set();
    };
    System::Web().Send(request);
    ended.Wait();
    return isThere;
}

TEST(LocalServer, ComesBackAtTheSameAddress) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const TestFolder folder;
    LocalServer server(folder.Path() + "/server.json");
    ASSERT_TRUE(Answers(server.Address()));
    pid_t process = 0;
    std::ifstream("/proc/thread-self/children") >> process;
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    while (Answers(server.Address())) std::this_thread::yield();
    clock->Advance(TimeSpan::FromSeconds(6));
    for (int i = 0; i < 3000 && !Answers(server.Address()); ++i) {
        server.KeepRunning();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_TRUE(Answers(server.Address()));
}

}
}
