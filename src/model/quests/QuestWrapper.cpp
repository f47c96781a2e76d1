#include "model/quests/QuestWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/market/UserVipData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/UserQuestData.h"
#include "net/game/ServerTimeManager.h"
#include "net/user/RequestField.h"
#include "net/user/ResponseDto.h"
#include "net/user/ResponseStep.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

/// Achievements are known to quests by their type and this.
static constexpr int32_t AchievementIdOffset = 200000;

void QuestWrapperReadOnly::SetUp() {
    if (const auto& data = GameData().QuestData) data->Cache();
}

List<Ref<QuestState>> QuestWrapperReadOnly::OpenedStates() const {
    const auto& data = GameData().QuestData;
    return data && data->OpenedStateById ? data->OpenedStateById.Values() : List<Ref<QuestState>>::New();
}

Ref<QuestState> QuestWrapperReadOnly::GetStateByQuestId(int32_t questId) const {
    const auto& data = GameData().QuestData;
    return data && data->OpenedStateById ? data->OpenedStateById.GetValueOrDefault(questId) : nullptr;
}

/// Whether the server wants it to be shown on this kind of device.
static bool IsCompatibleWithPlatform(const Quest& quest) {
    const auto device = AppModel::Settings().Device();
    const bool isIos = device && device->DeviceType == DeviceOSId::iOs;
    const auto platform = isIos ? QuestPlatformId::IOS : QuestPlatformId::Android;
    return !quest.HideOnClient || (*quest.HideOnClient & platform) == QuestPlatformId::None;
}

List<Ref<QuestState>> QuestWrapperReadOnly::GetQuests(QuestCategoryId category, bool needCompletedState) const {
    return OpenedStates()
        .Where([&](const auto& state) {
            const auto quest = GetQuestById(state->QuestId);
            return quest && quest->CategoryId == category && !state->TimeDeadline &&
                   (needCompletedState || state->StateId != QuestStateId::Completed) &&
                   IsCompatibleWithPlatform(*quest);
        })
        .OrderBy([&](const auto& state) { return GetQuestById(state->QuestId)->Weight; });
}

List<int32_t> QuestWrapperReadOnly::GetKnownQuestsIds() const {
    return _quests.Keys().Where([&](int32_t id) { return GetStateByQuestId(id) || _removedStates.Contains(id); });
}

bool QuestWrapperReadOnly::IsCompletionsCompleted(const QuestState& state) const {
    const auto quest = GetQuestById(state.QuestId);
    const auto category = quest ? quest->CategoryId : QuestCategoryId::None;
    if (category == QuestCategoryId::PvP || category == QuestCategoryId::DynamicMine || !state.Completions) return true;
    if (category == QuestCategoryId::Features &&
        state.Completions.Any([](const auto& each) { return static_cast<bool>(each->ByBuilding); }))
        return true;
    return state.Completions.All(
        [](const auto& each) { return each->StateId == QuestCompletionStateId::Completed || each->Daily; });
}

bool QuestWrapperReadOnly::IsCompleted(const QuestState& state) const {
    return state.StateId == QuestStateId::Completed && IsCompletionsCompleted(state);
}
bool QuestWrapperReadOnly::IsFailed(const QuestState& state) const {
    return state.StateId == QuestStateId::Completed && !IsCompletionsCompleted(state);
}

static bool IsCompletedBefore(const UserGameData& data, int32_t questId) {
    const auto& quests = data.QuestData;
    return quests && quests->FluentData && quests->FluentData->CompletedQuestIds &&
           quests->FluentData->CompletedQuestIds.Contains(questId);
}

bool QuestWrapperReadOnly::HasCompletedAchievement(int32_t typeId) const {
    return IsCompletedBefore(GameData(), typeId - AchievementIdOffset);
}

static Ref<UserQuestDataDaily> DailyOf(const UserGameData& data) {
    return data.QuestData ? data.QuestData->DailyData : nullptr;
}

bool QuestWrapperReadOnly::IsClosedDailyLimitReached() const {
    const auto& alliance = GameData().AllianceData;
    const bool isInAlliance = alliance && alliance->AllianceId;
    const bool isVip = GameData().VipData && GameData().VipData->ActiveState;
    const int32_t closed = OpenedStates().Count([&](const auto& state) {
        const auto quest = GetQuestById(state->QuestId);
        return quest && quest->CategoryId == QuestCategoryId::Daily && state->StateId == QuestStateId::Completed &&
               (isInAlliance || quest->DailyQuestKind != DailyQuestKind::Alliance) &&
               (isVip || quest->DailyQuestKind != DailyQuestKind::Vip);
    });
    return closed >= StaticData::Current()->DailyQuestData->MaximumClosedQuests;
}

