#include "screens/quests/DailyQuestsContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/vip/VipItemsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(DailyQuestItemContext, RefreshableContext,
    FIELD(Title), FIELD(Difficulty), FIELD(DifficultyIndex), FIELD(QuestType), FIELD(Time), FIELD(StateIndex),
    FIELD(Job), FIELD(Rewards), FIELD(StartButtonEnabled), METHOD(OnStartQuest), METHOD(OnGetReward))
VANTREL_TYPE(DailyQuestsTabContext, Context, FIELD(NewCount), FIELD(IsCompleted), FIELD(ShowProgress))
VANTREL_TYPE(DailyQuestsContext, FormContextBase,
    FIELD(TabIndex), FIELD(QuestKind), FIELD(Personal), FIELD(Alliance), FIELD(Vip), FIELD(VipsEnabled), FIELD(Items),
    FIELD(NoDailyQuests),
    FIELD(ShowAlert), FIELD(AlertText), FIELD(VipTitle), FIELD(TimerTitle), FIELD(Time), FIELD(ShowReset),
    FIELD(HasDailyResetItems),
    METHOD(OnResetDailyQuestClick), METHOD(AlertAction))

/// Returns the key of the text for the difficulty of a daily quest.
static const char* DifficultyKey(DailyQuestRareness rareness) {
    switch (rareness) {
    case DailyQuestRareness::Basic: return "controls-dailyQuestListItem-difficultyBasic";
    case DailyQuestRareness::Common: return "controls-dailyQuestListItem-difficultyCommon";
    case DailyQuestRareness::Uncommon: return "controls-dailyQuestListItem-difficultyUncommon";
    case DailyQuestRareness::Rare: return "controls-dailyQuestListItem-difficultyRare";
    default: return "controls-dailyQuestListItem-difficultyEpic";
    }
}

/// Shows a daily quest with its difficulty, duration and reward. `state.Claims` later sends the claimed rewards to the
/// server.
void DailyQuestItemContext::Set(const UserReadGuard& user, const State& state) {
    _quest = state.Quest;
    _claims = state.Claims;
    const auto& description = *state.Description;
    Title.Set(LocalizedText::TextOf(description.Name));
    DifficultyIndex.Set(static_cast<int32_t>(description.Rareness) - 1);
    QuestType.Set(description.DailyQuestTypeId - 1);  // types and difficulties are counted from 1, pictures from 0
    Difficulty.SetLocalizedValue(DifficultyKey(description.Rareness));
    _obstacle = state.Obstacle;
    StartButtonEnabled.Set(!_obstacle);
    const auto& quest = *_quest.Get(user);
    const auto daily = quest.Find(&QuestCompletion::Daily);
    Time.Set(daily
                 ? FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(daily->DurationMinutes), DateFormatModes::Full)
                 : String(""));
    Rewards->Set(TrophyDataFactory::Get(user, quest.Bonuses, {.ValueFormatRequired = true}));
    Job->Set(user, BoostState::For(_quest));
    MarkAsDirtyAndResubscribe();
}

void DailyQuestItemContext::Subscribe(const UserReadGuard& user) {
    const auto& quest = _quest.Get(user);
    if (!quest) return;
    Subscriber.Enable(user.Quests().QuestStateChanged, quest);
    if (quest->StateId == QuestStateId::InProgress) Subscriber.EnableOnNormalized(user);
}

/// Shows whether the quest is new, running or completed. If the quest's time is over but the server hasn't completed
/// the quest yet, shows the state `BeforeComplete`.
void DailyQuestItemContext::Refresh(const UserReadGuard& user) {
    const auto& quest = _quest.Get(user);
    if (!quest) return;
    const auto show = [this](CurrentStateEnum state) { StateIndex.Set(state); };
    if (quest->StateId == QuestStateId::Completed) return show(CurrentStateEnum::Completed);
    if (quest->StateId == QuestStateId::New) return show(CurrentStateEnum::New);

    const auto remainingTime =
        quest->TimeDeadline ? *quest->TimeDeadline - user.Normalization().Time() : TimeSpan();
    if (remainingTime <= TimeSpan()) {
        Subscriber.DisableOnNormalized();  // there is no more time to count
        return show(CurrentStateEnum::BeforeComplete);
    }
    show(CurrentStateEnum::InProgress);
}

void DailyQuestItemContext::OnStartQuest() {
    if (_obstacle) return ShowMessage(_obstacle);
    _claims->Flush();  // the server must know the claimed rewards before the next quest starts
    const auto start = New<StartQuestCmd>(_quest.Get(AppModel::ReadUser())->QuestId);
    start->BlockUi();  // only one quest of each kind can run, so block other taps
    Do(start);
}

