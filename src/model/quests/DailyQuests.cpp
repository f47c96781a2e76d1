#include <algorithm>

#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/market/UserVipData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static Ref<const StaticDailyQuestData> Rules() { return StaticData::Current()->DailyQuestData; }

Ref<UserQuestDataDaily> QuestWrapperReadOnly::DailyQuestData() const {
    const auto& data = GameData().QuestData;
    return data ? data->DailyData : nullptr;
}

static bool IsDaily(const Ref<const Quest>& quest) { return quest && quest->CategoryId == QuestCategoryId::Daily; }
static bool IsDaily(const Ref<const Quest>& quest, DailyQuestKind kind) {
    return IsDaily(quest) && quest->DailyQuestKind == kind;
}

bool QuestWrapperReadOnly::IsDailyState(const QuestState& state) const { return IsDaily(GetQuestById(state.QuestId)); }
bool QuestWrapperReadOnly::IsDailyIndividualState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Daily);
}
bool QuestWrapperReadOnly::IsDailyAllianceState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Alliance);
}
bool QuestWrapperReadOnly::IsDailyVipState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Vip);
}

int32_t QuestWrapperReadOnly::GetDailyQuestCountByKind(DailyQuestKind kind) const {
    return OpenedStates().Count([&](const auto& state) {
        if (kind == DailyQuestKind::Vip) return IsDailyVipState(*state);
        if (kind == DailyQuestKind::Alliance) return IsDailyAllianceState(*state);
        return IsDailyState(*state) && !IsDailyVipState(*state) && !IsDailyAllianceState(*state);
    });
}

bool QuestWrapperReadOnly::IsCompletedAllDaily() const {
    const bool hasAlliance = Owner().Alliance().HasAlliance();
    return !OpenedStates().Any(
        [&](const auto& state) { return IsDailyState(*state) && (hasAlliance || !IsDailyAllianceState(*state)); });
}

/// Returns how many completed daily quests have a reward that the player can still claim. The function's name calls
/// these quests closed, but elsewhere a quest is closed only after its reward was claimed. The rewards of alliance
/// quests are only for members of an alliance, and those of VIP quests only for players with VIP status.
int32_t QuestWrapperReadOnly::ClosedDailyQuestsCount() const {
    const auto& alliance = GameData().AllianceData;
    const bool isInAlliance = alliance && alliance->AllianceId;
    const bool isVip = GameData().VipData && GameData().VipData->ActiveState;
    return OpenedStates().Count([&](const auto& state) {
        return state->StateId == QuestStateId::Completed && IsDailyState(*state) &&
               (isInAlliance || !IsDailyAllianceState(*state)) && (isVip || !IsDailyVipState(*state));
    });
}

bool QuestWrapperReadOnly::IsClosedDailyLimitReached() const {
    return ClosedDailyQuestsCount() >= Rules()->MaximumClosedQuests;
}

bool QuestWrapperReadOnly::IsFirstDailyRefresh() const {
    const auto daily = DailyQuestData();
    return daily && daily->LastRefreshTime == daily->FirstRefreshTime;
}

/// The player gets new daily quests at midnight, and again some hours after the last ones, but only a few times a day.
/// Returns when the next ones come, or an empty value if the player has no daily quests.
std::optional<DateTime> QuestWrapperReadOnly::GetNextDailyQuestsTime() const {
    const auto daily = DailyQuestData();
    if (!daily) return {};
    const DateTime now = GameData().NormalizationTime;
    const DateTime nextRefresh = GetTimeForQuestNotification();  // the player is notified when new quests are ready
    const DateTime midnight = now.Date().AddDays(1);
    const bool wasLastRefreshOfDay = daily->RefreshesNumber >= Rules()->RefreshesNumberPerDay;
    // The player sometimes gets no new quests although the hours have passed, for example because of too many unclaimed
    // rewards. Return midnight then, and not a time in the past.
    const bool isOverdue = now > nextRefresh;
    return wasLastRefreshOfDay || isOverdue ? midnight : std::min(nextRefresh, midnight);
}

bool QuestWrapperReadOnly::ShouldScheduleQuestNotification() const {
    const auto daily = DailyQuestData();
    return daily && daily->LastRefreshTime.Date() == AppModel::ServerTime().UtcNow().Date() &&
           daily->RefreshesNumber < Rules()->RefreshesNumberPerDay;
}

DateTime QuestWrapperReadOnly::GetTimeForQuestNotification() const {
    const auto daily = DailyQuestData();
    return daily ? daily->LastRefreshTime.AddHours(Rules()->RefreshDelayHours) : DateTime();
}

/// Returns true if it is time to request new daily quests. New quests come some hours after the last ones, but only a
/// few times a day. A new day always brings new quests. Returns false if the player can't have daily quests yet.
bool QuestWrapperReadOnly::IsDailyRefreshDue() const {
    const auto features = Features();
    const auto rules = Rules();
    if (!rules || !GameData().QuestData) return false;
    // With this setting, the server unlocks daily quests by adding `DailyQuestsOpener` to the player's completed
    // quests.
    if (features->DailyQuestsOpenedByQuest && !CompletedFluentQuests().Contains(FluentQuestId::DailyQuestsOpener))
        return false;
    if (Owner().Experience().Level() < features->DailyQuestsRequiredLevel) return false;
    const auto dailyData = DailyQuestData();
    if (!dailyData) return true;
    if (IsClosedDailyLimitReached()) return false;  // the player must claim some rewards first
    const DateTime now = AppModel::ServerTime().UtcNow();
    const bool isNewDay = now.Date() != dailyData->LastRefreshTime.Date();
    if (isNewDay) return true;
    // The player is notified when new quests are ready, which is some hours after the last ones.
    const bool haveHoursPassed = GetTimeForQuestNotification() < now;
    return haveHoursPassed && dailyData->RefreshesNumber < rules->RefreshesNumberPerDay;
}

/// Requests new daily quests when it is time. If the player can get more quests later today, also schedules a
/// notification for that time.
void QuestWrapper::RefreshDailyQuests() {
    if (!_dailyRefresh->CanSend() || !IsDailyRefreshDue()) return;
    const auto rules = Rules();
    const DateTime now = AppModel::ServerTime().UtcNow();
    const auto dailyData = DailyQuestData();
    // `RefreshesNumber` is the number of requests on the day of `LastRefreshTime`. `+ 1` is for the request that is
    // sent now.
    const bool hasRefreshLeftToday = dailyData && now.Date() == dailyData->LastRefreshTime.Date() &&
                                     dailyData->RefreshesNumber + 1 < rules->RefreshesNumberPerDay;
    if (hasRefreshLeftToday)
        AppModelOf<ILocalNotificationManager>::Impl()->Schedule(New<LocalNotification>(
            NotificationTypeId::DailyQuestsRefresh, now.AddHours(rules->RefreshDelayHours)));
    RefreshDaily();
}

/// Asks the server for new daily quests. If the server hasn't sent any, treats the request as failed.
void QuestWrapper::RefreshDaily() {
    _dailyRefresh->Send(New<RefreshDailyQuestsCmd>()->SwitchNotifierToSyncMode()->IfOk([request = _dailyRefresh] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        user.Quests().DailyQuestsChanged.Enqueue();
        if (user.Quests().IsDailyRefreshDue()) request->Fail();
    }));
}

}
