#include "screens/tournaments/RatingsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/RatingCommands.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/mail/MailHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(RatingsDropDownContext, DropDownContext)
VANTREL_TYPE(PersonalRatingContext, Context,
    FIELD(RatingTypeDropDownItems), FIELD(RatingPeriodDropDownItems), FIELD(RatingItems), FIELD(ShowOverlay),
    FIELD(NoRatingsMessage),
    FIELD(ResetVloc), FIELD(LastScrollPosition), METHOD(ShowMyRating), METHOD(ShowTop))
VANTREL_TYPE(RatingsContext, FormContextBase, FIELD(Tabs))
VANTREL_TYPE(OwnRatingContext, FormContextBase,
    FIELD(RatingPeriodDropDownItems), FIELD(UserNote), FIELD(OwnRatingItems), FIELD(Sharing))

static constexpr RatingPeriod Periods[] = {RatingPeriod::ThisWeek, RatingPeriod::LastWeek, RatingPeriod::AllTime};

void RatingsDropDownContext::SetPeriod(RatingPeriod period) {
    const auto index = static_cast<int32_t>(std::ranges::find(Periods, period) - Periods);
    if (DropDownList->Count() > 0) return SetIndex(index);
    SetLocalized(
        {"controls-ratings-thisWeekPeriod", "controls-ratings-lastWeekPeriod", "controls-ratings-allTimePeriod"},
        index);
}
RatingPeriod RatingsDropDownContext::SelectedPeriod() const { return Periods[Index()]; }

namespace {

/// A ranking of players. `Own` is the member of `UserRatings` that contains a player's points and place in it.
struct PersonalRating {
    RatingType Type;
    const char* Name;
    UserRatingEntity UserRatings::*Own;
};
/// All rankings of players, in the order of the drop-down list.
constexpr PersonalRating AllRatings[] = {
    {RatingType::UserAttacker, "controls-ratings-attackRatingDropDownItem", &UserRatings::AttackerRating},
    {RatingType::UserDefender, "controls-ratings-defenseRatingDropDownItem", &UserRatings::DefenderRating},
    {RatingType::UserRobber, "controls-ratings-robberyRatingDropDownItem", &UserRatings::RobberRating},
    {RatingType::UserRaids, "controls-ratings-raidsRatingDropDownItem", &UserRatings::RaidsRating},
    {RatingType::UserFutureRaids, "controls-ratings-futureRaidsRatingDropDownItem", &UserRatings::FutureRaidsRating},
};

/// Returns the available rankings. The last one is about infestations, which belong to the Future City. So it is left
/// out on servers without the Future City.
std::span<const PersonalRating> Ratings() {
    const std::span all = AllRatings;
    return Features()->FutureCity->Enabled ? all : all.first(all.size() - 1);
}

/// Returns the reward for a place in a ranking, or null if there is none. Only weekly rankings have rewards.
Ref<const UserPrize> GetPrize(RatingPeriod period, int32_t place, int64_t points) {
    return period != RatingPeriod::AllTime && points > 0 ? StaticData::GetWeeklyRatingGoldMoneyPrize(place - 1)
                                                         : nullptr;
}

}

/// Fills the drop-down lists. If the player selects another ranking or period, the list is loaded again. If the player
/// scrolls, the next page is loaded.
PersonalRatingContext::PersonalRatingContext() {
    auto names = List<String>::New();
    for (const auto& rating : Ratings()) names.Add(rating.Name);
    RatingTypeDropDownItems->SetLocalized(names);
    RatingPeriodDropDownItems->SetPeriod(RatingPeriod::ThisWeek);
    RatingTypeDropDownItems->OnItemSelected.Subscribe(_reload);
    RatingPeriodDropDownItems->OnItemSelected.Subscribe(_reload);
    LastScrollPosition.OnChange.Subscribe(_loadPage);
}

void PersonalRatingContext::Reload() {
    _items.Clear();
    RatingItems->Clear();
    NoRatingsMessage.Set(false);
    LastScrollPosition.Set(0);
    ResetVloc.Set();  // scrolls the list to its beginning
    LoadPage();
}

