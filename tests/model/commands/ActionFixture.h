#pragma once

#include "core/AppModel.h"
#include "core/CoreFixture.h"
#include "core/Locator.h"
#include "model/commands/PlayerServer.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/UserCmd.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/HttpFailoverByGameServer.h"
#include "net/ServerTimeManager.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "support/HeldThreads.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {

inline int64_t& GoodsOf(const UserReadGuard& user) { return user.RawGameData()->CommonData->PlayedDays; }
inline int64_t& ProducedOf(const UserReadGuard& user) { return user.RawGameData()->CommonData->TotalInGameTimeMs; }

/// Adds what the player produces as time passes. While a command is running, it adds wrong amounts on purpose. The
/// client must remove them when the server has answered.
class ProductionNormalizer : public Implements<Object, INormalizer> {
public:
    /// Is called once, in the middle of the next normalization.
    Action<> OnEvent;

    void Save(UserEditGuard& user) override {
        _time = user.RawGameData()->NormalizationTime;
        _produced = ProducedOf(user);
    }
    void Restore(UserEditGuard& user) override {
        user.RawGameData()->NormalizationTime = _time;
        ProducedOf(user) = _produced;
    }
    DateTime Normalize(UserEditGuard& user, DateTime time, NormalizationMode mode) override {
        auto& held = user.RawGameData()->NormalizationTime;
        if (time < held) return held;
        const int64_t elapsed = (time - held).Ticks() / TimeSpan::TicksPerMillisecond;
        held = time;
        if (const auto event = std::exchange(OnEvent, nullptr)) event();
        ProducedOf(user) += mode == NormalizationMode::Full ? elapsed : 1 + 7 * elapsed;
        return time;
    }

private:
    DateTime _time;
    int64_t _produced = 0;
};

enum class Step { None, Validate, PreEdit, Edit, Undo };

/// A command that earns goods. It can fail in one of its steps. It also fails if the server's answer contains no bonus.
class EarnCmd : public UserEditCmd<EarnCmd, EarnInput, int64_t> {
public:
    explicit EarnCmd(const Ref<EarnInput>& input, Step failure = Step::None)
        : UserEditCmd("Earn", input), _failure(failure) {
        SetAddress("game");
    }

    /// The steps of the command in small letters, and its callbacks in capital letters.
    std::string steps;
    Action<> OnCancelled;

    Ref<EarnCmd> Noting() {
        return IfStarting([this] { steps += "STARTING "; })
            ->IfOk([this] { steps += "OK "; })
            ->IfError([this] { steps += "ERROR "; })
            ->IfCancelled([this] {
                steps += "CANCELLED ";
                OnCancelled.SafeInvoke();
            })
            ->IfFinished([this] { steps += "FINISHED "; })
            ->IfOver([this] { steps += "OVER"; });
    }

protected:
    void Validate(const UserReadGuard&, const Ref<EarnInput>&) override { Take(Step::Validate, "validate "); }
    void PreEdit(UserEditGuard& user, const Ref<EarnInput>& input) override {
        const int64_t half = input->Amount / 2;
        Earn(user, half);
        Take(Step::PreEdit, "preedit ");
        Earn(user, input->Amount - half);
    }
    void Edit(UserEditGuard& user, const Ref<EarnInput>&, const int64_t& bonus) override {
        Take(Step::Edit, "edit ");
        if (bonus == 0) throw ClientLogicException(static_cast<ErrorCode>(77), "used up");
        GoodsOf(user) += bonus;
    }
    void Finish(UserEditGuard&, const Ref<EarnInput>&, const int64_t&) override { steps += "finish "; }
    bool Undo(UserEditGuard&, const Ref<EarnInput>&) override { return Take(Step::Undo, "undo "), false; }

private:
    void Earn(UserEditGuard& user, int64_t amount) {
        GoodsOf(user) += amount;
        AddUndo([amount](UserEditGuard& user) { GoodsOf(user) -= amount; });
    }
    void Take(Step step, const char* name) {
        steps += name;
        if (step == _failure) throw InvalidOperationException(Format("from {0}", name));
    }

    const Step _failure;
};

/// A request that changes nothing. Its answer contains the state if the client's state is old.
class LookCmd : public UserCmd<LookCmd, Void, Void> {
public:
    LookCmd() : UserCmd("Look") { SetAddress("game"); }
};

/// A test with a player and a simulated server. The clock and the threads only run when the test advances them.
class ActionFixture : public CoreFixture {
protected:
    ActionFixture() {
        Locator::Initialize();
        Normalizer::Replace(normalizer);
        AppModel::Settings().SetGameServer(New<GameServerSettings>("1", "en-US"));
        SetRetries(0);
        SignIn();
    }
    ~ActionFixture() override {
        AppModel::Stop();
        AppModel::Reset();
        Normalizer::Replace(nullptr);
        Locator::Reset();
    }

    static void SetRetries(int32_t count) {
        const auto settings = New<FailoverSettings>();
        settings->Timeouts = List<int32_t>::New();
        for (int32_t i = 0; i <= count; ++i) settings->Timeouts.Add(30'000);
        HttpFailoverByGameServer::Initialize(settings);
    }
    void SignIn() {
        const auto user = New<User>();
        user->Id = 5;
        user->GameData = server->State();
        AppModel::ServerTime().SetUtcNow(clock->UtcNow());
        AppModel::InitUser(user, List<int64_t>::New());
    }

    static Ref<EarnInput> Input(int32_t id, int64_t amount = 10, int64_t bonus = 1) {
        const auto input = New<EarnInput>();
        input->Id = id;
        input->Amount = amount;
        input->Bonus = bonus;
        return input;
    }
    /// Executes a command. `Go` sends its request.
    Ref<EarnCmd> Earn(Step failure = Step::None, int64_t bonus = 1) {
        const auto cmd = New<EarnCmd>(Input(++lastId, 10, bonus), failure);
        cmd->Noting()->Execute();
        return cmd;
    }
    void Look() { New<LookCmd>()->Execute(); }
    void Go() {
        threads->RunAll();
        Frame();
    }

    static int64_t Goods() { return GoodsOf(AppModel::ReadUser()); }
    /// Checks that the client has the same goods and production as the server. First sends a request, so that the
    /// client can load a new state.
    void ExpectTruth() {
        Look();
        Go();
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user);
        EXPECT_EQ(GoodsOf(user), server->Goods());
        EXPECT_EQ(ProducedOf(user), server->Produced(clock->UtcNow()));
        EXPECT_EQ(user.Revision(), server->Revision());
        EXPECT_EQ(Normalizer::Mode(), NormalizationMode::Full);
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Ref<PlayerServer> server = New<PlayerServer>(clock->UtcNow());
    const Ref<ProductionNormalizer> normalizer = New<ProductionNormalizer>();
    int32_t lastId = 0;

private:
    const TestFolder _folder;
    const Using<IClock> _usingClock{clock};
    const Using<IThreads> _usingThreads{threads};
    const Using<IWeb> _usingWeb{server};
};

}
