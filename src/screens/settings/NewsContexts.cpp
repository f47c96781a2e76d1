/*
 * Fills the news tab, its rows and the screen for a single message, and carries out the taps on
 * them. A tap on a row passes its message in a `NewsState` to the single-message screen, which
 * finds it in its own sorted list to move back and forth. `GetGotoButton` and `OnGoto` form a
 * pair: the first decides from the `ClientAction` and the player's data whether the button is
 * shown, and the second relies on those checks when it uses the arguments. So a new type of action
 * needs a case in both switches.
 */
#include "screens/settings/NewsContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/map/MapPos.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TournamentStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "session/login/AuthCommands.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(NewsItemContext, Context, FIELD(Title), FIELD(Description), FIELD(ImageUrl), FIELD(IsNew), METHOD(OnClick))
VANTREL_TYPE(NewsTabContext, RefreshableContext, FIELD(UnreadNewsCount), FIELD(NewsList), METHOD(ReadAllState))
VANTREL_TYPE(NewsContext, FormContextBase,
    FIELD(NewsTitle), FIELD(Text), FIELD(ImageUrl), FIELD(ShowPrevious), FIELD(ShowNext), FIELD(ShowDiscuss),
    FIELD(ShowGoto), FIELD(ButtonText), FIELD(ButtonGotoColor), METHOD(OnGoto), METHOD(OnDiscuss), METHOD(OnNext),
    METHOD(OnPrevious))

static constinit Logger Log("NewsContext");

// A null reference becomes an empty string, so callers can pass a missing header or text without a
// check of their own.
static String TextOf(const Ref<LocalizedText>& text) { return text ? text->ToString() : String(""); }

/// Returns the messages in the order of the list. Urgent messages come before other news. Among messages of the same
/// type, unread ones come first, then the newest.
static List<Ref<GlobalMessage>> NewsInOrder(const UserReadGuard& user) {
    const auto& news = user.Messages().GlobalMessages();
    if (!news) return List<Ref<GlobalMessage>>::New();
    // The parts of the tuple are compared from left to right. False sorts before true, which puts
    // unread messages first, and the negated id puts higher ids first. For example, with equal
    // types, the read message 7 and the unread messages 5 and 9 end up as 9, 5, 7.
    return news.OrderBy(
        [&](const auto& each) { return std::tuple(each->Type, user.Messages().IsRead(*each), -each->Id); });
}

/// Shows the title and the first line of the message.
void NewsItemContext::Set(const UserReadGuard& user, const Ref<GlobalMessage>& message) {
    _message = message;
    const auto text = TextOf(message->Text);
    const auto firstLine = text.IndexOf("\n");
    Title.Set(TextOf(message->Header));
    // If the line break is at index 5, the row shows the first 5 characters. A text without a line
    // break, or with one at the very start, is shown whole.
    Description.Set(firstLine > 0 ? text.Substring(0, firstLine) : text);
    ImageUrl.Set(message->PathToPreviewImage.ViewOrEmpty());
    IsNew.Set(!user.Messages().IsRead(*message));
}

// The row's message becomes the state of `NewsContext`, which reads it as `CurrentState->Message`.
void NewsItemContext::OnClick() { AppViewModel::Forms()->Open(New<NewsState>(_message)); }

void NewsTabContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Messages().OnMessagesChanged); }

void NewsTabContext::Refresh(const UserReadGuard& user) {
    UnreadNewsCount.Set(user.Messages().GetGlobalMessagesUnreadCount());
    NewsList->Set(user, NewsInOrder(user));
}

// Only edits the messages. `UnreadNewsCount` and `NewsList` keep their values until `Refresh` runs
// again.
void NewsTabContext::ReadAllState() {
    const auto user = AppModel::EditUser();
    if (const auto news = user.Messages().GlobalMessages())
        for (const auto& each : news) user.Messages().MarkGlobalMessageAsRead(each->Id);
}

// Takes the order on the first call only. This holds even without any news, because `NewsInOrder`
// then returns an empty list and not null.
void NewsContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-settings-newsTabName");
    // Unread news come first, so reading a message would move it to another place. Keep the order while the player is
    // looking.
    if (!_news) _news = NewsInOrder(user);
}

