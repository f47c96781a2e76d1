/*
 * Joins two sets of data by quest id: the definitions, which are stored in `_quests`, and the
 * player's open states, which live in the game data and can be missing there. New definitions come
 * in through the response step at the end. Read marks and the ids of known quests go out through
 * the two request fields. Both a change of definitions and a replacement of states end with
 * UpdateGlobalEvents(), because the list of tournaments depends on both. Whether a quest succeeded
 * is decided in two parts: its `StateId` tells that it has ended, and its conditions tell how.
 */
#include "model/quests/QuestWrapper.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/commands/RequestField.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/config/StaticData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestFilter.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/UserQuestData.h"
#include "net/ServerTimeManager.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_USER_PART(QuestWrapper, QuestData)

List<Ref<QuestState>> QuestWrapper::OpenedStates() const {
    const auto& data = GameData().QuestData;
    // A missing level gives a new empty list, so callers can loop or filter without a null check.
    return data && data->OpenedStateById ? data->OpenedStateById.Values() : List<Ref<QuestState>>::New();
}

Ref<QuestState> QuestWrapper::GetStateByQuestId(int32_t questId) const {
    const auto& data = GameData().QuestData;
    return data && data->OpenedStateById ? data->OpenedStateById.GetValueOrDefault(questId) : nullptr;
}

Ref<QuestState> QuestWrapper::GetStateByPrototype(int32_t prototypeId) const {
    // The dictionary uses quest ids as keys, so a prototype id needs a search through all open
    // quests. If several share the prototype, the first one is returned.
    return OpenedStates().FirstOrDefault([&](const auto& state) { return state->PrototypeId == prototypeId; });
}

Ref<const Quest> QuestWrapper::GetByPrototype(int32_t prototypeId) const {
    return _quests.Values().FirstOrDefault([&](const auto& quest) { return quest->PrototypeId == prototypeId; });
}

QuestWrapper::States QuestWrapper::FindStates(const Func<bool(const QuestState&, const Quest&)>& test) const {
    return OpenedStates().Where([&](const auto& state) {
        // The test receives the definition by reference, so a state without one must be dropped
        // before the call.
        const auto quest = GetQuestById(state->QuestId);
        return quest && test(*state, *quest);
    });
}

QuestWrapper::States QuestWrapper::ClientStates() const {
    return OpenedStates().Where(
        [](const auto& state) { return static_cast<bool>(state->Find(&QuestCompletion::ByClient)); });
}
QuestWrapper::States QuestWrapper::StatesWithDeadline() const {
    // Quests that are completed or already past their deadline are included too.
    // RefreshQuestsWithDeadline() relies on this and filters them itself.
    return OpenedStates().Where([](const auto& state) { return state->TimeDeadline.has_value(); });
}

Ref<QuestState> QuestWrapper::RaidStoryState() const {
    static constexpr int32_t MainStoryId = 1;
    const auto steps = FindStates([](const QuestState& state, const Quest& quest) {
        // The category is checked first. Then one condition must name a raid of the main story
        // that also has a step, so raids of other stories don't count.
        return quest.CategoryId == QuestCategoryId::RaidStory &&
               GetCompletion(state, [](const QuestCompletion& completion) {
                   const auto& raid = completion.RaidLocation;
                   return raid && raid->StepId && raid->StoryId == MainStoryId;
               });
    });
    // The quest of the previous step stays open until the player claims its reward. So take the last quest.
    return steps.IsNullOrEmpty() ? nullptr : steps.Last();
}

Ref<QuestState> QuestWrapper::OrvandiIdState() const { return GetStateByPrototype(FluentQuestId::CreateOrvandiId); }
Ref<QuestState> QuestWrapper::FacebookIdState() const { return GetStateByPrototype(FluentQuestId::CreateFacebookId); }
Ref<QuestState> QuestWrapper::BindAccountState() const { return GetStateByPrototype(FeatureQuestId::BindAccount); }

