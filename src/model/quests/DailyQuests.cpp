#include <algorithm>

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/market/UserVipData.h"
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

Ref<UserQuestDataDaily> QuestWrapper::DailyQuestData() const {
    const auto& data = GameData().QuestData;
    return data ? data->DailyData : nullptr;
}

static bool IsDaily(const Ref<const Quest>& quest) { return quest && quest->CategoryId == QuestCategoryId::Daily; }
static bool IsDaily(const Ref<const Quest>& quest, DailyQuestKind kind) {
    return IsDaily(quest) && quest->DailyQuestKind == kind;
}

bool QuestWrapper::IsDailyState(const QuestState& state) const { return IsDaily(GetQuestById(state.QuestId)); }
bool QuestWrapper::IsDailyIndividualState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Daily);
}
bool QuestWrapper::IsDailyAllianceState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Alliance);
}
bool QuestWrapper::IsDailyVipState(const QuestState& state) const {
    return IsDaily(GetQuestById(state.QuestId), DailyQuestKind::Vip);
}

int32_t QuestWrapper::GetDailyQuestCountByKind(DailyQuestKind kind) const {
    return OpenedStates().Count([&](const auto& state) {
        if (kind == DailyQuestKind::Vip) return IsDailyVipState(*state);
        if (kind == DailyQuestKind::Alliance) return IsDailyAllianceState(*state);
        return IsDailyState(*state) && !IsDailyVipState(*state) && !IsDailyAllianceState(*state);
    });
}

bool QuestWrapper::IsCompletedAllDaily() const {
    const bool hasAlliance = Owner().Alliance().HasAlliance();
    return !OpenedStates().Any(
        [&](const auto& state) { return IsDailyState(*state) && (hasAlliance || !IsDailyAllianceState(*state)); });
}

/// Alliance quests count only if the player is in an alliance, and VIP quests only while the player has VIP status,
/// because other players can't claim their rewards.
int32_t QuestWrapper::UnclaimedDailyQuestsCount() const {
    const auto& alliance = GameData().AllianceData;
    const bool isInAlliance = alliance && alliance->AllianceId;
    const bool isVip = GameData().VipData && GameData().VipData->ActiveState;
    return OpenedStates().Count([&](const auto& state) {
        return state->StateId == QuestStateId::Completed && IsDailyState(*state) &&
               (isInAlliance || !IsDailyAllianceState(*state)) && (isVip || !IsDailyVipState(*state));
    });
}

bool QuestWrapper::IsUnclaimedDailyLimitReached() const {
    return UnclaimedDailyQuestsCount() >= Rules()->MaximumClosedQuests;
}

bool QuestWrapper::IsFirstDailyRefresh() const {
    const auto daily = DailyQuestData();
    return daily && daily->LastRefreshTime == daily->FirstRefreshTime;
}

/// Returns when the player gets new daily quests, or an empty value if the player has no daily quests. New ones come at
/// midnight, and also `RefreshDelayHours` after the last ones. The number of times per day is limited.
std::optional<DateTime> QuestWrapper::GetNextDailyQuestsTime() const {
    const auto daily = DailyQuestData();
    if (!daily) return {};
    const DateTime now = GameData().NormalizationTime;
    const DateTime nextRefresh = GetTimeForQuestNotification();  // the player is notified when new quests are ready
    const DateTime midnight = now.Date().AddDays(1);
    const bool wasLastRefreshOfDay = daily->RefreshesNumber >= Rules()->RefreshesNumberPerDay;
    // The time `nextRefresh` can pass without new quests, for example because the player has too many unclaimed
    // rewards. Then return midnight instead of a time in the past.
    const bool isOverdue = now > nextRefresh;
    return wasLastRefreshOfDay || isOverdue ? midnight : std::min(nextRefresh, midnight);
}

bool QuestWrapper::ShouldScheduleQuestNotification() const {
    const auto daily = DailyQuestData();
    return daily && daily->LastRefreshTime.Date() == AppModel::ServerTime().UtcNow().Date() &&
           daily->RefreshesNumber < Rules()->RefreshesNumberPerDay;
}

DateTime QuestWrapper::GetTimeForQuestNotification() const {
    const auto daily = DailyQuestData();
    return daily ? daily->LastRefreshTime.AddHours(Rules()->RefreshDelayHours) : DateTime();
}

/// New quests are due on each new day, and also `RefreshDelayHours` after the last request. The number of requests per
/// day is limited. Returns false if the player can't have daily quests yet, or must first claim some rewards.
bool QuestWrapper::IsDailyRefreshDue() const {
    const auto features = Features();
    const auto rules = Rules();
    if (!rules || !GameData().QuestData) return false;
    // With this setting, players have no daily quests until the server unlocks them. The server does this by adding
    // `DailyQuestsOpener`, which isn't a real quest, to the player's completed quests.
    if (features->DailyQuestsOpenedByQuest && !CompletedFluentQuests().Contains(FluentQuestId::DailyQuestsOpener))
        return false;
    if (Owner().Experience().Level() < features->DailyQuestsRequiredLevel) return false;
    const auto dailyData = DailyQuestData();
    if (!dailyData) return true;
    if (IsUnclaimedDailyLimitReached()) return false;  // the player must claim some rewards first
    const DateTime now = AppModel::ServerTime().UtcNow();
    const bool isNewDay = now.Date() != dailyData->LastRefreshTime.Date();
    if (isNewDay) return true;
    // This function returns when new quests are ready: `RefreshDelayHours` after the last request.
    const bool haveHoursPassed = GetTimeForQuestNotification() < now;
    return haveHoursPassed && dailyData->RefreshesNumber < rules->RefreshesNumberPerDay;
}

/// Requests new daily quests when it is time.
void QuestWrapper::RefreshDailyQuests() {
    if (_dailyRefresh->CanSend() && IsDailyRefreshDue()) RefreshDaily();
}

/// If the server answers without new quests, they are still due. Fail() then causes a pause. Otherwise the game would
/// repeat the request every second.
void QuestWrapper::RefreshDaily() {
    _dailyRefresh->Send(New<RefreshDailyQuestsCmd>()->SwitchNotifierToSyncMode()->IfOk([request = _dailyRefresh] {
        const auto user = AppModel::ReadUser();
        user.Quests().DailyQuestsChanged.Enqueue();
        if (user.Quests().IsDailyRefreshDue()) request->Fail();
    }));
}

}
