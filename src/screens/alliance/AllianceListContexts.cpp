#include "screens/alliance/AllianceListContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/input/TapGuard.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceVisitCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/RatingCommands.h"
#include "model/quests/RatingOutput.h"
#include "model/quests/RatingWinners.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/Embassy.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(AllianceListItemContext, Context,
    FIELD(AllianceNote), FIELD(InviterName), FIELD(HeaderText), FIELD(Territory), FIELD(IsInvitation),
    FIELD(ShowButtons), FIELD(HasEffects), FIELD(ShowRating), FIELD(Place), FIELD(Influence), METHOD(OnAcceptInvite),
    METHOD(OnRemoveInvite), METHOD(OnClick))
VANTREL_TYPE(AllianceListContext, Context,
    FIELD(Alliances), FIELD(ShowOverlay), FIELD(IsEmpty), FIELD(ResetVloc), FIELD(LastScrollPosition))
VANTREL_TYPE(EnterImmediatelyTabContext, AllianceListContext,
    FIELD(ShowButton), FIELD(LockJoinRandomButton), METHOD(OnEnterRandomAlliance))
VANTREL_TYPE(AlliancesDataContext, AllianceListContext,
    FIELD(SearchText), FIELD(ButtonClansShow), FIELD(IsOwnAllianceShown), METHOD(OnAllianceSearch),
    METHOD(ShowMyAllianceRating))
VANTREL_TYPE(AllianceCityItemContext, Context,
    FIELD(AllianceNote), FIELD(ClanCityName), FIELD(Distance), FIELD(Realm), FIELD(AvatarIndex), FIELD(Level),
    FIELD(IsAllianceMember), FIELD(ActionsEnable), FIELD(HasEffects), METHOD(OnAttackClick), METHOD(OnSpyClick),
    METHOD(OnReinforcementClick),
    METHOD(OnAvatarClick), METHOD(OnAllianceCityClick))
VANTREL_TYPE(CitiesTabContext, RefreshableContext,
    FIELD(CityList), FIELD(Sorting), FIELD(Filtering), FIELD(ShowOverlay), FIELD(IsEmpty), FIELD(ResetVloc),
    FIELD(LastScrollPosition))
VANTREL_TYPE(AlliancesTabContext, RefreshableContext,
    FIELD(HasUserAlliance), FIELD(CitiesListEnabled), HIDDEN(AlliancesList), HIDDEN(EnterToAlliance),
    HIDDEN(CitiesList), FIELD(Tabs))

bool AlliancesTabContext::JoinAllianceInProgress = false;

AllianceListItemContext::AllianceListItemContext() {
    AllianceNote->OnJoinCmdStarted.Subscribe(_onJoinStarted);
    AllianceNote->OnJoinCmdAborted.Subscribe(_onJoinAborted);
}

/// Shows an alliance. If it has invited the player, the row has buttons for accepting and declining the invitation.
/// Otherwise it has buttons for joining, but only if the player has no alliance. In the ranking, the row also shows the
/// alliance's place.
void AllianceListItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    AllianceNote->Set(user, params.AllianceId);
    HasEffects.Set(!user.Alliance().Tactics().GetActiveEffects(params.AllianceId).IsNullOrEmpty());
    HeaderText.Set(params.Header.IsNull() ? "" : params.Header);
    IsInvitation.Set(params.Invitation != nullptr);
    if (IsInvitation) {  // the player accepts the invitation instead of joining or sending a request
        AllianceNote->ShowJoinAllianceButton.Set(false);
        AllianceNote->ShowSendRequestButton.Set(false);
    }
    ShowButtons.Set(IsInvitation || !user.Alliance().HasAlliance());
    const auto inviter = params.Invitation ? AppModel::UserNotes()[params.Invitation->InviterUserId] : nullptr;
    InviterName.Set(inviter ? inviter->SectorName : "");
    ShowRating.Set(params.Place > 0);
    Place.Set(params.Place);
    Influence.Set(FormatHelper::Amount(static_cast<double>(params.Influence)));
    Territory.Set(AllianceInfoHelper::GetAllianceOccupiedTerritoryString(static_cast<double>(params.Territory)));
}

void AllianceListItemContext::OnAcceptInvite() {
    if (AppModel::ReadUser().Alliance().UserInAlliance())
        return ShowMessage("forms-embassy-alliance-joinNewAllianceOfOld");
    Do(New<AcceptAllianceInvitationCmd>(_params.AllianceId));
}

