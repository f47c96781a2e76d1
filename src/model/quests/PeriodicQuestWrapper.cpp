/*
 * Reads and updates the player's daily, weekly and monthly quests, which are spread over two
 * places: the entries in the period groups, and the quest states in Owner().Quests(). An entry has
 * its own status. AddClosedState() sets it to closed and stores the quest's state in the entry,
 * since closed quests leave the open ones. Functions that need closed and open quests therefore
 * look in both places. RemoveClosedState() reverses both writes to the entry. Separately,
 * Refresh() asks the server for new groups once IsRefreshDue() returns true.
 */
#include "model/quests/PeriodicQuestWrapper.h"

#include "core/AppModel.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(PeriodicQuestWrapper)

Ref<UserPeriodicQuestData> PeriodicQuestWrapper::PeriodicData() const {
    // QuestData can be null, so callers must be ready for a null result here as well.
    const auto& quests = GameData().QuestData;
    return quests ? quests->PeriodicData : nullptr;
}

bool PeriodicQuestWrapper::HasPeriodicQuests() const {
    const auto data = PeriodicData();
    // Data that exists but has no groups counts as having no quests. IsRefreshDue() then decides
    // by the player's level instead of by a deadline.
    return Features()->PeriodicQuests->Enabled && data && !data->Groups.IsNullOrEmpty();
}

Ref<UserPeriodicQuestGroupData> PeriodicQuestWrapper::GetGroupData(PeriodicQuestGroupId groupId) const {
    const auto data = PeriodicData();
    if (!data || !data->Groups) return nullptr;
    return data->Groups.FirstOrDefault([&](const auto& group) { return group->GroupId == groupId; });
}

std::optional<DateTime> PeriodicQuestWrapper::GetFirstSpecialGroupDeadline(
    std::optional<PeriodicQuestGroupId>& groupId) const {
    const auto data = PeriodicData();
    // A group whose deadline is still the default DateTime isn't skipped here. Callers must check
    // for that value themselves, as IsRefreshDue() does.
    const auto first = data && data->Groups ? data->Groups.FindMin(&UserPeriodicQuestGroupData::DeadLine) : nullptr;
    groupId = first ? std::optional(first->GroupId) : std::nullopt;
    return first ? std::optional(first->DeadLine) : std::nullopt;
}

/// Returns the quests of a daily, weekly or monthly group, or an empty list if there are none.
static List<Ref<UserPeriodicQuestStateData>> GetEntries(const Ref<UserPeriodicQuestGroupData>& group) {
    // The new empty list lets callers iterate or search without a null check, even if the group
    // itself is null.
    return group && group->PeriodicQuestsData ? group->PeriodicQuestsData
                                              : List<Ref<UserPeriodicQuestStateData>>::New();
}
static bool IsClosed(const Ref<UserPeriodicQuestStateData>& entry) {
    return entry->QuestStateId == StatePeriodicQuestId::Closed;
}
/// A group of daily, weekly or monthly quests can contain a `PerformPack` quest. The player completes it by claiming
/// the rewards of all other quests in the group. Returns true if `entry` is this quest.
static bool IsGroupQuest(const Ref<UserPeriodicQuestStateData>& entry) {
    // An entry without static data counts as an ordinary quest, because its kind is unknown.
    return entry->QuestStaticData && entry->QuestStaticData->PrototypeId == PeriodicQuestPrototypeId::PerformPack;
}

/// Screens still show a daily, weekly or monthly quest after the player has claimed its reward. So they still need its
/// definition (`Quest`).
List<int32_t> PeriodicQuestWrapper::GetKnownQuestIds() const {
    const auto data = PeriodicData();
    // Null means that there is no data at all. If there is data but no closed quest with a known
    // definition, the result is an empty list.
    if (!data) return nullptr;
    auto ids = List<int32_t>::New();
    if (!data->Groups) return ids;
    for (const auto& group : data->Groups)
        for (const auto& entry : GetEntries(group))
            if (IsClosed(entry) && Owner().Quests().GetQuestById(entry->QuestId)) ids.Add(entry->QuestId);
    return ids;
}

List<Ref<QuestState>> PeriodicQuestWrapper::GetAllPeriodicQuestStates(PeriodicQuestGroupId groupId) const {
    auto states = List<Ref<QuestState>>::New();
    for (const auto& entry : GetEntries(GetGroupData(groupId))) {
        // The `PerformPack` quest is left out, so a group with five ordinary quests and one
        // `PerformPack` quest gives at most five states.
        if (entry->GroupId != groupId || IsGroupQuest(entry)) continue;
        if (IsClosed(entry) && entry->QuestState) {
            states.Add(entry->QuestState);  // closed quests are no longer among the player's open quests
            continue;
        }
        // Open quests come here, and also closed entries without a stored state. If no state is
        // found, or if it belongs to another group, the entry is left out. The result can
        // therefore be shorter than the group's list.
        const auto state = Owner().Quests().GetStateByQuestId(entry->QuestId);
        if (state && state->PeriodicQuestGroupId == groupId) states.Add(state);
    }
    return states;
}

