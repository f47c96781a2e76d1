// Measures how fast the client handles 16,000 messages in 200 conversations and 4 groups of reports. Players who have
// played for a long time have that many.
#include <benchmark/benchmark.h>

#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/UserMessageData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "services/text/StringResourcesManager.h"

namespace vantrel {
namespace {

// Fills the model with generated mail and measures four operations on it: marking a message as
// read and asking for the counts, updating the repository, merging a received copy, and removing
// all conversations. Mail sets up the main thread, the locator and the user in its constructor and
// takes them down in reverse order in its destructor. It is declared before the guards and lists
// that come from the model, so that these are gone before the model is.
constexpr int64_t Me = 5;

List<Ref<Message>> MakeMessages() {
    constexpr MessageTypeId ReportTypes[] = {MessageTypeId::BattleResult, MessageTypeId::ResourcesArrived,
                                             MessageTypeId::AllianceMemberAdded, MessageTypeId::TechnologyResearched};
    auto messages = List<Ref<Message>>::New();
    for (int64_t id = 1; id <= 16'000; ++id) {
        const auto message = New<Message>();
        message->Header = New<MessageHeader>();
        message->Header->Id = id;
        message->Body = New<MessageBody>();
        message->Body->Time = DateTime::FromUnixMilliseconds(id);
        // Odd ids become messages of users, 8,000 in total. Even ids become reports, and id / 2 %
        // 4 goes through the four types in turn: 2 gives index 1, 4 gives 2, 6 gives 3 and 8 gives
        // 0.
        message->Body->TypeId = id % 2 ? MessageTypeId::UserMessage : ReportTypes[id / 2 % 4];
        if (id % 2) {
            // An odd id modulo 400 is an odd number from 1 to 399. That makes 200 senders from
            // 1001 to 1399 with 40 messages each, so AskMail() can ask for the conversation with
            // 1001.
            message->Body->UserIdFrom = 1000 + id % 400;
            message->Body->UserIdTo = Me;
            message->Body->Text = "We attack at dawn: bring all the reinforcements that you have.";
        }
        messages.Add(message);
    }
    return messages;
}

struct Mail {
    Mail() {
        MainThread::InitOnMainThread();
        Locator::Initialize();
        const auto user = New<User>();
        user->Id = Me;
        user->GameData = New<UserGameData>();
        user->GameData->MessageData = New<UserMessageData>();
        user->GameData->MessageData->Messages = MakeMessages();
        AppModel::InitUser(user, List<int64_t>::New());
    }
    ~Mail() {
        AppModel::Reset();
        Locator::Reset();
        MainThread::Reset();
    }
};

/// Measures how fast the badges and the list of conversations are updated after a change.
void AskMail(benchmark::State& state) {
    const Mail mail;
    const auto user = AppModel::EditUser();
    auto& repository = user.Messages().Repository();
    int64_t id = 1;
    for (auto _ : state) {
        // Goes through the ids in a circle: the first round takes 2, later ones go up to 16,000,
        // and then comes 1.
        user.Messages().MarkMessageAsRead(repository.GetMessage(id++ % 16'000 + 1), true);
        int32_t sum = repository.GetUnreadDialogsCount() + repository.GetDialog(1001)->Messages().Count();
        for (int group = 1; group <= 6; ++group)
            sum += repository.GetUnreadReportsCount(static_cast<AdviserTypeId>(group));
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(AskMail)->Unit(benchmark::kMicrosecond);

void SortMail(benchmark::State& state) {
    const Mail mail;
    auto user = AppModel::EditUser();
    auto& repository = user.Messages().Repository();
    for (auto _ : state) {
        repository.Update(user, nullptr, nullptr);
        benchmark::DoNotOptimize(repository.GetUnreadDialogsCount());
    }
}
BENCHMARK(SortMail)->Unit(benchmark::kMillisecond);

/// Measures a refresh of the whole state. Bad words in the messages are replaced again.
void MergeMail(benchmark::State& state) {
    const Mail mail;
    AppModel::StringResources().Load();
    auto user = AppModel::EditUser();
    for (auto _ : state) {
        state.PauseTiming();
        // The received messages have the same ids as those that Mail put into the model. They are
        // made anew for each round, because a round hands its objects to the model.
        const auto received = New<UserMessageData>();
        received->Messages = MakeMessages();
        state.ResumeTiming();
        user.RawGameData()->MessageData->Update(user, received);
    }
}
BENCHMARK(MergeMail)->Unit(benchmark::kMillisecond);

void RemoveAllConversations(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        {
            // A round uses up all conversations, so each needs new mail. The inner block ends
            // while the timer is paused, which keeps the destructors out of the result.
            const Mail mail;
            const auto user = AppModel::EditUser();
            const auto dialogs = user.Messages().Repository().Dialogs();
            state.ResumeTiming();
            user.Messages().RemoveAllDialogs(dialogs);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK(RemoveAllConversations)->Unit(benchmark::kMillisecond)->Iterations(5);

}
}
