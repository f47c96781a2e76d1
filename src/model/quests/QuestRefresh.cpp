#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserSocialData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "net/game/ServerTimeManager.h"
#include "platform/notifications/LocalNotification.h"
#include "platform/notifications/LocalNotificationManager.h"
#include "services/settings/CommonSocialData.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

/// The first steps that open the quests of the day.
static constexpr int32_t DailyQuestsOpener = -200001;

static constexpr TimeSpan TimeBetweenAttempts = TimeSpan(5 * TimeSpan::TicksPerMinute);
static constexpr int32_t MaxAttempts = 5;

static DateTime Now() { return AppModel::ServerTime().UtcNow(); }

void QuestWrapper::Refresh() {
    RefreshDailyQuests();
    RefreshDynamicMineQuests();
    RefreshQuestsWithDeadline();
    TryCompleteOrvandiIdQuest();
}

void QuestWrapper::RefreshDailyQuests() {
    const auto features = AppModel::Settings().Features();
    const auto rules = StaticData::Current()->DailyQuestData;
    const auto& data = GameData().QuestData;
    if (_dailyRefresh->IsRunning() || !rules || !data) return;
    if (features->DailyQuestsOpenedByQuest &&
        !(data->FluentData && data->FluentData->CompletedQuestIds &&
          data->FluentData->CompletedQuestIds.Contains(DailyQuestsOpener)))
        return;
    if (Owner().Experience->Level() < features->DailyQuestsRequiredLevel) return;
    if (const auto& daily = data->DailyData) {
        if (IsClosedDailyLimitReached()) return;
        const DateTime now = Now();
        if (now.Date() == daily->LastRefreshTime.Date()) {
            if (daily->LastRefreshTime.AddHours(rules->RefreshDelayHours) >= now ||
                daily->RefreshesNumber >= rules->RefreshesNumberPerDay)
                return;
            if (daily->RefreshesNumber + 1 < rules->RefreshesNumberPerDay)
                AppModelOf<ILocalNotificationManager>::Impl()->Schedule(New<LocalNotification>(
                    NotificationTypeId::DailyQuestsRefresh, now.AddHours(rules->RefreshDelayHours)));
        }
    }
    _dailyRefresh->TryStart();
    New<RefreshDailyQuestsCmd>()
        ->Hide()
        ->NotCancel()
        ->DisableErrorPopup()
        ->SwitchNotifierToSyncMode()
        ->IfOk([wrapper = Weak(this)] {
            if (const auto quests = wrapper.Lock()) quests->DailyQuestsChanged.Enqueue();
        })
        ->IfOver([request = _dailyRefresh] { request->End(); })
        ->Execute();
}

static bool IsMineDefended(const QuestCompletionDynamicMine& mine) {
    return mine.DefendingStartTimeByLocationId && mine.MinutesToDefend &&
           mine.DefendingStartTimeByLocationId.Values().Any(
               [&](DateTime start) { return (Now() - start).TotalMinutes() >= *mine.MinutesToDefend; });
}
static bool IsMineExploited(const QuestCompletionDynamicMine& mine) {
    return mine.ResourcesCollected && mine.ResourcesToCollect && *mine.ResourcesCollected >= *mine.ResourcesToCollect;
}

void QuestWrapper::RefreshDynamicMineQuests() {
    const auto quests = GetQuests(QuestCategoryId::DynamicMine, false);
    const auto find = [&](DynamicMineQuestActionType action, auto isReady) {
        const auto state = quests.FirstOrDefault([&](const auto& each) {
            const auto mine = each->Completions.IsNullOrEmpty() ? nullptr : each->Completions.First()->DynamicMine;
            return mine && mine->ActionType == action;
        });
        return state && isReady(*state->Completions.First()->DynamicMine) ? state : nullptr;
    };
    auto state = find(DynamicMineQuestActionType::CaptureAndCollect, IsMineExploited);
    if (!state) state = find(DynamicMineQuestActionType::CaptureAndDefend, IsMineDefended);
    TryComplete(_dynamicMines, state, QuestCompletionByClientCode::None);
}

void QuestWrapper::RefreshQuestsWithDeadline() {
    const auto state = OpenedStates().FirstOrDefault([&](const auto& each) {
        return each->TimeDeadline && *each->TimeDeadline < GameData().NormalizationTime &&
               each->StateId != QuestStateId::Completed;
    });
    TryComplete(_deadlines, state, QuestCompletionByClientCode::None);
}

void QuestWrapper::TryCompleteOrvandiIdQuest() {
    const auto social = AppModel::Settings().SocialUser();
    if (!social || !social->Data || !social->Data->IsApproved) return;
    const auto state = OpenedStates().FirstOrDefault([](const auto& each) {
        return each->PrototypeId == FluentQuestId::CreateOrvandiId && each->StateId != QuestStateId::Completed;
    });
    TryComplete(_orvandiId, state, QuestCompletionByClientCode::CreateGlobalId);
}

void QuestWrapper::TryComplete(const Ref<RunningRequest>& request, const Ref<QuestState>& state,
                               QuestCompletionByClientCode code) {
    const DateTime now = Now();
    if (!state || state->Attempts >= MaxAttempts ||
        (state->LastStartedTime && now - *state->LastStartedTime < TimeBetweenAttempts) || !request->TryStart())
        return;
    ++state->Attempts;
    state->LastStartedTime = now;
    New<TryCompleteQuestCmd>(code, 0)
        ->Hide()
        ->NotCancel()
        ->DisableErrorPopup()
        ->SwitchNotifierToSyncMode()
        ->IfOver([request] { request->End(); })
        ->Execute();
}

}