int32_t PeriodicQuestWrapper::GetPeriodicQuestStatesCount(PeriodicQuestGroupId groupId,
                                                          const Func<bool(const Ref<QuestState>&)>& filter) const {
    const auto states = GetAllPeriodicQuestStates(groupId);
    // An empty filter, which is the default, counts the open and the closed quests alike.
    return filter ? states.Count([&](const auto& state) { return filter(state); }) : states.Count();
}

int32_t PeriodicQuestWrapper::GetCompletedQuestsCount(PeriodicQuestGroupId groupId) const {
    // Searches the open quests, not the group's entries. Unlike GetAllPeriodicQuestStates(), this
    // includes the `PerformPack` quest: if it and two other quests of the group wait for their
    // reward, the result is 3.
    return Owner().Quests().OpenedStates().Count([&](const auto& state) {
        return state->PeriodicQuestGroupId == groupId && state->StateId == QuestStateId::Completed;
    });
}
int32_t PeriodicQuestWrapper::GetAllGroupsCompletedQuestsCount() const {
    using enum PeriodicQuestGroupId;
    return GetCompletedQuestsCount(Daily) + GetCompletedQuestsCount(Weekly) + GetCompletedQuestsCount(Monthly);
}

std::optional<StatePeriodicQuestId> PeriodicQuestWrapper::GetStatePeriodicQuestId(
    const Ref<QuestState>& questState, const Ref<UserPeriodicQuestGroupData>& groupData) const {
    if (!questState) return {};
    // The result is the status stored in the group's entry, not the StateId of `questState`. With
    // a null group the search runs over an empty list and finds nothing.
    const auto entry =
        GetEntries(groupData).FirstOrDefault([&](const auto& each) { return each->QuestId == questState->QuestId; });
    return entry ? std::optional(entry->QuestStateId) : std::nullopt;
}

bool PeriodicQuestWrapper::IsQuestsGroupClosed(const Ref<UserPeriodicQuestGroupData>& groupData) {
    // The null check is needed because GetEntries() turns a missing group into an empty list,
    // which has no unclosed entry and would pass as closed.
    return groupData && GetEntries(groupData).All(&IsClosed);
}
bool PeriodicQuestWrapper::IsAllGroupQuestsClosed() const {
    using enum PeriodicQuestGroupId;
    // A missing group makes this false. If the player has only a daily and a weekly group and both
    // are closed, this returns false, yet GetFirstUnclosedGroup() finds nothing, because it looks
    // only at groups that exist.
    return IsQuestsGroupClosed(Daily) && IsQuestsGroupClosed(Weekly) && IsQuestsGroupClosed(Monthly);
}
std::optional<PeriodicQuestGroupId> PeriodicQuestWrapper::GetFirstUnclosedGroup() const {
    if (!HasPeriodicQuests()) return {};
    const auto group =
        PeriodicData()->Groups.FirstOrDefault([](const auto& each) { return !IsQuestsGroupClosed(each); });
    return group ? std::optional(group->GroupId) : std::nullopt;
}

Ref<QuestState> PeriodicQuestWrapper::GetPerformPackQuestState(PeriodicQuestGroupId groupId) const {
    if (!PeriodicData()) return nullptr;
    // An open `PerformPack` quest has its state among the open quests. After it is closed, its
    // state must come from the entry in the group, so the search below is the second step.
    const auto openQuest = Owner().Quests().OpenedStates().FirstOrDefault([&](const auto& state) {
        return state->PrototypeId == static_cast<int32_t>(PeriodicQuestPrototypeId::PerformPack) &&
               state->PeriodicQuestGroupId == groupId;
    });
    if (openQuest) return openQuest;
    const auto closedEntry = GetEntries(GetGroupData(groupId)).FirstOrDefault([](const auto& entry) {
        return IsClosed(entry) && IsGroupQuest(entry);
    });
    return closedEntry ? closedEntry->QuestState : nullptr;
}
bool PeriodicQuestWrapper::IsPerformPackExistsAndComplete(PeriodicQuestGroupId groupId) const {
    const auto state = GetPerformPackQuestState(groupId);
    // This also works after the reward was claimed, because the closed entry still holds the
    // state. Without a state or a periodic completion the result is false.
    const auto completion = state ? state->Find(&QuestCompletion::Periodic) : nullptr;
    return completion && completion->IsCompleted();
}