void AllianceListItemContext::OnRemoveInvite() { _params.OnDecline.SafeInvoke(_params.AllianceId); }

void AllianceListItemContext::OnClick() { Embassy::OpenPage(_params.AllianceId); }

void AllianceListContext::OnEnabled() {
    // The player may have sent a request on another screen, so update the buttons.
    if (_items.Count() > 0) Show(AppModel::ReadUser());
}

void AllianceListContext::Reload() {
    _receivedCount = 0;
    _items.Clear();
    ResetVloc.Set();  // scrolls the list back to its start
    IsEmpty.Set(false);
    const auto user = AppModel::ReadUser();
    // `JoinAllianceInProgress` disables the buttons for joining. Reset it once the player has an alliance. Otherwise
    // the buttons would still be disabled after the player has left this alliance.
    if (user.Alliance().HasAlliance()) AlliancesTabContext::JoinAllianceInProgress = false;
    if (ShowsInvitations(user)) AddInvitations(user);
    Show(user);
    LoadPage();
}

/// Adds the alliances that have invited the player at the top of the list.
void AllianceListContext::AddInvitations(const UserReadGuard& user) {
    const auto invitations = user.Alliance().UserAllianceInvitations();
    for (const auto& invitation : invitations)
        _items.Add({.AllianceId = invitation->AllianceId,
                    .Invitation = invitation,
                    .OnDecline = {this, &AllianceListContext::Decline}});
    // The rows show who has sent each invitation. The client may not know the names of these players yet, so request
    // them. `Show` then fills in the names.
    const auto inviterIds = invitations.Select(&UserAllianceInvitation::InviterUserId);
    if (const auto notes = GetNotesCmd::ForUnknown(inviterIds, /*allianceIds=*/nullptr))
        notes->IfOk([self = Ref(this)] { self->Show(AppModel::ReadUser()); })->Execute();
}

/// Removes the row of the declined invitation immediately. If the server refuses, loads the list again.
void AllianceListContext::Decline(int64_t allianceId) {
    _items.Remove([&](const auto& item) { return item.Invitation && item.AllianceId == allianceId; });
    Show(AppModel::ReadUser());
    IsEmpty.Set(_items.Count() == 0);
    TapGuard::IgnoreDoubleTap();
    New<DeclineAllianceInvitationCmd>(allianceId)->IfError({this, &AllianceListContext::Reload})->Execute();
}

/// Shows the rows. There is a heading above the invitations, and another one above the other alliances. If there are no
/// invitations, `HasHeaderAlone` decides whether the other alliances have a heading.
void AllianceListContext::Show(const UserReadGuard& user) {
    auto rows = _items.Items().ToList();
    for (int32_t i = 0; i < rows.Count(); ++i) {
        const bool isInvitation = rows[i].Invitation != nullptr;
        const bool isFirstOfGroup = i == 0 || (rows[i - 1].Invitation != nullptr) != isInvitation;
        if (!isFirstOfGroup) continue;
        if (isInvitation || i > 0 || HasHeaderAlone())
            rows[i].Header = Localized(isInvitation ? "forms-embassyForm-invitationsGroupHeader" : HeaderKey());
    }
    Alliances->Set(user, rows);
}

template <class TCmd, class Take>
void AllianceListContext::Load(const Ref<TCmd>& cmd, Take addRows) {
    const int32_t receivedBefore = _receivedCount, rowsBefore = _items.Count();
    const auto onAnswer = [=, this](const Ref<TCmd>& done) {
        if (const auto& output = done->Response()->Output()) addRows(output);
        const bool mayHaveMore = _receivedCount - receivedBefore >= PageSize;
        return mayHaveMore;
    };
    _items.Load(this, cmd, onAnswer, /*whenOver=*/[=, this] {
        // Usually, the player scrolls down to load the next page. If `addRows` has left out the whole page, there is
        // nothing new to scroll to. So load the next page immediately.
        if (_receivedCount > receivedBefore && _items.Count() == rowsBefore) LoadPage();
    });
}

void AllianceListContext::Add(const Items& newItems, int32_t receivedCount) {
    _receivedCount += receivedCount;
    for (auto item : newItems) {
        item.OnJoin = {this, &AllianceListContext::OnJoin};
        _items.Add(item);
    }
    Show(AppModel::ReadUser());
    IsEmpty.Set(_items.Count() == 0);
    if (AlliancesTabContext::JoinAllianceInProgress) OnJoin(/*isJoining=*/true);  // disable the new buttons too
}