bool QuestWrapper::IsQuestCompatibleWithPlatform(const Quest& quest) {
    const auto device = AppModel::Settings().Device();
    const bool isIos = device && device->DeviceType == DeviceOSId::iOs;
    // Everything that isn't known to be iOS counts as Android, also when there is no device data
    // yet.
    const auto platform = isIos ? QuestPlatformId::IOS : QuestPlatformId::Android;
    // `HideOnClient` is a set of flags for the platforms that must not show the quest. If only the
    // iOS flag is set, the result is false on iOS, but on Android no common flag remains and the
    // quest is shown. An empty value hides it nowhere.
    return !quest.HideOnClient || (*quest.HideOnClient & platform) == QuestPlatformId::None;
}

List<int32_t> QuestWrapper::GetKnownQuestsIds() const {
    // Starts from the definitions, not from the states. An open quest whose definition hasn't
    // arrived yet is therefore left out, and the server still sends it.
    return _quests.Keys().Where([&](int32_t id) { return GetStateByQuestId(id) || _removedStates.Contains(id); });
}

/// Returns true if the player has met all conditions of the quest. The server also ends quests that the player hasn't
/// completed in time. For these, the result is false, which means that the quest has failed. Some kinds of quests can't
/// fail, so the result is always true for them.
bool QuestWrapper::AreConditionsMet(const QuestState& state) const {
    const auto quest = GetQuestById(state.QuestId);
    const auto category = quest ? quest->CategoryId : QuestCategoryId::None;
    // A quest without a definition has the category None here, so only its conditions decide. The
    // null check must come before the calls on `Completions` below.
    if (category == QuestCategoryId::PvP || category == QuestCategoryId::DynamicMine || !state.Completions) return true;
    const bool isFeatureQuestWithBuilding =
        category == QuestCategoryId::Features &&
        state.Completions.Any([](const auto& completion) { return static_cast<bool>(completion->ByBuilding); });
    // One condition about a building is enough for this, even if that condition or others in the
    // quest are still in progress.
    if (isFeatureQuestWithBuilding) return true;
    return state.Completions.All([](const auto& completion) {
        const bool isDaily = completion->Daily != nullptr;  // a daily quest only has to run for some time
        return completion->StateId == QuestCompletionStateId::Completed || isDaily;
    });
}

bool QuestWrapper::IsCompleted(const QuestState& state) const {
    // While the quest is still running, both this and IsFailed() are false. After it has ended,
    // exactly one of them is true. For example, an ended quest with one completed condition and
    // one daily condition in progress is completed. If the second condition isn't daily, the quest
    // has failed, unless its category can't fail.
    return state.StateId == QuestStateId::Completed && AreConditionsMet(state);
}
bool QuestWrapper::IsFailed(const QuestState& state) const {
    return state.StateId == QuestStateId::Completed && !AreConditionsMet(state);
}

bool QuestWrapper::IsCompletedByDeadline(const Ref<QuestState>& state) const {
    // A missing quest counts as over. So does a deadline that is exactly equal to the
    // normalization time.
    return !state || state->StateId == QuestStateId::Completed || !state->TimeDeadline ||
           *state->TimeDeadline <= GameData().NormalizationTime;
}

std::optional<TimeSpan> QuestWrapper::LeftTimeToDeadLine(const QuestState& state) {
    if (!state.TimeDeadline) return {};
    // This uses the current server time, while IsCompletedByDeadline() compares with the
    // normalization time. Close to the deadline, the two may therefore disagree.
    return *state.TimeDeadline - AppModel::ServerTime().UtcNow();
}

List<int32_t> QuestWrapper::CompletedFluentQuests() const {
    const auto& data = GameData().QuestData;
    return data && data->FluentData && data->FluentData->CompletedQuestIds ? data->FluentData->CompletedQuestIds
                                                                           : List<int32_t>::New();
}

bool QuestWrapper::HasCompletedAchievement(int32_t typeId) const {
    // The list is searched for the distance from `MinPrototypeId`, not for the full prototype id.
    // For example, a `typeId` that is 3 above the minimum is looked up as 3.
    return CompletedFluentQuests().Contains(typeId - FluentQuestId::MinPrototypeId);
}

