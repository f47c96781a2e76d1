#include "model/quests/QuestState.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/market/BlackMarketItemData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/payments/BillingHelper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestDepositDiscount.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/SelectableBonusSlot.h"
#include "model/quests/TournamentRoundData.h"
#include "platform/social/FacebookTrackingManager.h"

namespace vantrel {

VANTREL_TYPE(QuestState, Object,
    FIELD(QuestId, "l"),
    FIELD(PrototypeId, "i"),
    FIELD(StateId, "s"),
    FIELD(TimeOpened, "a"),
    FIELD(TimeWindowOpened, "z"),
    FIELD(TimeStarted, "t"),
    FIELD(TimeDeadline, "d"),
    FIELD(Completions, "c"),
    FIELD(DiscountItems, "di"),
    FIELD(Bonuses, "b"),
    FIELD(AllianceBonuses, "ab"),
    FIELD(StaticBonuses, "lab"),
    FIELD(SelectableBonuses, "sb"),
    FIELD(IsWindowOpened, "w"),
    FIELD(IsRead, "r"),
    FIELD(ColorIndex, "ci"),
    FIELD(HideUntil, "m"),
    FIELD(PeriodicQuestGroupId, "pg"),
    FIELD(RoundData, "rd"),
    HIDDEN(LastStartedTime),
    HIDDEN(Attempts))

/// In some tournaments, the prizes are multiplied by a factor. Returns true if it has changed in the first three
/// decimals. Smaller changes aren't visible to the player.
static bool IsTournamentBonusFactorChanged(const UserReadGuard& user, const QuestState& state,
                                           const QuestState& other) {
    const auto before = user.GlobalEvents().GetTournamentPointsToBonusFactor(state);
    const auto after = user.GlobalEvents().GetTournamentPointsToBonusFactor(other);
    return before && after && RoundHalfToEven(*before * 1000) != RoundHalfToEven(*after * 1000);
}

/// Replaces the player's progress in a quest by a newer version from the server. Notifies the player if the quest is
/// complete now, or if the reward of a tournament has changed.
void QuestState::Update(UserEditGuard& user, const Ref<QuestState>& other) {
    if (IsTournamentBonusFactorChanged(user, *this, *other))
        user.Notifications().EnqueueSide(New<TournamentBonusFactorChangedNotification>(UserRef(user, Ref(this))));
    const bool isStateChanged = StateId != other->StateId;
    StateId = other->StateId;
    TimeOpened = other->TimeOpened;
    TimeWindowOpened = other->TimeWindowOpened;
    TimeStarted = other->TimeStarted;
    // `Attempts` counts how often the client has asked the server to end the quest. A new deadline means that the quest
    // runs again, so start again at 0.
    if (TimeDeadline != other->TimeDeadline) Attempts = 0;
    TimeDeadline = other->TimeDeadline;
    Bonuses = other->Bonuses;
    AllianceBonuses = other->AllianceBonuses;
    StaticBonuses = other->StaticBonuses;
    IsWindowOpened = other->IsWindowOpened;
    IsRead = other->IsRead;
    Completions = other->Completions;
    DiscountItems = other->DiscountItems;
    SelectableBonuses = other->SelectableBonuses;
    HideUntil = other->HideUntil;
    RoundData = other->RoundData;
    if (!isStateChanged) return;
    if (StateId == QuestStateId::Completed) OnCompleted(user);
    user.Quests().QuestStateChanged.Enqueue(Ref(this));
}

/// Notifies the player that the quest is complete, unless it has failed. If it was the last quest of the tutorial, also
/// reports this to the advertising services.
void QuestState::OnCompleted(UserEditGuard& user) {
    if (user.Quests().GetQuestById(QuestId) && user.Quests().IsCompleted(*this))
        user.Notifications().EnqueueSide(user.Notifications().GetQuestCompletedNotification(user, Ref(this)));
    if (PrototypeId == FluentQuestId::LastTutorialQuest || PrototypeId == FluentQuestId::FinishAllTutorial)
        MainThread::DispatchOrEnqueue("Advertising report", [] {
            AppModel::Advertising().Report(EAdvertisingEvent::CompleteTutorial);
            AppModel::Advertising().FirebaseTutorialComplete();
            FacebookTrackingManager::LogCompleteTutorial(BillingHelper::UserSocialId());
        });
}

}
