#include "screens/tournaments/TournamentRatingTabs.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentRatingCommands.h"
#include "screens/controls/ShowMessage.h"
#include "screens/tournaments/TournamentRewardHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(TournamentRatingTabContext, TournamentTabContext,
    FIELD(PlaceInRating), FIELD(HasPlace), FIELD(LeagueName), FIELD(IsLoading), FIELD(NoRatingsYet),
    FIELD(SelectedIndex))
VANTREL_TYPE(TournamentPersonalRatingsContext, TournamentRatingTabContext,
    FIELD(RatingList), FIELD(LeagueDropDown), FIELD(IsNewTournamentRatings), FIELD(IsSuperLeague),
    METHOD(ShowPersonalRating), METHOD(ShowSuperRating), METHOD(ShowUserInRating), METHOD(OnClickShowTop))
VANTREL_TYPE(TournamentAllianceRatingsContext, TournamentRatingTabContext,
    FIELD(RatingList), FIELD(LeagueDropDown), FIELD(Search), FIELD(IsOwnLeagueOnly), FIELD(ShowMyAllianceButton),
    FIELD(IsOwnAllianceShown), METHOD(ShowMyAllianceRating))
VANTREL_TYPE(TournamentAllianceMembersRatingContext, TournamentRatingTabContext,
    FIELD(Members), FIELD(MembersDropDown), FIELD(ShowMyButtonVisibility), FIELD(ButtonText),
    METHOD(OnShowUser))

void TournamentRatingTabContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    _type = {};
}

/// Returns the ranking with this type, or null until the server has sent it. `make` creates the command that requests
/// it. A new request begins if `type` differs from `_type`. This is the case after the tab has opened, after the player
/// has selected another ranking, and after the player's rank has changed. `IsLoading` is true until the response
/// arrives.
template <class Make>
Ref<const RatingTop> TournamentRatingTabContext::GetRating(RatingType type, Make make) {
    if (_type != type) {
        _type = type;
        IsLoading.Set(true);
        NoRatingsYet.Set(false);
        _request = New<QuietRequest>();
    }
    if (!IsLoading) return AppModel::Ratings().GetRatingTop(RatingPeriod::AllTime, type);
    RefreshUntilLoaded();  // repeats the request if it fails
    if (!_request->CanSend()) return nullptr;
    const Ref<TournamentsRatingsCmd> cmd = make();
    _request->Send(cmd->IfOk([self = Ref(this), request = _request] {
        if (self->_request != request) return;  // the player has selected another ranking in the meantime
        self->IsLoading.Set(false);
        self->MarkAsDirty();
    }));
    return nullptr;
}

/// Lists everybody who has points, with the reward for their place.
List<RatingItemParameters> TournamentRatingTabContext::GetRows(const RatingTop& rating,
                                                               const Ref<const BonusScale>& prizes) {
    auto rows = List<RatingItemParameters>::New();
    if (!rating.Items) return rows;
    for (const auto& item : rating.Items.OrderByDescending([](const auto& each) { return each->Points; })) {
        if (item->Points <= 0) break;
        const int32_t place = rows.Count() + 1;
        rows.Add({item->EntityId, item->Points, place, TournamentRewardHelper::GetPrizeOfPlace(prizes, place)});
    }
    return rows;
}

void TournamentRatingTabContext::FillLeagues(DropDownContext& leagues, int32_t league) {
    if (leagues.DropDownList->Count() > 0) return;
    auto names = List<String>::New();
    for (int32_t i = 1; i <= RatingManager::LeaguesCount; ++i) names.Add(TournamentHelper::GetLeagueName(i));
    leagues.Set(names, std::clamp(league, 1, RatingManager::LeaguesCount) - 1);
}

/// Returns how many places the ranking shows: all places that bring a reward, or 50 if there are no rewards.
static int32_t GetRankingSize(const Ref<const BonusScale>& prizes) {
    static constexpr int32_t UsualSize = 50;
    const int32_t count = TournamentRewardHelper::GetTopCount(prizes);
    return count > 0 ? count : UsualSize;
}

