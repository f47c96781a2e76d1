/*
 * Ties the games service, Facebook and Viber to the model's life and passes leaderboard scores to
 * the games service. The registration names Init() and Clear() as the start and stop hooks. Both
 * score functions share one path that ends in a task on the main thread.
 */
#include "platform/social/SocialManager.h"

#include "core/AppModelOf.h"
#include "core/Guarded.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "platform/achievements/IAchievmentsPlugin.h"
#include "platform/messenger/ViberManager.h"
#include "platform/social/FacebookCommands.h"
#include "platform/social/FacebookManager.h"

namespace vantrel {

static constinit Logger Log("SocialManager");

VANTREL_MANAGER(Social, SocialManager, .OnInit = &SocialManager::Init, .OnStop = &SocialManager::Clear)

static Ref<IAchievmentsPlugin> Games() { return AppModelOf<IAchievmentsWrapper>::Impl()->Plugin(); }

SocialManager::SocialManager() : Facebook(New<FacebookManager>()), Viber(New<ViberManager>()) {}
SocialManager::~SocialManager() = default;

void SocialManager::Init() {
    Log.Info("Hello from Social Init. CreatePlugin");
    Guarded(Log, "Failed to start the games service", [] { Games()->Init(); });
    // Has its own guard, so a failure of the games service above doesn't stop Facebook from
    // starting. The two commands share it, because activation makes sense only after
    // initialization.
    Guarded(Log, "Failed to start the social network", [] {
        New<InitFacebookCmd>()->Execute();
        New<ActivateFacebookCmd>()->Execute();
    });
    Viber->Init();
}

void SocialManager::Clear() {
    Guarded(Log, "Failed to clear the games service", [] { Games()->Clear(); });
    Facebook->Clear();
    Viber->Clear();
}

void SocialManager::ReportRaiting(Boadrs board, int64_t score) {
    auto scores = Dictionary<int32_t, int64_t>::New();
    scores.Add(static_cast<int32_t>(board), score);
    ReportRaitings(scores);
}

void SocialManager::ReportRaitings(const Dictionary<int32_t, int64_t>& scores) {
    // One score other than 0 is enough to send the whole dictionary: {0: 0, 2: 50} goes out with
    // both entries.
    if (!scores || scores.All([](const auto& each) { return each.Value == 0; })) return;
    // Captures `scores` by value, because the task can run after the caller's reference has gone.
    MainThread::Enqueue("SocialManager_ReportBoardsStatistic", [scores] {
        for (const auto& [board, score] : scores)
            Log.InfoFormat("Report raiting: [Board={0}] [Score={1}]", board, score);
        Games()->ReportScore(scores);
    });
}

}