bool QuestWrapper::HasCompletedFutureWizard(int32_t prototypeId) const {
    const auto& data = GameData().QuestData;
    const auto completed =
        data && data->FutureCityQuestData ? data->FutureCityQuestData->CompletedWizardPrototypes : nullptr;
    // As with achievements, the list is searched for the distance from the first prototype id of
    // this group.
    return completed && completed.Contains(prototypeId - FutureCityQuestId::MinPrototypeIdConst);
}

int32_t QuestWrapper::GetCompletedTutorialQuestsAmount() const {
    return CompletedFluentQuests().Count([](int32_t id) {
        return id != FluentQuestId::DailyQuestsOpener && StaticData::Current()->IsTutorialQuest(id);
    });
}

bool QuestWrapper::IsWizardCompleted(int32_t wizardId) const {
    const auto& data = GameData().QuestData;
    return data && data->WizardData && data->WizardData->CompletedWizards &&
           data->WizardData->CompletedWizards.Contains(wizardId);
}

Ref<UserQuestDataDiscount> QuestWrapper::DiscountData() const {
    const auto& data = GameData().QuestData;
    return data ? data->DiscountData : nullptr;
}

void QuestWrapper::Update(const List<Ref<const Quest>>& quests) {
    if (!quests) return;
    // A definition with a known id replaces the old one. Definitions that aren't in the list stay.
    for (const auto& quest : quests) _quests.Set(quest->Id, quest);
    // A tournament whose state was already open is only found once its definition is here, so the
    // list must be built again.
    UpdateGlobalEvents();
}

void QuestWrapper::SetUp() {
    if (const auto& data = GameData().QuestData) data->Cache();
    OnStatesReplaced();
}

/// `_removedStates` keeps the ids of the removed quests, because the client regularly sends the ids of all quests that
/// it knows. Without these ids, the server would send the removed quests' definitions again.
void QuestWrapper::OnStatesReplaced() {
    // The new states decide again which quests are removed, so ids from the last run must not
    // stay.
    _removedStates.Clear();
    for (const auto& state : OpenedStates()) {
        if (!Service<IQuestFilter>()->CanSkip(*state)) continue;
        RemoveState(*state);
        // The definition stays in `_quests`. GetKnownQuestsIds() needs both the definition and
        // this id to report the quest as known.
        _removedStates.Add(state->QuestId);
    }
    // This must come after the loop, so that removed quests don't appear among the tournaments.
    UpdateGlobalEvents();
}

void QuestWrapper::UpdateGlobalEvents() {
    Owner().GlobalEvents().SetTournaments(FindStates([](const QuestState&, const Quest& quest) {
        return quest.CategoryId == QuestCategoryId::Tournament;
    }));
}

void QuestWrapper::AddState(const Ref<QuestState>& state) {
    // The quest data and its dictionary must already exist. Unlike the lookups above, this doesn't
    // check for null.
    GameData().QuestData->OpenedStateById.Add(state->QuestId, state);
    StatesChanged.Enqueue();
}
void QuestWrapper::RemoveState(const QuestState& state) {
    // Unlike AddState(), this doesn't raise `StatesChanged`. A caller whose listeners must know
    // about the removal has to raise it.
    GameData().QuestData->OpenedStateById.Remove(state.QuestId);
}

static List<int32_t>& CompletedWizards(UserGameData& data) {
    // This is a reference to the field, so the objects created below become part of the player's
    // data. `QuestData` itself must exist.
    auto& wizards = data.QuestData->WizardData;
    if (!wizards) wizards = New<UserQuestDataWizard>();
    if (!wizards->CompletedWizards) wizards->CompletedWizards = List<int32_t>::New();
    return wizards->CompletedWizards;
}
void QuestWrapper::AddCompletedWizard(int32_t wizardId) {
    // The check keeps the list free of duplicates, so that a single removal is enough to undo
    // this.
    if (!IsWizardCompleted(wizardId)) CompletedWizards(GameData()).Add(wizardId);
}
void QuestWrapper::RemoveCompletedWizard(int32_t wizardId) { CompletedWizards(GameData()).Remove(wizardId); }