void AllianceListContext::OnJoin(bool isJoining) {
    AlliancesTabContext::JoinAllianceInProgress = isJoining;
    for (int32_t i = 0; i < Alliances->Count(); ++i) (*Alliances)[i]->LockJoining(isJoining);
}

void AllianceListContext::OnScrolled() {
    if (Enabled() && LastScrollPosition > 0) LoadPage();
}

void EnterImmediatelyTabContext::OnJoin(bool isJoining) {
    AllianceListContext::OnJoin(isJoining);
    LockJoinRandomButton.Set(isJoining);
}

static constexpr int32_t MinimumLevelForRandomAlliance = 5;

/// Returns true if the tab `EnterToAlliance` lists this alliance below the invitations. New members start in the
/// academy of an alliance. If it has free places, the player can join immediately, so the alliance is listed. An
/// alliance to which the player has sent a request is listed too.
static bool IsListed(const UserReadGuard& user, const AllianceSearchItem& item) {
    const auto isFromAlliance = [&](const auto& each) { return each->AllianceId == item.AllianceId; };
    if (user.Alliance().UserAllianceInvitations().Any(isFromAlliance)) return false;  // already listed at the top
    // `AllianceNotes` contains the names and emblems of alliances. Without them, the list can't show the alliance.
    if (!AppModel::AllianceNotes().Contains(item.AllianceId)) return false;
    const bool hasFreePlaces = item.AcademyEnabled && item.AcademyVacanciesCount > 0;
    return hasFreePlaces || user.Alliance().UserAllianceRequests().Any(isFromAlliance);
}

/// Loads the next alliances that the player can join immediately, and those to which the player has sent a request. If
/// the list isn't empty and the player's level is high enough, also shows a button that lets the server choose an
/// alliance.
void EnterImmediatelyTabContext::LoadPage() {
    const int32_t level = AppModel::ReadUser().Experience().Level();
    const auto language = AppModel::GetCurrentLanguage();
    Load(New<FindAppropriateAlliancesCmd>(level, language, _receivedCount, PageSize, /*strictSearch=*/false),
         [this, level](const Ref<FindAppropriateAlliancesOutput>& found) {
             if (!found->AllianceSearchItems) return;
             auto newItems = Items::New();
             const auto user = AppModel::ReadUser();
             for (const auto& item : found->AllianceSearchItems)
                 if (IsListed(user, *item)) newItems.Add({.AllianceId = item->AllianceId});
             Add(newItems, found->AllianceSearchItems.Count());
             ShowButton.Set(Alliances->Count() > 0 && level >= MinimumLevelForRandomAlliance &&
                            level >= StaticData::Current()->AllianceData->MinimumMemberLevel);
             LockJoinRandomButton.Set(AlliancesTabContext::JoinAllianceInProgress);
         });
}

/// Lets the server choose an alliance, which the player joins. If the server doesn't find one immediately, it continues
/// the search and informs the player later. The player can't join another alliance during the search, so the buttons
/// for joining are disabled. If the command fails, they are enabled again.
void EnterImmediatelyTabContext::OnEnterRandomAlliance() {
    if (AppModel::ReadUser().Experience().Level() < MinimumLevelForRandomAlliance)
        return ShowMessage("Alliance_IncorrectLevelToJoinAcademy");
    const auto setJoining = [self = Ref(this)](bool isJoining) {
        self->OnJoin(isJoining);
        self->ShowButton.Set(!isJoining);
    };
    const auto join = New<AllianceJoinRandomAcademyCmd>()->IfError([setJoining] { setJoining(false); });
    join->IfOk([](const Ref<AllianceJoinRandomAcademyCmd>& done) {
        const auto& found = done->Response()->Value;
        ShowMessage(found && found->AllianceId ? "forms-bank-trigger-JoinedAlliance"
                                               : "forms-embassyForm-searchingForAcademyInProgress");
    });
    const bool hasStarted = Do(join);
    if (hasStarted) setJoining(true);
}

bool AlliancesDataContext::ShowsInvitations(const UserReadGuard& user) const {
    return _screen == Screen::Embassy && _search == "" && !IsOwnAllianceShown && user.Alliance().HasAlliance();
}