/// Shows the message with its buttons, and marks it as read.
void NewsContext::Refresh(const UserReadGuard& user) {
    const auto& state = *NotEmptyState();
    // Without a message, the properties keep their earlier values and nothing is marked as read.
    if (!state.Message) return;
    const auto& message = *state.Message;
    NewsTitle.Set(TextOf(message.Header));
    Text.Set(TextOf(message.Text));
    ImageUrl.Set(message.PathToImage.ViewOrEmpty());
    const auto button = GetGotoButton(user, message.ActionOnRead);
    ShowGoto.Set(button.IsShown);
    ButtonText.Set(button.Text);
    ButtonGotoColor.Set(button.Color);
    // With 3 messages, place 0 shows only the button for the next one, place 1 shows both buttons,
    // and place 2 shows only the button for the previous one.
    const auto place = _news.IndexOf(state.Message);
    ShowNext.Set(place + 1 < _news.Count());
    ShowPrevious.Set(place > 0);
    // `OnDiscuss` uses `Discussion` without a check, so the test for null must stay part of this
    // condition. The minimum level is inclusive: if it is 10, a player at level 10 sees the
    // button.
    ShowDiscuss.Set(message.Discussion && message.Discussion->Enabled &&
                    user.Experience().Level() >= message.Discussion->MinUserLevel);
    AppModel::EditUser().Messages().MarkGlobalMessageAsRead(message.Id);
}

// Moves by `by` places in the fixed order of `_news`, then shows that message through a new state
// and a refresh. The list doesn't wrap around: with 3 messages, a step of 1 from place 2 gives 3,
// and the method returns without a change.
void NewsContext::Turn(int32_t by) {
    const auto place = _news.IndexOf(CurrentState->Message) + by;
    if (place < 0 || place >= _news.Count()) return;
    CurrentState = New<NewsState>(_news[place]);
    MarkAsDirty();
}

// Returns a default `GotoButton`, which is hidden, if there is no action or its target can't be
// opened. Some cases instead return a hidden button that still has its text, so callers must go by
// `IsShown` and not by an empty text.
NewsContext::GotoButton NewsContext::GetGotoButton(const UserReadGuard& user, const Ref<ClientAction>& action) {
    using enum ClientActionType;
    using enum ButtonGotoColors;
    if (!action) return {};
    const auto button = [](const char* key, bool isShown = true, ButtonGotoColors color = Blue) {
        return GotoButton{isShown, Localized(key), color};
    };
    // The argument is optional, so the cases that read `*action->ArgInt` must test this first.
    const bool hasArgument = action->ArgInt.has_value();
    switch (action->Type) {
    case OpenBuilding:
    case MobileOpenBuilding: {
        const auto building = hasArgument ? user.Sector().GetBuildingByType(*action->ArgInt) : nullptr;
        if (!building) return {};
        return {true, Localized("forms-news-open", LocalizedText::TextOf(building->Type()->Name))};
    }
    case OpenQuest:
    case MobileOpenQuest: {
        const auto quest = hasArgument ? user.Quests().GetStateByPrototype(*action->ArgInt) : nullptr;
        // A quest that isn't found or is already completed hides the button.
        return button("forms-news-buttonAction-gotoQuest", quest && quest->StateId != QuestStateId::Completed);
    }
    case OpenUrl: return button("forms-news-gotoUrl", !String::IsNullOrEmpty(action->ArgStr));
    case OpenBank:
    case MobileOpenBank: return button("forms-news-gotoBank", true, Green);
    case OpenUnitShop: return button("forms-news-gotoUnitShop");
    case OpenBuildingShop: return button("forms-news-gotoBuildingShop");
    case OpenMap:
    case MobileOpenMap: return button("forms-news-gotoMap", user.MapPos() != nullptr);
    // Text and condition are the same as for the normal map. Only the color differs here, and
    // `OnGoto` opens the map in the state `Towers`.
    case MobileOpenMapTowers: return button("forms-news-gotoMap", user.MapPos() != nullptr, Purple);
    case OpenTechnologyTree: return button("forms-news-gotoTechnology");
    case MobileOpenBlackMarket: return button("forms-news-gotoBlackMarket", hasArgument, Green);
    case MobileOpenTournament:
        return button("forms-news-gotoTournamentForm", user.Quests().OpenedStates().Any([](const auto& state) {
            return state->Find(&QuestCompletion::Tournament) != nullptr;
        }));
    case MobileOpenRating:
        // `OnGoto` reads 0 in `ArgInt` as the player's own places and takes the period from
        // `ArgInt2`. So 0 without `ArgInt2` hides the button, while 0 with an `ArgInt2` of 0 shows
        // it, because only the presence of the second value counts.
        return button("forms-news-gotoRating", hasArgument && (*action->ArgInt != 0 || action->ArgInt2));
    case MobileOpenAlliance: return button("forms-news-gotoAllianceForm", user.Alliance().UserInAlliance());
    case MobileOpenProfile: return button("forms-news-gotoProfile", hasArgument);
    case MobileOpenMyItems:
        return button("forms-news-gotoMyItems", hasArgument && user.BlackMarket().GetAllItemsCount() > 0, Green);
    // Gets no button. Its own case keeps it from reaching the warning below.
    case OpenGift: return {};
    default: Log.Warn(Format("News lead to what can't be opened: {0}.", action->Type)); return {};
    }
}

