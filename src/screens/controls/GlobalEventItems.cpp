#include "screens/controls/GlobalEventItems.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/UserBluelightData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/QuestStates.h"
#include "screens/quests/QuestsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalEventSelectorItemContextBase, RefreshableContext, VANTREL_GLOBAL_EVENT_MEMBERS)
VANTREL_TYPE(GiftItemContext, GlobalEventSelectorItemContextBase, FIELD(GiftIconName), METHOD(OnGetReward))
VANTREL_TYPE(BlueLightItemContext, GlobalEventSelectorItemContextBase,
    FIELD(ShowBankButton), FIELD(ChestType), FIELD(BonusId), FIELD(Value), METHOD(OnOpenBank))

/// Shows an event with its remaining time. `data.Callback` is called when the event ends.
void GlobalEventSelectorItemContextBase::Set(const UserReadGuard& user, const BaseData& data) {
    State = data.State;
    ExpirationTime = GetExpirationTime(user);
    EventTypeId.Set(data.EventType);
    ShowDurations(user);
    DeadlineTimeText.Set(GetDurationTitle(user));
    _callback = data.Callback;
    MarkAsDirtyAndResubscribe();
}

bool GlobalEventSelectorItemContextBase::ShowDurations(const UserReadGuard& user) {
    const auto remainingTime = ExpirationTime ? *ExpirationTime - user.Normalization().Time() : TimeSpan();
    Duration.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::ThreeValues));
    return remainingTime > TimeSpan();
}

String GlobalEventSelectorItemContextBase::GetDurationTitle(const UserReadGuard&) {
    return ExpirationTime ? QuestsHelper::GetQuestDeadlineTitle(String::IsNullOrEmpty(Duration)) : String("");
}

void GlobalEventSelectorItemContextBase::Subscribe(const UserReadGuard& user) {
    if (ExpirationTime && *ExpirationTime > user.Normalization().Time()) Subscriber.EnableOnNormalized(user);
}

/// Updates the remaining time. When the event ends, stops the updates and calls the callback, which usually refreshes
/// the list of events.
void GlobalEventSelectorItemContextBase::RefreshOnNormalized(const UserReadGuard& user) {
    const bool isRunning = ShowDurations(user);
    DeadlineTimeText.Set(GetDurationTitle(user));
    if (isRunning) return;
    Subscriber.DisableOnNormalized();
    // The callback must be called only once, so clear `_callback`. Do this before the call, because the call can show
    // another event here with `Set`, which stores a new callback.
    const auto callback = _callback;
    _callback = nullptr;
    callback.SafeInvoke();
}

void GiftItemContext::Set(const UserReadGuard& user, const BaseData& data) {
    GlobalEventSelectorItemContextBase::Set(user, data);
    const auto state = State.Get(user);
    if (const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr) {
        Name.Set(LocalizedText::TextOf(quest->Name));
        GiftIconName.Set(quest->IconUrlMobile);
    }
}

void GiftItemContext::Subscribe(const UserReadGuard& user) {
    if (State.IsNull()) return;
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Quests().QuestStateChanged, State.Get(user));
}

std::optional<DateTime> GiftItemContext::GetExpirationTime(const UserReadGuard& user) {
    const auto state = State.Get(user);
    return state ? state->TimeDeadline : std::nullopt;
}

void GiftItemContext::OnGetReward() {
    if (!State.IsNull()) AppViewModel::Popups()->Open(PopupType::GiftRewardPopup, New<GiftRewardPopupState>(State));
}

/// In a "blue light" event, payments in the shop earn points, and the points earn chests.
List<BlueLightItemContext::Data> BlueLightItemContext::GetActive(const UserReadGuard& user, bool showBankButton,
                                                                 const Action<>& callback) {
    const auto isRunning = [&](const auto& state) { return state->IsActive(user.Normalization().Time()); };
    return user.Bluelight().States().Where(isRunning).Select([&](const auto& state) {
        Data data;
        data.EventType = EventType::Bluelight;
        data.EventId = state->EventId;
        data.ShowBankButton = showBankButton;
        data.Callback = callback;
        return data;
    });
}

void BlueLightItemContext::Set(const UserReadGuard& user, const Data& data) {
    _eventId = data.EventId;
    Name.SetLocalizedValue("forms-blackMarket-category-BlueLightItem");
    ShowBankButton.Set(data.ShowBankButton);
    GlobalEventSelectorItemContextBase::Set(user, data);
}

void BlueLightItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Bluelight().OnChanged);
}

/// Shows the chest that the player gets next, and how many points the player still needs for it.
void BlueLightItemContext::Refresh(const UserReadGuard& user) {
    static constexpr auto FirstChest = static_cast<int32_t>(BlackMarketItemId::BluelightBonusPack1);
    const auto state = user.Bluelight().GetState(_eventId);
    if (!state) return;
    ExpirationTime = state->EndTime;
    BonusId.Set(state->BonusId);
    ChestType.Set(BonusId - FirstChest);  // the ids of the chests are consecutive
    Value.SetLocalizedValue("controls-bluelight-receive", BluelightWrapper::GetPointsToNextStep(state));
}

std::optional<DateTime> BlueLightItemContext::GetExpirationTime(const UserReadGuard& user) {
    const auto state = user.Bluelight().GetState(_eventId);
    return state ? std::optional(state->EndTime) : std::nullopt;
}

void BlueLightItemContext::OnOpenBank() { AppViewModel::Forms()->Open(FormType::BankForm); }

}