void AlliancesDataContext::OnAllianceSearch() {
    const String text = SearchText.Value().Trim().ToLower();
    if (text == _search && !IsOwnAllianceShown) return;
    IsOwnAllianceShown.Set(false);
    _search = text;
    _lastId = 0;
    Reload();
}

void AlliancesDataContext::ShowMyAllianceRating() {
    SearchText.Set("");
    _search = "";
    IsOwnAllianceShown.Set(!IsOwnAllianceShown);
    Reload();
}

/// Loads the next page of the list. The list contains the whole ranking, only the player's own alliance, or the results
/// of a search.
void AlliancesDataContext::LoadPage() {
    if (_receivedCount == 0) _lastId = 0;
    const auto ownAllianceId = AppModel::ReadUser().Alliance().UserAllianceId();
    ButtonClansShow.Set(ownAllianceId.has_value());  // the button that shows only the player's alliance
    if (!ownAllianceId) IsOwnAllianceShown.Set(false);
    const auto addFound = [this](const Ref<RatingOutput>& found) {
        const auto getRating = [&](RatingType type) {
            return found->Tops ? found->Tops.GetValueOrDefault(type) : nullptr;
        };
        AddPage(getRating(RatingType::AllianceInfluence), getRating(RatingType::AlliancePureTerritory));
    };
    if (IsOwnAllianceShown && ownAllianceId)
        return Load(New<FindAllianceRatingCmd>(*ownAllianceId, /*count=*/1), addFound);
    if (_search != "")
        return Load(New<FindAlliancesRatingCmd>(_search, _receivedCount, PageSize),
                    [this, addFound](const Ref<RatingOutput>& found) {
                        addFound(found);
                        if (Alliances->Count() == 0) ShowMessage("popups-requestReturnNothingPopup-requestIsEmpty");
                    });
    LoadRanking();
}

/// Loads the next page of the ranking of all alliances. In the answer, `TopItems` contains the influence of each
/// alliance, and `AdditionalItems` contains its territory.
void AlliancesDataContext::LoadRanking() {
    // The command requests the alliances from `_lastId` on. This is the last alliance of the previous page, so it is
    // already shown. Skip it. On the first page, `_lastId` is 0, and there is nothing to skip.
    const int32_t skippedCount = _lastId ? 1 : 0;
    Load(New<GetRatingTopCmd>(RatingType::AllianceInfluence, RatingPeriod::AllTime, _lastId, /*points=*/0, skippedCount,
                              PageSize),
         [this](const Ref<GetRatingTopOutput>& found) {
             if (found->TopItems)
                 AddPage(New<RatingTop>(found->TopItems, /*startPosition=*/_receivedCount),
                         New<RatingTop>(found->AdditionalItems, /*startPosition=*/0));
         });
}

/// Adds the alliances of a page to the list, each with its place, its influence and its territory. The server sends two
/// lists: `influence` is sorted by place, and `territory` only provides the territory of the same alliances.
void AlliancesDataContext::AddPage(const Ref<RatingTop>& influence, const Ref<RatingTop>& territory) {
    auto newItems = Items::New();
    const auto items = influence && influence->Items ? influence->Items : List<Ref<const RatingItem>>::New();
    for (int32_t i = 0; i < items.Count(); ++i) {
        const auto& item = *items[i];
        // `Points` is the influence. Skip alliances with a negative influence. Also skip alliances that aren't in
        // `AllianceNotes`, because the client doesn't know their names.
        if (item.Points < 0 || !AppModel::AllianceNotes().Contains(item.EntityId)) continue;
        const auto territoryItem =
            territory && territory->Items
                ? territory->Items.FirstOrDefault([&](const auto& each) { return each->EntityId == item.EntityId; })
                : nullptr;
        // Alliances with consecutive places need only the place of the first one (`StartPosition`). The results of a
        // search aren't consecutive, so `ItemPositions` contains the place of each alliance. Both count from 0.
        const bool hasExplicitPlaces = influence->ItemPositions && i < influence->ItemPositions.Count();
        newItems.Add({.AllianceId = item.EntityId,
                      .Place = (hasExplicitPlaces ? influence->ItemPositions[i] : influence->StartPosition + i) + 1,
                      .Influence = item.Points,
                      .Territory = territoryItem ? territoryItem->Points : 0});
    }
    if (items.Count() > 0) _lastId = items.Last()->EntityId;
    Add(newItems, items.Count());
}