void DailyQuestItemContext::OnGetReward() {
    const auto quest = _quest.Get(AppModel::ReadUser());
    ResourcesCapacityHelper::TakeReward(quest, [claims = _claims, quest] { claims->AddQuest(quest, nullptr); });
}

void DailyQuestsContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-dailyQuestsForm-formTitle");
    TabIndex.Set(static_cast<int32_t>(NotEmptyState()->QuestsKind) - 1);
    VipsEnabled.Set(Features()->Vip->IsEnabled(user));
}

void DailyQuestsContext::OnEnabled() { _claims = New<CloseQuestContext>(); }
void DailyQuestsContext::OnDisabled() { _claims->Flush(); }

void DailyQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().DailyQuestsChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.EnableOnNormalized(user);
}

/// VIP players can have more daily quests. Returns a text with the lowest VIP level that gives the player more quests
/// of this kind, or "" if no level does. Also returns "" for VIP quests, because the text only fits the other kinds.
static String GetVipTitle(DailyQuestKind kind) {
    const auto& data = StaticData::Current()->DailyQuestData;
    const auto extraQuests = data && data->QuestCountBonusByVipLevel
                                 ? data->QuestCountBonusByVipLevel.GetValueOrDefault(static_cast<int32_t>(kind))
                                 : nullptr;
    int32_t level = 0;  // the index in `extraQuests`
    while (extraQuests && level < extraQuests.Count() && extraQuests[level] <= 0) ++level;
    if (kind == DailyQuestKind::Vip || !extraQuests || level == extraQuests.Count()) return "";
    return Localized(kind == DailyQuestKind::Alliance ? "forms-dailyQuestsForm-vipBonusForAllianceQuest"
                                                      : "forms-dailyQuestsForm-vipBonusForPersonalQuest",
                     level);
}

/// Shows the daily quests of the selected kind. If the player can't have such quests without the VIP status or an
/// alliance, shows a button that helps to get it.
void DailyQuestsContext::Refresh(const UserReadGuard& user) {
    ShowQuests(user);
    ShowResetItem(user);
    const auto kind = Kind();
    QuestKind.Set(kind);
    ShowAlert.Set((kind == DailyQuestKind::Vip && !user.Vip().ActiveState()) ||
                  (kind == DailyQuestKind::Alliance && !user.Alliance().HasAlliance()));
    AlertText.SetLocalizedValue(kind == DailyQuestKind::Vip ? "forms-dailyQuestsForm-becomeVip"
                                                            : "forms-dailyQuestsForm-joinAlliance");
    VipTitle.Set(VipsEnabled ? GetVipTitle(kind) : String(""));
    RefreshOnNormalized(user);
}

/// Returns the key of a text that says why the player can't start quests of this kind now. Returns null if the player
/// can start them.
static const char* GetObstacle(DailyQuestKind kind, bool isAllowed, bool isAnyRunning) {
    if (!isAllowed)
        return kind == DailyQuestKind::Vip ? "forms-dailyQuestsForm-needsVip"
                                           : "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance";
    return isAnyRunning ? "forms-dailyQuestsForm-oneAtATime" : nullptr;
}

/// Lists the daily quests of the selected tab, and shows the number of new quests on each tab. Only one quest of each
/// kind can run at a time, so the buttons for starting other quests are disabled in the meantime.
void DailyQuestsContext::ShowQuests(const UserReadGuard& user) {
    // The arrays are in the order of the tabs: personal quests, quests for alliances, quests for VIP players.
    const bool isAllowed[] = {true, user.Alliance().HasAlliance(), user.Vip().ActiveState() != nullptr};
    const Ref<DailyQuestsTabContext> tabs[] = {Personal, Alliance, Vip};
    struct Tally {
        int32_t New = 0, Running = 0, Completed = 0;
    } tallies[std::size(tabs)];

    const auto quests = user.Quests().GetSortedDailyQuests();
    for (const auto& state : quests) {
        const auto description = QuestsHelper::GetDailyQuest(*state);
        if (!description) continue;
        // `DailyQuestKind` has the order of the tabs, but starts at 1.
        const auto tab = static_cast<size_t>(description->Kind) - 1;
        if (tab >= std::size(tabs)) continue;
        auto& tally = tallies[tab];
        if (state->StateId == QuestStateId::New)
            ++tally.New;
        else
            ++(state->StateId == QuestStateId::InProgress ? tally.Running : tally.Completed);
    }

    const char* obstacle = GetObstacle(Kind(), isAllowed[TabIndex], tallies[TabIndex].Running > 0);
    auto shown = List<DailyQuestItemContext::State>::New();
    for (const auto& state : quests) {
        const auto description = QuestsHelper::GetDailyQuest(*state);
        if (description && description->Kind == Kind())
            shown.Add({description, UserRef(user, state), obstacle, _claims});
    }
    Items->Set(user, shown);
    NoDailyQuests.Set(shown.Count() == 0);
    for (size_t i = 0; i < std::size(tabs); ++i) {
        tabs[i]->NewCount.Set(isAllowed[i] ? tallies[i].New : 0);
        tabs[i]->IsCompleted.Set(tallies[i].Completed > 0);
        tabs[i]->ShowProgress.Set(tallies[i].Running > 0 && tallies[i].Completed == 0);
    }
}