/// Marks a quest as read, because the player has seen it. The next request reports this to the server.
void QuestWrapper::MarkQuestAsRead(int64_t questId) {
    const auto state = GetStateByQuestId(static_cast<int32_t>(questId));
    // The id of a quest that isn't open is ignored and not reported to the server.
    if (!state) return;
    // This must happen before the check for a stored id. ApplyReadQuests() passes ids that are all
    // stored already, and it needs the mark to be set on the new states.
    state->IsRead = true;
    // Prevents duplicates in the request. It also keeps the list unchanged while ApplyReadQuests()
    // loops over this same list.
    if (_readQuestsIds.Contains(questId)) return;
    _readQuestsIds.Add(questId);
    StatesChanged.Enqueue();
}

void QuestWrapper::MarkQuestsAsRead(const List<int64_t>& questIds) {
    for (const int64_t id : questIds) MarkQuestAsRead(id);
}

List<int64_t> QuestWrapper::PurgeReadQuests() {
    // The exchange leaves a new list behind, so quests that are read while the request is running
    // wait for the next request.
    return _readQuestsIds.IsNullOrEmpty() ? nullptr : std::exchange(_readQuestsIds, List<int64_t>::New());
}
void QuestWrapper::UndoPurgeReadQuests(const List<int64_t>& ids) {
    // The player may have read a quest again since the purge, so an id can already be back in the
    // list.
    for (const int64_t id : ids)
        if (!_readQuestsIds.Contains(id)) _readQuestsIds.Add(id);
}
void QuestWrapper::ApplyReadQuests() { MarkQuestsAsRead(_readQuestsIds); }

void QuestWrapper::TryCompleteQuestCompletions(const Func<bool(QuestCompletion&)>& test) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    for (const auto& state : OpenedStates()) {
        // Skips quests that can't be completed any more or have no conditions. A deadline exactly
        // equal to `now` counts as passed.
        if (!state->Completions || state->StateId != QuestStateId::InProgress ||
            (state->TimeDeadline && *state->TimeDeadline <= now))
            continue;
        for (const auto& completion : state->Completions) {
            // The state is checked first, so `test` never sees, or changes, a condition that isn't
            // in progress.
            if (completion->StateId != QuestCompletionStateId::InProgress || !test(*completion)) continue;
            const auto& client = completion->ByClient;
            // Conditions that aren't about the client all get the code None and the parameter 0.
            // Their commands are therefore equal, and one waiting request stands for all of them.
            const auto code = client ? client->Code : QuestCompletionByClientCode::None;
            const int64_t param = client ? client->Param : 0;
            // After a long pause, the game computes everything that has happened since then. Many conditions can then
            // be met at once. The server checks all quests for each request. So don't send a request while the same one
            // is still waiting.
            const auto isSame = [&](const TryCompleteQuestCmd& cmd) { return cmd.IsFor(code, param); };
            if (!AppModel::UserEditCmdQueue().IsPending<TryCompleteQuestCmd>(isSame))
                New<TryCompleteQuestCmd>(code, param)->Hide()->NotCancel()->DisableErrorPopup()->Execute();
            // Ends the whole search, even if no request was sent because the same one is waiting.
            // If `test` returns false for the first condition and true for the second, the third
            // isn't tested in this call.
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
        // The ids are computed anew for each request and nothing is removed from the wrapper, so
        // this field needs no undo step.
        auto ids = user.Quests().GetKnownQuestsIds();
        if (const auto periodic = user.PeriodicQuests().GetKnownQuestIds()) ids.AddRange(periodic);
        return ids;
    })

VANTREL_RESPONSE_STEP(Quests, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    // An answer without definitions leaves the known ones as they are. The conversion makes them
    // read-only for the wrapper.
    if (dto->Quests)
        user.Quests().Update(dto->Quests.Select([](const auto& quest) { return Ref<const Quest>(quest); }));
})

}