void TournamentRatingTabContext::ShowPlace(int32_t position, int64_t points) {
    const int32_t place = points > 0 ? position + 1 : 0;
    if (PlaceInRating != vantrel::ToString(place)) _type = {};  // the rank has changed, so load the list again
    SetPlace(place);
}

void TournamentRatingTabContext::SetPlace(int32_t place) {
    PlaceInRating.Set(vantrel::ToString(place));
    HasPlace.Set(place > 0);
}

/// Returns the ranking that the player has selected, and its rewards. Tournaments divide the players either into groups
/// or into leagues. With groups, the player sees only two rankings: the own group, and the super league, which contains
/// the best players of all groups. With leagues, the player can select the ranking of any league.
TournamentPersonalRatingsContext::Ranking TournamentPersonalRatingsContext::GetSelectedRanking(
    const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    const int32_t id = tournament.State->PrototypeId;
    const int32_t ownLeague = standing.UserLeague;
    if (IsSuperLeague) {
        const auto prizes =
            TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::SuperLeagueRating);
        const auto rating = GetRating(RatingManager::GetSuperLeagueRatingId(id), [&] {
            return New<GetSuperLeagueTournamentRatingCmd>(id, ownLeague, GetRankingSize(prizes));
        });
        return {rating, prizes};
    }
    const bool hasGroups = IsNewTournamentRatings;  // the only remaining ranking is that of the player's own group
    if (hasGroups) {
        const auto prizes = TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::GroupRating);
        const auto rating = GetRating(RatingManager::GetUserGroupLeagueRatingId(id, ownLeague), [&] {
            return New<GetUserGroupsTournamentRatingCmd>(id, ownLeague, standing.UserGroup.value_or(0),
                                                         GetRankingSize(prizes));
        });
        return {rating, prizes};
    }
    const int32_t league = LeagueDropDown->Index() + 1;
    const auto prizes = AppModel::Ratings().GetTournamentUserPrize(id, league);
    const auto rating = GetRating(RatingManager::GetUserLeagueRatingId(id, league), [&] {
        return New<GetUsersTournamentRatingCmd>(id, league, GetRankingSize(prizes));
    });
    return {rating, prizes};
}

/// Shows the selected ranking of players and the player's own place.
void TournamentPersonalRatingsContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    IsNewTournamentRatings.Set(!tournament.Quest->TournamentGroupRatingBonuses.IsNullOrEmpty());
    FillLeagues(*LeagueDropDown, standing.UserLeague);
    const int32_t position = IsSuperLeague ? standing.SuperLeagueRatingPosition : standing.UserRatingPosition;
    ShowPlace(position, tournament.UserPoints());
    LeagueName.Set(IsNewTournamentRatings ? String("") : TournamentHelper::GetLeagueName(standing.UserLeague));
    if (!TryLoadPrizes(tournament)) return;  // the tab is refreshed when the rewards are loaded

    const auto [rating, prizes] = GetSelectedRanking(tournament);
    if (IsLoading) return;
    RatingList->Set(user, rating ? GetRows(*rating, prizes) : List<RatingItemParameters>::New());
    NoRatingsYet.Set(rating && RatingList->Count() == 0);
    if (!_mustScrollToPlayer) return;
    _mustScrollToPlayer = false;
    ShowRow(position);
}

void TournamentPersonalRatingsContext::ShowRow(int32_t index) {
    SelectedIndex.Set(-1);  // set another value first, in case the same row is selected again
    SelectedIndex.Set(index);
}

void TournamentPersonalRatingsContext::ShowLeague(bool isSuper) {
    IsSuperLeague.Set(isSuper);
    MarkAsDirty();
}

