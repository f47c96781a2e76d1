#pragma once

#include <gmock/gmock.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <random>
#include <sstream>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "json/JsonMain.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/GetAllianceCityCmd.h"
#include "model/alliance/GetAllianceCmd.h"
#include "model/commands/UserEditCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "services/game/GameCmdCoordinator.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"
#include "system/Web.h"

namespace vantrel {

/// A test that runs commands of the player one by one or in random order. The server accepts or refuses them. After
/// each command, the client's state must equal the server's.
class DeedsFixture : public GameServerFixture {
protected:
    /// A command and its name. It returns the error code of the refusal, or `Done`.
    using Deed = std::pair<const char*, std::function<int32_t()>>;
    using Deeds = std::vector<Deed>;

    /// Signs in, and also loads the player's alliance and its city.
    static void SignInWithAlliance() {
        AppModel::LocationNotes().Update(SignIn()->LocationNotes);
        Run(New<AllianceGetNotesCmd>(List<int64_t>{501}));
        Run(New<GetAllianceCmd>(AppModel::AllianceNotes()[501]));
        vantrel::Await([] { return AppModel::ReadUser().Alliance().City().HasAllianceCity(); },
                       [] { AppModel::EditUser().Alliance().City().Refresh(); });
    }

    /// Returns the differences between the states of the client and the server. Ignores ids that only the server
    /// assigns, empty lists, and the strength of armies, because the server may finish a research earlier.
    std::vector<std::string> Differences() const { return DifferencesOf(ClientState()); }
    std::string ClientState() const {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        const auto user = AppModel::ReadUser();  // the guard keeps the state from changing
        player->GameData = user.RawGameData();
        return std::string(JsonMain::ToJsonStr(player));
    }
    std::vector<std::string> DifferencesOf(const std::string& state) const {
        std::istringstream answer(server.Post("compare/state", state));
        std::vector<std::string> differences;
        for (std::string line; std::getline(answer, line);) {
            if (line.ends_with(',')) line.pop_back();
            const auto has = [&](const char* part) { return line.find(part) != line.npos; };
            if (has(".g.") && !has(".g.cp.l ") && !has(".g.ef.n ") && !has("lost: []") && !has("lost: {'c': 0,") &&
                !has("].s[0].d.a ") && !has("].s[0].d.d "))
                differences.push_back(line);
        }
        return differences;
    }

    /// Executes a command and returns its result. `TryInAnyOrder` sends several commands without waiting for the
    /// answers.
    template <class TCmd>
    int32_t Perform(const Ref<TCmd>& cmd) {
        if (!_queues) return Do(cmd);
        ++_open;
        cmd->DisableErrorPopup()->SwitchNotifierToSyncMode()->IfOver([this] { --_open; })->Execute();
        return Done;
    }

    /// Runs each command twice. The server refuses it first, which must change nothing. Then it accepts the command.
    void TryEach(const Deeds& deeds) {
        for (const auto& [name, deed] : deeds) {
            SCOPED_TRACE(name);
            Settle();
            server.Post("faults", R"([{"Code": 5, "Count": 0}])");
            EXPECT_EQ(deed(), 5) << name;
            server.Post("faults", "[]");
            EXPECT_THAT(Differences(), testing::IsEmpty()) << name << " was refused";
            const auto before = ClientState();
            std::vector<std::string> wrong;
            _web->OnAnswer = [&] { wrong = WrongPredictions(before); };
            EXPECT_EQ(deed(), Done) << name;
            _web->OnAnswer = nullptr;
            EXPECT_THAT(wrong, testing::IsEmpty()) << name << ", before the server's answer";
            EXPECT_THAT(Differences(), testing::IsEmpty()) << name;
        }
    }