/// Loads the next places of the selected ranking.
void PersonalRatingContext::LoadPage() {
    static constexpr int32_t PageSize = 50;
    const auto period = RatingPeriodDropDownItems->SelectedPeriod();
    // The server counts from the last player that the list already contains. Without the skip, this player would be in
    // the list twice. If the list is empty, `lastId` is 0 and the server sends the first places.
    const int64_t lastId = _items.Count() > 0 ? _items.Items().Last().EntityId : 0;
    const int32_t skippedCount = lastId ? 1 : 0;
    _items.Load(this,
                New<GetRatingTopCmd>(AllRatings[RatingTypeDropDownItems->Index()].Type, period, lastId, /*points=*/0,
                                     skippedCount, PageSize),
                [this, period](const Ref<GetRatingTopCmd>& cmd) {
                    const auto output = cmd->Response()->Output();
                    const auto page =
                        output && output->TopItems ? output->TopItems : List<Ref<const RatingItem>>::New();
                    for (const auto& item : page) {
                        const int32_t place = _items.Count() + 1;
                        _items.Add({item->EntityId, item->Points, place, GetPrize(period, place, item->Points)});
                    }
                    RatingItems->Set(AppModel::ReadUser(), _items.Items());
                    NoRatingsMessage.Set(_items.Count() == 0);
                    const bool mayHaveMore = page.Count() == PageSize;
                    return mayHaveMore;
                });
}

void PersonalRatingContext::ShowMyRating() {
    AppViewModel::Forms()->Open(New<OwnRatingState>(AppModel::UserId(), RatingPeriodDropDownItems->SelectedPeriod()));
}

RatingsContext::RatingsContext() {
    auto tabs = List<TabItem>::New();
    tabs.Add({_players, [this] { _players->Reload(); }});
    tabs.Add({_alliances, [this] { _alliances->Reload(); }});
    Tabs->InitWithTabs(std::move(tabs));
}

void RatingsContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms_RaitingForm_ratingTitle"); }

void RatingsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// When the screen opens, selects the requested tab, or the first one. Later, loads the ranking of alliances again if
/// the player has joined or left an alliance. Some quests ask the player to open this screen, and are completed here.
void RatingsContext::Refresh(const UserReadGuard& user) {
    QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenRatings, /*param=*/0);
    const bool hasAlliance = user.Alliance().HasAlliance();
    const bool hasJoinedOrLeft = _hasAlliance != hasAlliance;
    _hasAlliance = hasAlliance;
    const bool isFirstRefresh = Tabs->Index() == TabsContext::Hide;
    if (isFirstRefresh) return Tabs->SetTab(TabNavigation ? TabNavigation->CurrentIndex() : 0);
    // The rows have buttons for joining an alliance. These buttons depend on whether the player has an alliance, so
    // load the rows again.
    if (hasJoinedOrLeft && _alliances->Enabled()) _alliances->Reload();
}

void OwnRatingContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms_RaitingForm_myRatingTitle");
    UserNote->Set(CurrentState->UserId);
    New<GetUserRatingsCmd>(CurrentState->UserId, MailHelper::GetLastFight(user))
        ->IfOk([self = Ref(this)] { self->MarkAsDirty(); })
        ->Execute();
}

/// Shows a player's place in each ranking. If the player was among the best three of a ranking last week, shows a
/// button that publishes this on Facebook. The button is only for the current player's own places.
void OwnRatingContext::Refresh(const UserReadGuard& user) {
    const auto period = CurrentState->Period;
    RatingPeriodDropDownItems->SetPeriod(period);
    Sharing->Clear();
    const auto known = AppModel::Ratings().GetUserRating(CurrentState->UserId, period);
    if (!known) return OwnRatingItems->Clear();
    const bool isOwnLastWeek = period == RatingPeriod::LastWeek && CurrentState->UserId == user.Id();
    OwnRatingItems->Fill<OwnRatingItemContext>(Ratings(), [&](auto& item, const PersonalRating& rating) {
        const auto [points, position] = (*known).*rating.Own;  // `position` starts at 0
        const bool isAmongBest = points > 0 && position < 3;
        // A place in the ranking of infestations (`UserFutureRaids`) can't be published.
        if (isOwnLastWeek && isAmongBest && rating.Type != RatingType::UserFutureRaids)
            Sharing->Set(ShareStoryContext::Story::PlaceInRanking);
        item.Set(user, Localized(rating.Name),
                 {CurrentState->UserId, points, position + 1, GetPrize(period, position + 1, points)});
    });
}

void OwnRatingContext::OnPeriodChanged() {
    CurrentState->Period = RatingPeriodDropDownItems->SelectedPeriod();
    MarkAsDirty();
}

}