/// Opens the player's own league and scrolls to the player. If the ranking doesn't contain the player, shows the
/// reason.
void TournamentPersonalRatingsContext::ShowUserInRating() {
    const auto user = AppModel::ReadUser();
    const TournamentInfo tournament(user, _tournament);
    if (!tournament) return;
    const auto& standing = *tournament.Standing;
    auto type = TournamentRatingType::PersonalRating;
    if (IsNewTournamentRatings) type = TournamentRatingType::GroupRating;
    if (IsSuperLeague) type = TournamentRatingType::SuperLeagueRating;
    const int32_t topCount = GetRankingSize(TournamentRewardHelper::GetRatingPrizes(tournament, type));
    const int32_t position = IsSuperLeague ? standing.SuperLeagueRatingPosition : standing.UserRatingPosition;
    if (!TournamentHelper::CheckInRatingTop(position, tournament.UserPoints(), topCount, /*isAlliance=*/false)) return;
    _mustScrollToPlayer = true;  // scroll after the ranking has been loaded
    LeagueDropDown->SetIndex(standing.UserLeague - 1);
    MarkAsDirty();
}

TournamentAllianceRatingsContext::TournamentAllianceRatingsContext() {
    LeagueDropDown->OnItemSelected.Subscribe(_onLeague);
    Search->OnSearch.Subscribe(_onSearch);
}

/// Shows the ranking of alliances in a league. If the player searches for a name, shows only the matching alliances. If
/// there is none, shows a message and all alliances again.
void TournamentAllianceRatingsContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    const int32_t id = tournament.State->PrototypeId;
    IsOwnLeagueOnly.Set(tournament.IsForFlags());  // a tournament for flags only shows the league of the own alliance
    ShowMyAllianceButton.Set(user.Alliance().HasAlliance());
    if (!ShowMyAllianceButton) IsOwnAllianceShown.Set(false);
    ShowPlace(standing.AllianceRatingPosition, standing.AllianceOverallPoints);
    LeagueName.Set(user.Alliance().HasAlliance() ? TournamentHelper::GetLeagueName(standing.AllianceLeague)
                                                 : String(""));
    FillLeagues(*LeagueDropDown, standing.AllianceLeague);
    if (!TryLoadPrizes(tournament)) return;  // the tab is refreshed when the rewards are loaded

    const int32_t league = IsOwnLeagueOnly ? standing.AllianceLeague : LeagueDropDown->Index() + 1;
    const auto prizes = AppModel::Ratings().GetTournamentAlliancePrize(id, league, IsOwnLeagueOnly);
    const auto rating = GetRating(RatingManager::GetAllianceLeagueRatingId(id, league), [&] {
        return New<GetAlliancesTournamentRatingCmd>(league, GetRankingSize(prizes), id);
    });
    if (IsLoading) return;
    const auto ownId = user.Alliance().UserAllianceId();
    const auto rows = rating ? GetRows(*rating, prizes) : List<RatingItemParameters>::New();
    NoRatingsYet.Set(rating && rows.Count() == 0);
    RatingList->Set(user, rows.Where([&](const auto& row) {
        const auto note = AppModel::AllianceNotes()[row.EntityId];
        return note && (!IsOwnAllianceShown || row.EntityId == ownId) && note->Name.ToLower().Contains(_searchedName);
    }));
    if (RatingList->Count() > 0 || _searchedName == "") return;
    ShowMessage("popups-requestReturnNothingPopup-requestIsEmpty");
    _searchedName = "";
    Search->SearchText.Set("");
    MarkAsDirty();
}

void TournamentAllianceRatingsContext::OnLeague() {
    IsOwnAllianceShown.Set(false);
    MarkAsDirty();
}

void TournamentAllianceRatingsContext::OnSearch(const String& name) {
    _searchedName = name.ToLower();
    IsOwnAllianceShown.Set(false);
    MarkAsDirty();
}

