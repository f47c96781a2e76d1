#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/player/UserGameData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "net/ServerTimeManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("QuestWrapper");

static constexpr TimeSpan TimeBetweenAttempts = TimeSpan(5 * TimeSpan::TicksPerMinute);
static constexpr int32_t MaxAttempts = 5;

static DateTime Now() { return AppModel::ServerTime().UtcNow(); }

void QuestWrapper::Refresh() {
    RefreshDailyQuests();
    RefreshDynamicMineQuests();
    RefreshQuestsWithDeadline();
    RefreshAccountQuests();
}

static bool IsMineDefended(const QuestCompletionDynamicMine& mine) {
    return mine.DefendingStartTimeByLocationId && mine.MinutesToDefend &&
           mine.DefendingStartTimeByLocationId.Values().Any(
               [&](DateTime start) { return (Now() - start).TotalMinutes() >= *mine.MinutesToDefend; });
}
static bool IsMineExploited(const QuestCompletionDynamicMine& mine) {
    return mine.ResourcesCollected && mine.ResourcesToCollect && *mine.ResourcesCollected >= *mine.ResourcesToCollect;
}

/// Some quests ask the player to collect resources from a mine, or to hold a mine for some time. Asks the server to
/// complete such a quest if the player has done this. The server doesn't check the time by itself, so the client calls
/// this function regularly.
void QuestWrapper::RefreshDynamicMineQuests() {
    const auto quests = GetQuests(QuestCategoryId::DynamicMine);
    const auto findReady = [&](DynamicMineQuestActionType action, auto isReady) {
        const auto state = quests.FirstOrDefault([&](const auto& each) {
            const auto mine = each->Completions.IsNullOrEmpty() ? nullptr : each->Completions.First()->DynamicMine;
            return mine && mine->ActionType == action;
        });
        return state && isReady(*state->Completions.First()->DynamicMine) ? state : nullptr;
    };
    // Only one request can run at a time. If both quests are ready, the second one has to wait for the next call.
    auto state = findReady(DynamicMineQuestActionType::CaptureAndCollect, IsMineExploited);
    if (!state) state = findReady(DynamicMineQuestActionType::CaptureAndDefend, IsMineDefended);
    TryComplete(_dynamicMinesRequest, state, QuestCompletionByClientCode::None);
}

/// Asks the server to end a quest whose deadline has passed.
void QuestWrapper::RefreshQuestsWithDeadline() {
    const auto expired = StatesWithDeadline().Where([&](const auto& each) {
        return *each->TimeDeadline < GameData().NormalizationTime && each->StateId != QuestStateId::Completed;
    });
    // Only one request can run at a time, and the server may refuse to end a quest. So choose the quest with the fewest
    // requests until now. Otherwise the client could try the same quest again and again, and never the others.
    TryComplete(_deadlinesRequest, expired.FindMin(&QuestState::Attempts), QuestCompletionByClientCode::None);
}

/// Some quests reward the player for linking the game with an account at Facebook or at Orvandi, the game's operator.
/// Asks the server to complete these quests. An Orvandi account only counts after it was approved (`IsApproved`).
void QuestWrapper::RefreshAccountQuests() {
    const auto social = AppModel::Settings().SocialUser();
    if (!social || !social->Data) return;
    const auto& data = *social->Data;
    const bool hasFacebook = !String::IsNullOrEmpty(data.FacebookId);
    if (data.IsApproved) TryComplete(_orvandiIdRequest, OrvandiIdState(), QuestCompletionByClientCode::CreateGlobalId);
    if (hasFacebook) TryComplete(_facebookIdRequest, FacebookIdState(), QuestCompletionByClientCode::CreateFacebookId);
    // This quest accepts either of the two accounts.
    if (hasFacebook || (data.OrvandiGlobalId && data.IsApproved))
        TryComplete(_bindAccountRequest, BindAccountState(), QuestCompletionByClientCode::BindAccountExternalId);
}

void QuestWrapper::TryComplete(const Ref<QuietRequest>& request, const Ref<QuestState>& state,
                               QuestCompletionByClientCode code) {
    const DateTime now = Now();
    const bool isAborted = state && state->Attempts > MaxAttempts;  // an earlier call has given up and logged an error
    if (!state || state->StateId == QuestStateId::Completed || isAborted) return;
    const bool isTooEarly = state->LastStartedTime && now - *state->LastStartedTime < TimeBetweenAttempts;
    if (isTooEarly || !request->CanSend()) return;
    ++state->Attempts;
    if (state->Attempts > MaxAttempts)
        return Log.ErrorFormat("Too many attempts for quest: {0}", state->PrototypeId);
    state->LastStartedTime = now;
    request->Send(New<TryCompleteQuestCmd>(code)->SwitchNotifierToSyncMode());
}
}