/// Returns the items that bring new quests of this kind.
static std::initializer_list<BlackMarketItemId> ResetItemsOf(DailyQuestKind kind) {
    static constexpr auto PersonalItems = {BlackMarketItemId::ResetDailyQuestSingle},
                          AllianceItems = {BlackMarketItemId::ResetDailyQuestAlliance},
                          VipItems = {BlackMarketItemId::ResetDailyQuestVip,
                                      BlackMarketItemId::ResetDailyQuestVipBlack};
    if (kind == DailyQuestKind::Vip) return VipItems;
    return kind == DailyQuestKind::Alliance ? AllianceItems : PersonalItems;
}

/// Shows the button for the item that brings new daily quests, and whether the player owns such an item. Hides the
/// button if the item isn't sold.
void DailyQuestsContext::ShowResetItem(const UserReadGuard& user) {
    const auto market = StaticData::Current()->BlackMarketData;
    bool isSold = false;
    int32_t count = 0;
    for (const auto id : ResetItemsOf(Kind())) {
        if (!market || !market->GetType(id)) continue;
        isSold = true;
        count += user.BlackMarket().GetItemsCount(static_cast<int32_t>(id));
    }
    ShowReset.Set(isSold && Features()->ResetDailyEnabled && user.Quests().DailyQuestData());
    HasDailyResetItems.Set(count > 0);
}

/// Updates the time until new daily quests arrive. If the player has too many unclaimed rewards, no new quests arrive,
/// so the text asks the player to claim the rewards.
void DailyQuestsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!user.Quests().DailyQuestData()) return;  // the player has no daily quests yet
    const bool isLimitReached = user.Quests().IsUnclaimedDailyLimitReached();
    TimerTitle.SetLocalizedValue(isLimitReached ? "forms-dailyQuestsForm-completedQuestsLimitReached"
                                                : "forms-dailyQuestsForm-timeDurationText");
    const auto next = isLimitReached ? std::nullopt : user.Quests().GetNextDailyQuestsTime();
    const auto left = next ? *next - user.Normalization().Time() : TimeSpan();
    Time.Set(next && left >= TimeSpan() ? FormatHelper::GetDateTimeString(left, DateFormatModes::Short) : String(""));
}

/// Offers the item that brings new daily quests. Shows a message if the player has already used too many such items, or
/// has no room for more quests. Does nothing while the server is still processing such an item.
void DailyQuestsContext::OnResetDailyQuestClick() {
    const auto kind = Kind();
    if (!ShowReset || QuestsHelper::CheckDailyQuestsUpdatingLock(kind)) return;
    _claims->Flush();  // send the claimed rewards first, because claimed quests make room for new ones
    const auto user = AppModel::ReadUser();
    const int32_t used = user.BlackMarket().ResetDailyQuestCount();
    const int32_t vipLevel = user.Vip().ActiveState() ? user.Vip().VipLevel() : 0;
    if (used >= Features()->BlackMarket->UsedBlackMarketItemResetDailyLimit)
        return ShowMessage("forms-dailyQuestsForm-limitExceededDailyQuestAlert");
    if (Items->Count() >= QuestsHelper::GetMaxDailyQuestsByKindAndVip(kind, vipLevel))
        return ShowMessage("forms-dailyQuestsForm-fullDailyQuestAlert");
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(kind));
}

void DailyQuestsContext::AlertAction() {
    if (Kind() == DailyQuestKind::Vip)
        VipItemsHelper::ActivateStatus();
    else if (Kind() == DailyQuestKind::Alliance)
        Embassy::Open(EmbassyTab::Alliances);
}

}
