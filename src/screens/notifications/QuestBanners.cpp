#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/GiftNotifications.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementsWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentRoundData.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TournamentStates.h"
#include "screens/notifications/RewardBanner.h"
#include "screens/quests/QuestsHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

/// \file
/// Banners about quests, tournaments and missions.

namespace vantrel {

static Ref<const Quest> QuestOf(const UserReadGuard& user, const Ref<QuestState>& state) {
    return state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
}

/// Tells the player that a quest is completed, unless the player has already claimed the reward.
static NotificationBanner QuestCompleted(const UserReadGuard& user, const QuestCompletedNotification& notification) {
    const auto& state = notification.QuestStateRef.Get(user);
    const auto quest = QuestOf(user, state);
    if (!quest || !user.Quests().HasOpenState(quest->Id)) return {};
    // Quests of the VIP support show their own messages, so they need no banner.
    if (quest->CategoryId == QuestCategoryId::VipSupport) return {};
    return {.Text = Localized("ui-notification-questCompleted", QuestsHelper::GetQuestTitle(user, *quest, *state)),
            .Picture = "Pictures/Rewards/Gift"};
}

/// Tells the player that a mission of a story is completed. A tap opens the mission.
static NotificationBanner RaidStoryCompleted(const UserReadGuard& user,
                                             const RaidStoryCompletedNotification& notification) {
    const auto quest = QuestOf(user, notification.QuestStateRef.Get(user));
    if (!quest) return {};
    return {
        .Text = Localized("ui-notification-raidStoryMissionCompleted", LocalizedText::TextOf(quest->Name)),
        .OnClick = [quest = notification.QuestStateRef] { AppViewModel::Forms()->Open(New<QuestInfoState>(quest)); },
        .Picture = "Pictures/Map/Raid"};
}

static Ref<const UserPrize> GetAward(const UserReadGuard& user, const Quest& quest, const Ref<QuestState>& state,
                                     const List<int32_t>& selected) {
    if (state->Find(&QuestCompletion::DynamicMine)) return QuestsHelper::GetQuestBonuses(quest, *state);
    return QuestWrapper::GetEarnedBonuses(quest, *state, selected);
}

/// Shows the reward that the player has received for a quest, a gift or a tournament.
static NotificationBanner QuestAwardReceived(const UserReadGuard& user,
                                             const QuestAwardReceivedNotification& notification) {
    const auto& state = notification.QuestStateRef.Get(user);
    const auto quest = QuestOf(user, state);
    if (!quest) return {};
    // If the notification doesn't contain the reward, find it in the quest. In some quests, the player chooses between
    // several rewards (`SelectedBonuses`).
    const auto award =
        notification.Award ? notification.Award : GetAward(user, *quest, state, notification.SelectedBonuses);
    const auto getText = [&] {
        switch (quest->CategoryId) {
            using enum QuestCategoryId;
        case GlobalEventGift:
            return Localized("ui-notification-promoGiftRewardReceived", LocalizedText::TextOf(quest->Name));
        case Tournament: return Localized("ui-notification-tournamentAwardReceived");
        case Daily: return Localized("ui-notification-DailyQuestAwardReceived");
        default: return Localized("ui-notification-QuestAwardReceived");
        }
    };
    return RewardBanner::Get(user, notification, {.Text = getText()}, award);
}

/// Tells the player that a daily quest is completed. A tap opens the screen of the daily quests, unless it is already
/// open.
static NotificationBanner DailyQuestCompleted(const UserReadGuard& user,
                                              const DailyQuestCompletedNotification& notification) {
    const auto& state = notification.QuestStateRef.Get(user);
    const auto description = state ? QuestsHelper::GetDailyQuest(*state) : nullptr;
    if (!description) return {};
    NotificationBanner banner{
        .Text = Localized("ui-notification-dailyQuestCompleted", LocalizedText::TextOf(description->Name)),
        .Picture = "Pictures/Rewards/Gift"};
    if (const auto kind = notification.QuestKind)
        banner.OnClick = [kind] {
            const auto form = AppViewModel::Forms()->CurrentForm();
            if (!form || form->Type() != FormType::DailyQuestsForm) Service<IFormOpener>()->OpenDailyQuestsForm(*kind);
        };
    return banner;
}

/// The banner about a completed daily quest. Players with a high VIP level never see this banner, because their quests
/// are completed automatically. Several quests of the alliance are often completed at the same time, so only the first
/// one is announced.
class DailyQuestBanner final : public BannerKind {
public:
    DailyQuestBanner() : BannerKind(DailyQuestCompleted, {ForbiddenForms::DailyQuest}) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                                             const NotificationStatesHistory& history,
                                             const NotificationScreen& screen) const override {
        const auto level = user.Vip().VipLevel();
        const bool isOfAlliance =
            static_cast<const DailyQuestCompletedNotification&>(*notification).QuestKind == DailyQuestKind::Alliance;
        const bool completesAutomatically =
            level >= StaticData::VipLevelBottomRange && level <= StaticData::VipLevelTopRange;
        if (completesAutomatically || (isOfAlliance && history.WasLast(user, notification)))
            return NotificationDisplayState::Never;
        return BannerKind::GetDisplayState(user, notification, history, screen);
    }
};