void AllianceCityItemContext::Set(const UserReadGuard& user, const Ref<CitySearchItem>& city) {
    Show(user, city->AllianceId, city->CityId, city->CityMapPos);
    Realm.Set(FormatHelper::FormatNumber(RoundHalfToEven(city->Influence)));
}

void AllianceCityItemContext::Set(const UserReadGuard& user, int64_t allianceId) {
    const auto cityId = GetCityLocationId(AppModel::AllianceNotes()[allianceId]).value_or(0);
    const auto city = AppModel::LocationNotes()[cityId];
    Show(user, allianceId, cityId, city ? city->MapPos : nullptr);
}

/// Shows the city of an alliance and its distance from the player's base.
void AllianceCityItemContext::Show(const UserReadGuard& user, int64_t allianceId, int64_t cityId,
                                   const Ref<const MapPos>& pos) {
    _allianceId = allianceId;
    _cityId = cityId;
    AllianceNote->Set(user, _allianceId);
    IsAllianceMember.Set(user.Alliance().UserAllianceId() == _allianceId);
    HasEffects.Set(!user.Alliance().Tactics().GetActiveEffects(_allianceId).IsNullOrEmpty());
    const auto note = AppModel::LocationNotes()[_cityId];
    ActionsEnable.Set(note && !user.Alliance().DeletionInProgress() &&
                      AllianceCityHelper::CanSendTroopsTo(user, *note));
    ClanCityName.Set(note ? note->Name : String(""));
    Level.Set(note ? note->Level() : 0);
    AvatarIndex.Set(note ? AllianceCityHelper::GetCityStateIndex(user, note) : 0);
    if (user.MapPos() && pos)
        Distance.Set(MapHelper::GetDistanceString(*user.MapPos(), *pos));
    else
        Distance.Set("");
}

/// Opens the screen for sending troops to the city of an alliance. If the player may not send troops there, shows a
/// message with the reason instead.
static void SendTo(int64_t cityId, int64_t allianceId, TroopsOrderId order) {
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    TroopsSendingHelper::ChecksInfo info{
        .CityNote = AppModel::LocationNotes()[cityId], .SectorNote = {}, .CheckList = {}, .AllianceId = allianceId};
    // The player must be in an alliance that has a city, and must have completed the trial period for new members. New
    // cities are protected for some time: they can't be attacked, and their alliances can't attack other cities. The
    // alliance of the target must not be about to be dissolved.
    using Checks = TroopsSendingHelper::Checks;
    info.CheckList = {Checks::UserInAlliance, Checks::IsTrial,    Checks::HasAllianceCity,
                      Checks::IsUserBeginner, Checks::IsBeginner, Checks::IsAllianceDissolving};
    TroopsSendingHelper::CheckAndRun(info, [cityId, order] {
        LocationsHelper::Send(LocationNoteManager::TargetIdOf(cityId), TroopsFilterCategories::ThisUserAll, order);
    });
}

void AllianceCityItemContext::OnAttackClick() {
    AllianceFlagsHelper::ValidateAttack(
        _cityId, [city = _cityId, alliance = _allianceId] { SendTo(city, alliance, TroopsOrderId::Attack); });
}
void AllianceCityItemContext::OnSpyClick() {
    AllianceFlagsHelper::ValidateIntelligence(
        _cityId, [city = _cityId, alliance = _allianceId] { SendTo(city, alliance, TroopsOrderId::Intelligence); });
}
void AllianceCityItemContext::OnReinforcementClick() { SendTo(_cityId, _allianceId, TroopsOrderId::Reinforcement); }
void AllianceCityItemContext::OnAvatarClick() { Embassy::OpenPage(_allianceId); }

void AllianceCityItemContext::OnAllianceCityClick() {
    const auto note = AppModel::LocationNotes()[_cityId];
    if (note && note->MapPos)
        MainSceneManager::OfferToGo("controls-allianceCityAvatarTemplate-goToMapAlert", MapPosStruct(*note->MapPos));
}

CitiesTabContext::CitiesTabContext() {
    Sorting->OnItemSelected.Subscribe(_reload);
    Filtering->OnItemSelected.Subscribe(_reload);
    LastScrollPosition.OnChange.Subscribe(_loadPage);
}

void CitiesTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
}

/// Shows the loaded cities. The player can send troops to them only if the player's own alliance has a city. The client
/// may learn of this city only after it has loaded the list.
void CitiesTabContext::Refresh(const UserReadGuard& user) { CityList->Set(user, _cities.Items()); }

