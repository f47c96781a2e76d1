// The client as a whole against the game server of the sandbox.

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <random>
#include <set>

#include "app/PlayedGame.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/EffectCommands.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"

namespace vantrel {
namespace {

class PlayTest : public testing::Test, public PlayedGame {};

TEST_F(PlayTest, AnHourOfPlayComesToWhatTheServerSays) {
    Start();
    PlayOn(3600);
    EXPECT_THAT(Differences(), testing::IsEmpty());
    EXPECT_THAT(errors, testing::IsEmpty());
}

/// The client does at once what the server will say: each item that is for sale is used twice.
TEST_F(PlayTest, ItemsDoTheSameOnBothSides) {
    Start();
    server.Post("give", R"({"GoldMoney": 1000000})");
    PlayOn(10);
    const auto run = [this](const auto& cmd) {
        bool isOver = false;
        cmd->DisableErrorPopup()->IfOver([&] { isOver = true; })->Execute();
        Await([&] { return isOver; });
    };
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        for (int i = 0; i < 2 && item->CanBePurchased(); ++i) {
            run(New<BuyBlackMarketItemCmd>(item->Id, false, 1));
            if (item->EffectData)
                run(New<ActivateEffectItemCmd>(item->Id, AppModel::UserId()));
            else
                run(New<ActivateBlackMarketItemCmd>(item->Id, 1));
            const auto differences = Differences();
            EXPECT_THAT(differences, testing::IsEmpty()) << "after using item " << item->Id;
            if (differences.empty()) continue;
            server.Post("give", R"({"GoldMoney": 1})");  // the client gets the whole state again
            PlayOn(10);
        }
}

TEST_F(PlayTest, TheSecondSignInUsesTheConfigurationOfTheFirst) {
    const auto cached = [this] {
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path().CStr()))
            if (entry.path().filename().string().starts_with("static-")) files.insert(entry.path().filename());
        return files;
    };
    Start();
    const auto first = cached();
    EXPECT_EQ(first.size(), 1);
    Quit();
    clock->Advance(TimeSpan::FromHours(1));
    Start();
    EXPECT_EQ(cached(), first);
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PlayTest, GoesOnWhenTheServerIsBack) {
    Start();
    PlayOn(60);
    server.Stop();
    // After some failures in a row the client gives the session up and tries to sign in anew.
    Await([this] {
        clock->Advance(TimeSpan::FromSeconds(5));
        return !app->IsPlaying();
    });
    server.Start();
    Await([this] {
        if (!app->IsPlaying()) clock->Advance(TimeSpan::FromSeconds(1));
        return app->IsPlaying();
    });
    AwaitGame();
    PlayOn(60);
    // The device's options replace those of a state that has just come; the next request tells of them.
    if (!Differences().empty()) PlayOn(10);
    EXPECT_THAT(Differences(), testing::IsEmpty());
}

/// The files that it was writing don't keep it from starting again.
TEST_F(PlayTest, ComesBackWhereverItWasKilled) {
    std::minstd_rand random(7);
    const std::string address(Address().View()), home(folder.Path().View());
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("vantrel");
    for (int i = 0; i < 10; ++i) {
        const pid_t client = fork();
        if (client == 0) {
            setenv("VANTREL_HOME", home.c_str(), 1);
            freopen("/dev/null", "w", stdout);
            execl(program.c_str(), "vantrel", "--server", address.c_str(), nullptr);
            _exit(127);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 400));
        ASSERT_EQ(waitpid(client, nullptr, WNOHANG), 0) << "It ended by itself";
        kill(client, SIGKILL);
        waitpid(client, nullptr, 0);
    }
    Start();
    PlayOn(10);
    EXPECT_THAT(Differences(), testing::IsEmpty());
    EXPECT_THAT(errors, testing::IsEmpty());
}

}
}