    /// Runs 40 rounds of random commands. The server refuses some of them, and some answers contain the whole state.
    /// Hours may pass between the rounds. To use another random order:
    ///     VANTREL_SEED=8 ./test model '*AnyOrder*'
    void TryInAnyOrder(const Deeds& deeds) {
        const char* seed = std::getenv("VANTREL_SEED");
        std::minstd_rand random(seed ? static_cast<uint32_t>(std::atoi(seed)) : 7);
        for (int32_t round = 0; round < 40; ++round) {
            std::string names = std::to_string(round);
            if (const auto minutes = random() % 900; minutes < 300) {
                PassTime(minutes * 60'000);
                auto user = AppModel::EditUser();
                Normalizer::Normalize(user);
            }
            PassTime(random() % 1500);  // makes the state older than the clock
            LoadAlliance();
            if (random() % 3) server.Post("faults", R"([{"Code": 5, "Skip": )" + std::to_string(random() % 4) + "}]");
            if (random() % 3 == 0) server.Post("give", R"({"GoldMoney": 1})");
            _queues = true;
            for (int32_t i = 0; i < 5; ++i) {
                const auto& [name, deed] = deeds[random() % deeds.size()];
                names += std::string(", ") + name;
                deed();
            }
            vantrel::Await([this] { return _open == 0; });
            _queues = false;
            server.Post("faults", "[]");
            Settle();
            ASSERT_THAT(Differences(), testing::IsEmpty()) << names;
        }
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();  // The server's clock stands still too.
    const Using<SteppedClock> usingClock{clock};

private:
    /// Only marks the prizes of the loyalty program as seen, which no test looks at.
    class LookCmd : public UserEditCmd<LookCmd, Void, Void> {
    public:
        LookCmd() : UserEditCmd("LoyalityProgramManager.ViewedLoyalityData") {}

    protected:
        void PreEdit(UserEditGuard& user) override { user.LoyaltyProgram().SetLoyaltyViewed(true); }
    };

    /// Forwards all requests. Calls `OnAnswer` when the next answer has arrived, before the client reads it.
    class WatchedWeb : public Implements<Object, IWeb> {
    public:
        void Send(const Ref<WebRequest>& request) override {
            Watch(*request);
            _web.Send(request);
        }
        void SendHere(const Ref<WebRequest>& request) override {
            Watch(*request);
            _web.SendHere(request);
        }
        void Abort(const Ref<WebRequest>& request) override { _web.Abort(request); }

        std::function<void()> OnAnswer;

    private:
        void Watch(WebRequest& request) {
            if (!OnAnswer) return;
            request.OnFinished = [onAnswer = std::exchange(OnAnswer, nullptr), finished = request.OnFinished](
                                     const auto& response, const auto& failure) {
                onAnswer();
                finished.SafeInvoke(response, failure);
            };
        }

        IWeb& _web = System::Web();
    };

    /// Returns what the client has changed since `before` in another way than the server. The server's answer corrects
    /// it, but until then the player sees it. Values that the client leaves to the answer don't count.
    std::vector<std::string> WrongPredictions(const std::string& before) const {
        const auto unchanged = DifferencesOf(before);
        auto wrong = Differences();
        // The server completes each new record, and it sorts the requests for help.
        std::vector<std::string> incomplete{".g.aa.ah."};
        for (const auto& line : wrong)
            for (const char* newId : {".i is 0 instead of ", ".i is -1 instead of "})
                if (const auto end = line.find(newId); end != line.npos)
                    incomplete.push_back(line.substr(line.find('.'), end - line.find('.')));
        std::erase_if(wrong, [&](const auto& line) {
            const auto has = [&](const auto& part) { return line.find(part) != line.npos; };
            return has(" is lost: ") || std::ranges::find(unchanged, line) != unchanged.end() ||
                   std::ranges::any_of(incomplete, has);
        });
        return wrong;
    }

    void PassTime(int64_t milliseconds) const {
        server.Post("clock", R"({"Advance": ")" + std::to_string(milliseconds) + R"(ms"})");
        clock->AdvanceMilliseconds(milliseconds);
    }

    /// Loads the player's alliance and its city. They change while time passes: the other members earn cash for the
    /// city, and its upgrades end. The client only learns this from its next requests, so its prices are wrong before.
    static void LoadAlliance() {
        const auto [allianceId, cityId] = [] {
            const auto user = AppModel::ReadUser();
            const auto& city = user.Alliance().City();
            return std::pair(user.Alliance().UserAllianceId(), city.HasAllianceCity() ? city.Id() : std::nullopt);
        }();
        if (!allianceId || !cityId) return;
        Run(New<GetAllianceCmd>(AppModel::AllianceNotes()[*allianceId]));
        constexpr int64_t NoKnownRevision = 0;
        Run(New<GetAllianceCityCmd>(*allianceId, NoKnownRevision, AppModel::LocationNotes()[*cityId]->SegmentId));
    }

    /// Waits until no command is running and the client has the server's latest state. The client also sends commands
    /// on its own, for example when a quest is completed. If the server refused such a command, the next command of the
    /// test would be cancelled too.
    void Settle() const {
        vantrel::Await([this] {
            if (!Run(New<LookCmd>())->Response()) return false;
            if (GameCmdCoordinator::GetRunningCommands().Count() > 0) return false;
            const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
            return AppModel::ReadUser().Revision() == player->GameData->Revision;
        });
    }

    const Ref<WatchedWeb> _web = New<WatchedWeb>();
    const Using<IWeb> _usingWeb{_web};
    bool _queues = false;
    std::atomic<int32_t> _open = 0;
};

}