/// Tells the player that a tournament has ended, or one of its rounds if there are more to come. A tap opens the
/// tournament.
static NotificationBanner TournamentCompleted(const UserReadGuard& user,
                                              const TournamentCompletedNotification& notification) {
    const auto& state = notification.QuestStateRef.Get(user);
    const auto round = state ? state->RoundData : nullptr;
    const bool hasMoreRounds = round && round->CurrentRound < round->NumberOfRounds;
    return {.Text = Localized(hasMoreRounds ? "ui-notification-tournamentRoundCompleted"
                                            : "ui-notification-tournamentCompleted"),
            .OnClick = [tournament = notification.QuestStateRef] { OpenTournament(tournament); },
            .Picture = "Pictures/Rewards/Victory"};
}

/// A tournament multiplies its prizes by a factor, which grows with the points. Tells the player the new factor.
static NotificationBanner TournamentBonusFactorChanged(const UserReadGuard& user,
                                                       const TournamentBonusFactorChangedNotification& notification) {
    const auto& state = notification.QuestState.Get(user);
    const auto factor = state ? user.GlobalEvents().GetTournamentPointsToBonusFactor(*state) : std::nullopt;
    if (!factor || *factor <= 1) return {};  // the prizes aren't larger than normal
    return {.Text = Localized("ui-notification-tournament-bonusCoefficientChanged", *factor),
            .Picture = "Pictures/Rewards/Victory"};
}

static NotificationBanner AllianceMissionStarted(const UserReadGuard& user, const AllianceMissionStartedNotification&) {
    if (!user.Alliance().HasAlliance() || !user.Alliance().Missions().GetCurrentMission()) return {};
    return {.Text = Localized("ui-notification-allianceMissionStarted"), .Picture = "Pictures/Places/Alliance"};
}

/// Players get rewards for inviting friends (`Virality` in the code). This achievement has several levels, and the
/// player collects their rewards in the order of the levels. Shows the reward that was collected last. Its level is one
/// below the first level with an uncollected reward.
static NotificationBanner ViralityRewardReceived(const UserReadGuard& user,
                                                 const ViralityRewardReceivedNotification& notification) {
    const auto uncollected = user.Achievements().GetAchievementsWithPrizes(notification.TypeId);
    const int32_t level = uncollected.IsNullOrEmpty() ? user.Achievements().GetAchievementLevel(notification.TypeId)
                                                      : uncollected.Min(&Achievement::Level) - 1;
    const auto& data = StaticData::Current()->AchievementData;
    const auto type = data ? data->GetAchievementType(static_cast<int32_t>(notification.TypeId)) : nullptr;
    const auto text = Localized("ui-notification-viralityRewardReceived");
    if (!type || level <= 0) return {.Text = text};
    const int32_t levelIndex = level - 1;
    return RewardBanner::Get(user, notification, {.Text = text}, {*type, levelIndex});
}

/// Opens a popup when a daily, weekly or monthly quest is completed. After a daily quest, for example, the popup lists
/// all daily quests. So it opens only once if several of them are completed within a minute.
class PeriodicQuestKind final : public NotificationKind {
public:
    PeriodicQuestKind() : NotificationKind(typeid(PeriodicQuestCompletedNotification)) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                                             const NotificationStatesHistory& history,
                                             const NotificationScreen& screen) const override {
        static constexpr int32_t ClosingAllOthers = 300023;  // the quest to close all other quests of the group
        using enum NotificationDisplayState;
        const auto& state = StateOf(user, notification);
        if (!state || state->PrototypeId == ClosingAllOthers) return Never;
        if (screen.OpenedForm == FormType::PeriodicQuestsForm || screen.OpenedForm == FormType::SpecialQuestsForm)
            return Never;
        if (screen.IsBusy || screen.OpenedForm) return Later;
        return history.WasShownWithin(user, notification, 60) ? Never : Now;
    }
    bool OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                  Action<> onFinished) const override {
        const auto& state = StateOf(user, notification);
        // The player can claim the reward while the popup is waiting. Then the popup isn't needed any more.
        PopupQueue::Instance().Enqueue(
            New<PeriodicQuestCompleteState>(UserRef(user, state), onFinished), PopupQueueLayerId::ModalPopups,
            [id = state->QuestId] { return AppModel::ReadUser().Quests().HasOpenState(id); },
            [onFinished](bool hasOpened) {
                if (!hasOpened) onFinished.SafeInvoke();
            });
        return true;
    }

private:
    static const Ref<QuestState>& StateOf(const UserReadGuard& user, const Ref<BaseNotification>& notification) {
        return static_cast<const PeriodicQuestCompletedNotification&>(*notification).QuestStateRef.Get(user);
    }
};

/// Registers the notifications about quests. Each entry contains a function that creates the banner, and a set of
/// screens. While one of these screens is open, the banner isn't shown. An entry without a set uses `Forms::Common`.
static void MakeKinds() {
    using Forms = ForbiddenForms;
    static const BannerKind banners[] = {
        {QuestCompleted, {Forms::Quest}},
        {QuestAwardReceived, {Forms::Full}},
        {RaidStoryCompleted, {Forms::Quest}},
        {TournamentCompleted, {Forms::Quest}},
        TournamentBonusFactorChanged,
        AllianceMissionStarted,
        {ViralityRewardReceived, {Forms::Full}},
    };
    static const DailyQuestBanner dailyQuest;
    static const PeriodicQuestKind periodicQuest;
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