/// Shows only the player's own alliance in its league, or all alliances again. If the ranking doesn't contain the
/// player's alliance, shows the reason.
void TournamentAllianceRatingsContext::ShowMyAllianceRating() {
    const auto user = AppModel::ReadUser();
    const TournamentInfo tournament(user, _tournament);
    if (!tournament) return;
    const auto& standing = *tournament.Standing;
    const int32_t topCount =
        GetRankingSize(TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::AllianceRating));
    const bool showsOwn = !IsOwnAllianceShown;
    if (showsOwn && !TournamentHelper::CheckInRatingTop(standing.AllianceRatingPosition, standing.AllianceOverallPoints,
                                                        topCount, /*isAlliance=*/true))
        return;
    LeagueDropDown->SetIndex(standing.AllianceLeague - 1);
    _searchedName = "";
    Search->SearchText.Set("");
    IsOwnAllianceShown.Set(showsOwn);
    MarkAsDirty();
}

enum class MembersOrder : int32_t { Points = 0, Rank = 1, Level = 2, Name = 3 };

TournamentAllianceMembersRatingContext::TournamentAllianceMembersRatingContext() {
    MembersDropDown->SetLocalized({"forms-allianceMissionForm-sort-byPoint", "forms-allianceMissionForm-sort-byRank",
                                   "forms-allianceMissionForm-sort-byLevel", "forms-allianceMissionForm-sort-byName"});
    MembersDropDown->OnItemSelected.Subscribe(_refresh);
}

/// Shows how many points each member of the alliance has.
void TournamentAllianceMembersRatingContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return;
    const auto members = alliance.Membership().Members();
    const int32_t id = tournament.State->PrototypeId;
    const auto rating = GetRating(RatingManager::GetAllianceUsersRatingId(id, alliance.Id()), [&] {
        return New<GetAlliancesUsersTournamentRatingCmd>(members.Count(), id, alliance.Id());
    });
    if (IsLoading) return;

    struct Member {
        AllianceMissionRatingItemContext::Params Row;
        int32_t Level;
        String Name;
    };
    auto all = List<Member>::New();
    for (const auto& member : members) {
        const auto note = AppModel::UserNotes()[member->UserId];
        if (!note) continue;
        const auto item =
            rating && rating->Items
                ? rating->Items.FirstOrDefault([&](const auto& each) { return each->EntityId == member->UserId; })
                : nullptr;
        all.Add({{.UserId = member->UserId,
                  .Points = static_cast<double>(item ? item->Points : 0),
                  .Rank = member->RankId,
                  .IsYou = member->UserId == user.Id()},
                 note->Level, note->SectorName});
    }
    const bool hasPoints = tournament.Standing->AllianceOverallPoints > 0;
    const bool areKnown = hasPoints && all.Any([](const auto& member) { return member.Row.Points > 0; });
    NoRatingsYet.Set(!areKnown && (rating || !hasPoints));
    if (!areKnown) {
        SetPlace(0);
        ShowMyButtonVisibility.Set(false);
        return Members->Clear();
    }
    all = all.OrderByDescending([](const auto& member) { return member.Row.Points; });
    for (int32_t i = 0; i < all.Count(); ++i) all[i].Row.Place = i + 1;
    const auto own = all.FirstOrDefault([](const auto& member) { return member.Row.IsYou; });
    SetPlace(own.Row.Points > 0 ? own.Row.Place : 0);
    switch (MembersOrder{MembersDropDown->Index()}) {
    case MembersOrder::Points: break;
    case MembersOrder::Rank: all = all.OrderBy([](const auto& member) { return member.Row.Rank; }); break;
    case MembersOrder::Level: all = all.OrderByDescending(&Member::Level); break;
    case MembersOrder::Name: all = all.OrderBy(&Member::Name); break;
    }
    ShowMyButtonVisibility.Set(all.Count() > 1);
    ButtonText.SetLocalizedValue(_showsOnlyUser ? "forms-allianceMissionForm-showAll"
                                                : "forms-allianceMembersForm-showMe");
    Members->Set(
        user, all.Where([&](const auto& member) { return !_showsOnlyUser || member.Row.IsYou; }).Select(&Member::Row));
}

void TournamentAllianceMembersRatingContext::OnShowUser() {
    _showsOnlyUser = !_showsOnlyUser;
    MarkAsDirty();
}

}