/// A quest's filter lists what counts for the quest, for example some types of troops. The quest's text names only one
/// of them. Returns the first element of the list, or an empty value if there is none.
static std::optional<int32_t> FirstOf(const QuestCompletionPeriodic& completion,
                                      List<int32_t> PeriodicQuestFilter::* list) {
    if (!completion.QuestData || !completion.QuestData->Filter) return {};
    // `list` is a pointer to a member, so this one function serves each filter field of type
    // List<int32_t>.
    const auto& ids = (*completion.QuestData->Filter).*list;
    return ids.IsNullOrEmpty() ? std::nullopt : std::optional(ids.First());
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredTechnologyTypeId(const QuestCompletionPeriodic& completion) {
    if (!completion.QuestData || !completion.QuestData->Filter) return {};
    const auto& levels = completion.QuestData->Filter->ExistTechTypeByLevel;
    // The technology ids are the keys of this map, so FirstOf() can't be used. For a map with the
    // single pair 12 -> 3, the result is 12.
    return levels.IsNullOrEmpty() ? std::nullopt : std::optional(levels.Keys().First());
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredTroopTypeId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::TroopsTypeIds);
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredAllianceHelpTypeId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::AllianceHelpRespondTypeIds);
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredTargetTypeId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::TargetObjectTypeIds);
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredResourceTypeId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::ResourceTypeIds);
}
List<int32_t> PeriodicQuestWrapper::GetRequiredResourceTypeIds(const QuestCompletionPeriodic& completion) {
    // A value from GetRequiredResourceTypeId() proves that QuestData and Filter aren't null and
    // that the list isn't empty, so the chain of pointers can be followed here.
    return GetRequiredResourceTypeId(completion) ? completion.QuestData->Filter->ResourceTypeIds : nullptr;
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredQuestCategoryId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::QuestCategoryIds);
}
std::optional<int32_t> PeriodicQuestWrapper::GetRequiredQuestGroupId(const QuestCompletionPeriodic& completion) {
    return FirstOf(completion, &PeriodicQuestFilter::PeriodicQuestGroupIds);
}

Ref<UserPeriodicQuestStateData> PeriodicQuestWrapper::FindEntry(const QuestState& state) const {
    // If the feature is disabled or the quest has no period group, `group` is null and no entry is
    // found. AddClosedState() and RemoveClosedState() then change nothing.
    const auto group =
        HasPeriodicQuests() && state.PeriodicQuestGroupId ? GetGroupData(*state.PeriodicQuestGroupId) : nullptr;
    return GetEntries(group).FirstOrDefault([&](const auto& entry) { return entry->QuestId == state.QuestId; });
}

bool PeriodicQuestWrapper::IsRefreshDue() const {
    const auto& settings = *Features()->PeriodicQuests;
    // This check must come first. HasPeriodicQuests() is also false when the feature is disabled,
    // and the level check would then request quests.
    if (!settings.Enabled) return false;
    if (!HasPeriodicQuests()) return Owner().Experience().Level() >= settings.MinRequiredUserLevel;
    std::optional<PeriodicQuestGroupId> groupId;  // set by the next line, but not needed here
    const auto deadline = GetFirstSpecialGroupDeadline(groupId);
    // A default DateTime means that no deadline is set. It must not be compared with the current
    // time as if it were a real one.
    const bool hasDeadline = deadline && *deadline != DateTime();
    return hasDeadline && *deadline < AppModel::ServerTime().UtcNow();
}

void PeriodicQuestWrapper::Refresh() {
    if (!_refresh->CanSend() || !IsRefreshDue()) return;
    // The callback captures the request object instead of `this`, and reads the user anew. If a
    // refresh is still due after a successful answer, the request is marked as failed.
    _refresh->Send(New<RefreshPeriodicQuestsCmd>()->SwitchNotifierToSyncMode()->IfOk([refresh = _refresh] {
        if (AppModel::ReadUser().PeriodicQuests().IsRefreshDue()) refresh->Fail();
    }));
}

/// Keeps `state`, because the screen still shows closed quests. Does nothing for other kinds of quests.
void PeriodicQuestWrapper::AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId) {
    // The entry is found by the quest's group and id, so `state` must not be null and must still
    // have both.
    const auto entry = FindEntry(*state);
    if (!entry) return;
    const auto questSource = New<ComplexSource>();
    questSource->QuestState = state;
    questSource->QuestCategoryId = questCategoryId;
    // The filter of a `PerformPack` quest can check the category and the group of the closed
    // quest. The category is passed separately, and the group is read from `state`. Without a
    // category there would be no point. An edit guard must be active, because its current instance
    // is dereferenced.
    QuestCompletionPeriodic::TryComplete(*UserEditGuard::Current(), PeriodicQuestPrototypeId::PerformPack, questSource);
    entry->QuestStateId = StatePeriodicQuestId::Closed;
    entry->QuestState = state;
}

/// Undoes AddClosedState() after the server has refused to close the quest. The player can then claim its reward again.
void PeriodicQuestWrapper::RemoveClosedState(const QuestState& state) {
    const auto entry = FindEntry(state);
    if (!entry) return;
    // With the status back at completed and no stored state, GetAllPeriodicQuestStates() looks for
    // this quest among the open quests again.
    entry->QuestStateId = StatePeriodicQuestId::Completed;
    entry->QuestState = nullptr;
}

}