/// Opens the building that the news is about. `ArgInt` is the type of the building. For the gem lab and the radar,
/// `ArgInt2` can select a tab.
static void OpenBuilding(const ClientAction& action) {
    // Looks the building up again, because the player's data may have changed since the button was
    // shown. `ArgInt` must have a value here, which `GetGotoButton` tests before it shows the
    // button.
    const auto user = AppModel::ReadUser();
    const auto building = user.Sector().GetBuildingByType(*action.ArgInt);
    if (!building) return;
    if (building->TypeId == BuildingTypeId::BuildingIdGemsLab && action.ArgInt2)
        AppViewModel::Forms()->Open(New<GemsFormState>(GemsTab{*action.ArgInt2}));
    else if (building->TypeId == BuildingTypeId::BuildingIdIndustrialRadar && action.ArgInt2)
        Service<IFormOpener>()->OpenRadarForm(*action.ArgInt2);
    else
        FormManagerExtensions::OpenBuilding(UserRef(user, building));
}

void NewsContext::OnGoto() {
    using enum ClientActionType;
    // For a shown button, `GetGotoButton` has found an action and the arguments it requires. That
    // is why the code below dereferences `ActionOnRead`, and in some cases `ArgInt`, without
    // another check.
    if (!ShowGoto) return;
    const auto& action = *CurrentState->Message->ActionOnRead;
    const auto forms = AppViewModel::Forms();
    switch (action.Type) {
    case ClientActionType::OpenBuilding:
    // The namespace is needed: `using enum` brings an enumerator with the same name into this
    // scope, and it hides the function.
    case MobileOpenBuilding: return vantrel::OpenBuilding(action);
    case OpenQuest:
    case MobileOpenQuest: {
        const auto user = AppModel::ReadUser();
        const auto quest = user.Quests().GetStateByPrototype(action.ArgInt.value_or(0));
        if (quest) forms->Open(New<QuestInfoState>(UserRef(user, quest)));
        return;
    }
    case OpenUrl: return AppViewModel::AppView()->OpenUrl(action.ArgStr);
    case OpenBank:
    case MobileOpenBank: return forms->Open(FormType::BankForm);
    case OpenUnitShop: return forms->Open(FormType::UnitShopForm, FormNavigation::OpenTab(action.ArgInt2.value_or(0)));
    case OpenBuildingShop: return forms->Open(FormType::BuildingShopForm);
    case OpenMap:
    case MobileOpenMap:
    case MobileOpenMapTowers:
        // The map is part of the scene and not a form, so this screen closes afterwards. A missing
        // coordinate counts as 0.
        Service<MainSceneManager>()->OpenMap(
            MapPosStruct(action.ArgInt.value_or(0), action.ArgInt2.value_or(0)),
            action.Type == MobileOpenMapTowers ? GlobalMapStates::Towers : GlobalMapStates::Normal);
        return forms->Close();
    case OpenTechnologyTree: return forms->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
    case MobileOpenBlackMarket:
        return forms->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories{*action.ArgInt}));
    case MobileOpenTournament: return forms->Open(FormType::TournamentSelectorForm);
    case MobileOpenRating:
        // If `ArgInt` is 0, show the player's own places in the rankings. `ArgInt2` is the `RatingPeriod`, for example
        // `ThisWeek`. Otherwise, show the ranking of the alliances.
        if (action.ArgInt == 0)
            return forms->Open(New<OwnRatingState>(AppModel::UserId(), RatingPeriod{action.ArgInt2.value_or(0)}));
        return forms->Open(FormType::RatingsForm, FormNavigation::OpenTab(RatingTabs::Alliances));
    case MobileOpenAlliance: return Embassy::OpenAlliance();
    case MobileOpenProfile: return forms->Open(FormType::CurrentUserInfoForm);
    case MobileOpenMyItems:
        return forms->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories{action.ArgInt.value_or(0)}));
    default: return;
    }
}

// Requires a message with a `Discussion`, as is the case when `ShowDiscuss` is true. A link of the
// message is first exchanged for another one through a command. If the message has no link or the
// command fails, the start page of the forum opens instead.
void NewsContext::OnDiscuss() {
    const auto& link = CurrentState->Message->Discussion->DiscussionLink;
    // Captures nothing, so it can still run as the error handler after this method has returned.
    const auto openAll = [] { AppViewModel::AppView()->OpenUrl(Localized("common-forum-baseUrl")); };
    if (String::IsNullOrEmpty(link)) return openAll();
    Do(New<GetActionLinkCmd>(LinkAction::RedirectToNews, link)
           ->IfOk([](const Ref<GetActionLinkCmd>& cmd) { AppViewModel::AppView()->OpenUrl(cmd->Link()); })
           ->IfError(openAll));
}

}