/// The player can choose another level and another order.
void CitiesTabContext::LoadCities() {
    const auto& configuration = StaticData::Current()->AllianceCityData;
    if (!configuration) return;
    Sorting->SetLocalized({"forms-EmbassyForm-AlliancesList-tabCities-dropDownSorting-Distance",
                           "forms-EmbassyForm-AlliancesList-tabCities-dropDownSorting-Realm"});
    auto levels = List<String>::New();
    for (int32_t level = 0; level <= (configuration->CityLevelInfos ? configuration->CityLevelInfos.Count() : 0);
         ++level)
        levels.Add(Localized("forms-EmbassyForm-AlliancesList-tabCities-dropDownFiltering-CityLevel", level));
    // Select the level of the city of the player's alliance, or `DefaultCityLevel` if there is no city. `levels` starts
    // with level 0, so the level is also the index.
    const int32_t ownCityLevel = AppModel::ReadUser().Alliance().City().Level();
    Filtering->Set(levels, ownCityLevel ? ownCityLevel : configuration->DefaultCityLevel);
    Reload();
}

void CitiesTabContext::Reload() {
    _cities.Clear();
    CityList->Clear();
    IsEmpty.Set(false);
    ResetVloc.Set();  // scrolls the list back to its start
    LoadPage();
}

/// Loads the next cities with the selected level in the selected order.
void CitiesTabContext::LoadPage() {
    constexpr int32_t PageSize = 50;
    const auto order = OrderTypeId{Sorting->Index()};
    const int32_t level = Filtering->Index();
    const bool isDescending = order == OrderTypeId::Influence;  // the nearest cities or the largest influence first
    const auto cmd = New<AllianceCitySearchCmd>(level, order, isDescending, _cities.Count(), PageSize);
    _cities.Load(this, cmd, [this](const Ref<AllianceCitySearchCmd>& done) {
        const auto& found = done->Response()->Output();
        if (!found) return false;
        _cities.AddRange(found->CitySearchItems);
        MarkAsDirty();
        IsEmpty.Set(_cities.Count() == 0);
        // `LastIndex` is the index of the last city in the whole search result, not only on this page. Indexes start at
        // 0. If `LastIndex` is 59, for example, the list is complete when it contains 60 cities.
        const bool isFullPage = found->CitySearchItems && found->CitySearchItems.Count() >= PageSize;
        const bool isLastPage = _cities.Count() > found->LastIndex;
        return isFullPage && !isLastPage;
    });
}

AlliancesTabContext::AlliancesTabContext() {
    const Action<> load{this, &AlliancesTabContext::LoadTab};
    Tabs->InitWithTabs(List<TabItem>{{AlliancesList, load}, {EnterToAlliance, load}, {CitiesList, load}});
}

void AlliancesTabContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// Loads the selected list again if the player has joined or left an alliance. A player with an alliance can't see the
/// tab for joining one.
void AlliancesTabContext::Refresh(const UserReadGuard& user) {
    // The rows have buttons for joining an alliance, but only for players without an alliance. So load the rows again
    // when the player has joined or left one.
    const bool hasJoinedOrLeft = HasUserAlliance.Set(user.Alliance().HasAlliance());
    if (hasJoinedOrLeft) _needsReload = true;
    if (HasUserAlliance && Tabs->Index() == static_cast<int32_t>(AlliancesTab::EnterToAlliance)) {
        Tabs->SetTab(AlliancesTab::AlliancesList);
        _needsReload = false;  // `SetTab` already loads the other tab
    }
    CitiesListEnabled.Set(Features()->CitySearchEnabled);
    // While the alliance that the player has joined is being loaded, the buttons for joining stay disabled.
    if (!user.Alliance().IsLoading()) JoinAllianceInProgress = false;
    if (_needsReload) {
        _needsReload = false;
        LoadTab();
    }
}

void AlliancesTabContext::Reload() {
    _needsReload = true;
    MarkAsDirty();
}

void AlliancesTabContext::LoadTab() {
    switch (AlliancesTab{Tabs->Index()}) {
    case AlliancesTab::AlliancesList: return AlliancesList->Reload();
    case AlliancesTab::EnterToAlliance: return EnterToAlliance->Reload();
    case AlliancesTab::CitiesList: return CitiesList->LoadCities();
    }
}

}
