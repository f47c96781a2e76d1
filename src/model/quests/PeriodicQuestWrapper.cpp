#include "model/quests/PeriodicQuestWrapper.h"

#include "core/AppModel.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "net/game/ServerTimeManager.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ClientSettings.h"

namespace vantrel {

static Ref<const PeriodicQuestSettings> Settings() { return AppModel::Settings().Features()->PeriodicQuests; }

Ref<UserPeriodicQuestData> PeriodicQuestWrapperReadOnly::PeriodicData() const {
    const auto& quests = GameData().QuestData;
    return quests ? quests->PeriodicData : nullptr;
}

bool PeriodicQuestWrapperReadOnly::HasPeriodicQuests() const {
    const auto data = PeriodicData();
    return Settings()->Enabled && data && !data->Groups.IsNullOrEmpty();
}

Ref<UserPeriodicQuestGroupData> PeriodicQuestWrapperReadOnly::GetGroupData(PeriodicQuestGroupId groupId) const {
    const auto data = PeriodicData();
    if (!data || !data->Groups) return nullptr;
    return data->Groups.FirstOrDefault([&](const auto& group) { return group->GroupId == groupId; });
}

List<int32_t> PeriodicQuestWrapperReadOnly::GetKnownQuestIds() const {
    const auto data = PeriodicData();
    if (!data) return nullptr;
    auto ids = List<int32_t>::New();
    if (!data->Groups) return ids;
    for (const auto& group : data->Groups) {
        if (!group->PeriodicQuestsData) continue;
        for (const auto& entry : group->PeriodicQuestsData)
            if (entry->QuestStateId == StatePeriodicQuestId::Closed && Owner().Quests->GetQuestById(entry->QuestId))
                ids.Add(entry->QuestId);
    }
    return ids;
}

Ref<UserPeriodicQuestStateData> PeriodicQuestWrapperReadOnly::FindEntry(const QuestState& state) const {
    const auto group =
        HasPeriodicQuests() && state.PeriodicQuestGroupId ? GetGroupData(*state.PeriodicQuestGroupId) : nullptr;
    if (!group || !group->PeriodicQuestsData) return nullptr;
    return group->PeriodicQuestsData.FirstOrDefault([&](const auto& entry) { return entry->QuestId == state.QuestId; });
}

void PeriodicQuestWrapper::Refresh() {
    if (!HasPeriodicQuests()) return;
    const DateTime deadline = PeriodicData()->Groups.Min(&UserPeriodicQuestGroupData::DeadLine);
    if (deadline != DateTime() && deadline < AppModel::ServerTime().UtcNow()) RequestPacks();
}

void PeriodicQuestWrapper::TryInitPeriodicQuests() {
    if (Settings()->Enabled && !HasPeriodicQuests() &&
        Owner().Experience->Level() >= Settings()->MinRequiredUserLevel)
        RequestPacks();
}

void PeriodicQuestWrapper::RequestPacks() {
    if (!_refresh->TryStart()) return;
    New<RefreshPeriodicQuestsCmd>()
        ->Hide()
        ->NotCancel()
        ->DisableErrorPopup()
        ->SwitchNotifierToSyncMode()
        ->IfOver([refresh = _refresh] { refresh->End(); })
        ->Execute();
}

void PeriodicQuestWrapper::AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId) {
    const auto entry = FindEntry(*state);
    if (!entry) return;
    const auto deed = New<ComplexSource>();
    deed->QuestState = state;
    deed->QuestCategoryId = questCategoryId;
    QuestCompletionPeriodic::TryComplete(*UserEditGuard::Current(), PeriodicQuestPrototypeId::PerformPack, deed);
    entry->QuestStateId = StatePeriodicQuestId::Closed;
    entry->QuestState = state;
}

void PeriodicQuestWrapper::RemoveClosedState(const QuestState& state) {
    const auto entry = FindEntry(state);
    if (!entry) return;
    entry->QuestStateId = StatePeriodicQuestId::Completed;
    entry->QuestState = nullptr;
}

}