bool QuestWrapperReadOnly::ShouldScheduleQuestNotification() const {
    const auto daily = DailyOf(GameData());
    return daily && daily->LastRefreshTime.Date() == AppModel::ServerTime().UtcNow().Date() &&
           daily->RefreshesNumber < StaticData::Current()->DailyQuestData->RefreshesNumberPerDay;
}

DateTime QuestWrapperReadOnly::GetTimeForQuestNotification() const {
    const auto daily = DailyOf(GameData());
    if (!daily) return {};
    return daily->LastRefreshTime.AddHours(StaticData::Current()->DailyQuestData->RefreshDelayHours);
}

void QuestWrapper::Update(const List<Ref<const Quest>>& quests) {
    if (!quests) return;
    for (const auto& quest : quests) _quests.Set(quest->Id, quest);
    UpdateGlobalEvents();
}

/// Those need the social network, which isn't connected.
static bool IsOfNoUse(const QuestState& state) {
    return state.PrototypeId == FeatureQuestId::FbInviteFriendPrototypeId ||
           state.PrototypeId == FeatureQuestId::ViralityAchievement ||
           state.PrototypeId == FeatureQuestId::BindAccount || state.PrototypeId == FluentQuestId::CreateFacebookId;
}

void QuestWrapper::SetUp() {
    QuestWrapperReadOnly::SetUp();
    OnStatesReplaced();
}

void QuestWrapper::OnStatesReplaced() {
    _removedStates.Clear();
    for (const auto& state : OpenedStates()) {
        if (!IsOfNoUse(*state)) continue;
        RemoveState(*state);
        _removedStates.Add(state->QuestId);
    }
    UpdateGlobalEvents();
}

void QuestWrapper::UpdateGlobalEvents() {
    Owner().GlobalEvents->SetTournaments(OpenedStates().Where([&](const auto& state) {
        const auto quest = GetQuestById(state->QuestId);
        return quest && quest->CategoryId == QuestCategoryId::Tournament;
    }));
}

void QuestWrapper::AddState(const Ref<QuestState>& state) {
    GameData().QuestData->OpenedStateById.Add(state->QuestId, state);
    StatesChanged.Enqueue();
}
void QuestWrapper::RemoveState(const QuestState& state) {
    GameData().QuestData->OpenedStateById.Remove(state.QuestId);
}

void QuestWrapper::MarkQuestAsRead(int64_t questId) {
    const auto state = GetStateByQuestId(static_cast<int32_t>(questId));
    if (!state) return;
    state->IsRead = true;
    if (_readQuestsIds.Contains(questId)) return;
    _readQuestsIds.Add(questId);
    StatesChanged.Enqueue();
}

List<int64_t> QuestWrapper::PurgeReadQuests() {
    return _readQuestsIds.IsNullOrEmpty() ? nullptr : std::exchange(_readQuestsIds, List<int64_t>::New());
}
void QuestWrapper::UndoPurgeReadQuests(const List<int64_t>& ids) {
    for (const int64_t id : ids)
        if (!_readQuestsIds.Contains(id)) _readQuestsIds.Add(id);
}
void QuestWrapper::ApplyReadQuests() {
    for (const int64_t id : _readQuestsIds) MarkQuestAsRead(id);
}

void QuestWrapper::TryCompleteQuestCompletions(const Func<bool(QuestCompletion&)>& test) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    for (const auto& state : OpenedStates()) {
        if (!state->Completions || state->StateId != QuestStateId::InProgress ||
            (state->TimeDeadline && *state->TimeDeadline <= now))
            continue;
        for (const auto& completion : state->Completions) {
            if (completion->StateId != QuestCompletionStateId::InProgress || !test(*completion)) continue;
            const auto& client = completion->ByClient;
            New<TryCompleteQuestCmd>(client ? client->Code : QuestCompletionByClientCode::None,
                                     client ? client->Param : 0)
                ->Hide()
                ->NotCancel()
                ->Execute();
            return;
        }
    }
}

VANTREL_REQUEST_FIELD(MarkedQuestsAsRead,
    .Purge = [](UserEditGuard& user) { return user.Quests().PurgeReadQuests(); },
    .Undo = [](UserEditGuard& user, const List<int64_t>& ids) { user.Quests().UndoPurgeReadQuests(ids); },
    .Apply = [](UserEditGuard& user) { user.Quests().ApplyReadQuests(); })
VANTREL_REQUEST_FIELD(KnownQuestIds,
    .Purge = [](UserEditGuard& user) {
        auto ids = user.Quests().GetKnownQuestsIds();
        if (const auto periodic = user.PeriodicQuests().GetKnownQuestIds()) ids.AddRange(periodic);
        return ids;
    })

VANTREL_RESPONSE_STEP(Quests, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    if (dto->Quests)
        user.Quests().Update(dto->Quests.Select([](const auto& quest) { return Ref<const Quest>(quest); }));
})

}
