#include "screens/tournaments/FlagsTournamentContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsCommands.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/NoteCommands.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/rules/AllianceCityHelper.h"
#include "screens/rules/AllianceFlagsHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/AllianceSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

#define VANTREL_TOURNAMENT_TYPE(Type, Base, ...) \
    VANTREL_TYPE(Type, Base, "Assets.Mobile.ViewModel.Base.Forms.Tournaments." #Type, __VA_ARGS__)
VANTREL_TOURNAMENT_TYPE(AllianceEffectItemContext, SimpleContext, FIELD(Name), FIELD(Value))
VANTREL_TOURNAMENT_TYPE(FlagPointsWeightItemContext, SimpleContext, FIELD(Name), FIELD(Value))
VANTREL_TOURNAMENT_TYPE(AllianceFlagRequirmentContext, SimpleContext, FIELD(BonusPercentText), FIELD(DefenseItemAmount),
    FIELD(IsFlagPresentInCastle), METHOD(OnClick))
VANTREL_TOURNAMENT_TYPE(FlagsTournamentInfoContext, TournamentTabContext, FIELD(TournamentTitle), FIELD(GeneralInfoText),
    FIELD(IsCompleted), FIELD(Duration), FIELD(FlagCollectionRequirment), FIELD(AllianceFlagRequirment), FIELD(RatingRewards),
    FIELD(Effects),
    FIELD(EffectPlacesText), FIELD(FlagPoints), FIELD(CompletedInfo))
VANTREL_TOURNAMENT_TYPE(AllianceFlagsItemContext, SimpleContext, FIELD(AllianceCityInfo), FIELD(EarnedPointsValue),
    FIELD(FlagPointsWeight), FIELD(CapturedFlagsList), FIELD(CooloffTime), FIELD(CanReturn), METHOD(OnReturnFlagClick))
VANTREL_TOURNAMENT_TYPE(TournamentFlagsTabContext, TournamentTabContext, FIELD(TabIndex), FIELD(Alliances), FIELD(CapturedFlags),
    FIELD(OwnFlag), FIELD(AlliancesLeagueDropDown), FIELD(AlliancesOrderDropDown), FIELD(TestSearch), FIELD(IsLoading),
    FIELD(LastScrollPosition), FIELD(HasNoCaptured))
VANTREL_TOURNAMENT_TYPE(AnotherClanFlagsContext, FormContextBase, FIELD(Flags), FIELD(IsEmpty))
VANTREL_TOURNAMENT_TYPE(FlagsTournamentContext, FormContextBase, FIELD(Tabs))

template <class... Args>
static String Text(const char* key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

void AllianceEffectItemContext::Set(const Ref<const AllianceTacticsEffectType>& type) {
    const auto& data = *StaticData::Current()->AllianceData->TacticsData;
    const bool isBuff = type->ApplyingType == AllianceEffectApplyingType::Buff;
    const int32_t total = std::abs(type->Value * (isBuff ? data.BuffsOfSameTypeTotal : data.DebuffsOfSameTypeTotal));
    const String value = (isBuff ? String("+{0}") : String("-{0}")) +
                         (type->BonusType == AllianceEffectBonusType::ExtraDailyRobberies ? "" : " %");
    Name.Set(LocalizedText::TextOf(type->Name));
    Value.SetFormat(value, total);
}

void FlagPointsWeightItemContext::Set(const Params& params) {
    Name.SetLocalizedValue("forms-flagsTournament-flagOfKind", params.FlagWeightCategoryId + 1);
    Value.Set(vantrel::ToString(params.Value));
}

void AllianceFlagRequirmentContext::Set(const UserReadGuard& user) {
    const auto& settings = *AppModel::Settings().Features()->AllianceCityFlag;
    IsFlagPresentInCastle.Set(user.Alliance().City().IsAllianceFlagInCity());
    BonusPercentText.SetLocalizedValue(IsFlagPresentInCastle ? "forms-tournament-bonusForflagInCastle"
                                                             : "forms-tournament-bonusForFlagOutOfCastle",
                                       settings.OwnFlagKeepingBonusPercent);
    DefenseItemAmount.Set(settings.KeepingOwnFlagBonuses ? settings.KeepingOwnFlagBonuses->BuffsCount : 0);
}

void AllianceFlagRequirmentContext::OnClick() {
    if (!IsFlagPresentInCastle) return OnShowFlag.Raise();
    if (AppModel::ReadUserOrUseCurrent().Alliance().UserIsTrial())
        AppViewModel::Dialogs()->OpenMessageBox(Text("forms-embassy-goToAllianceCity-userIsTrial"));
    else
        AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm, New<AllianceCityInfoState>());
}

/// Up to which places alliances win effects, and how many of them protection.
static String GetEffectPlaces(const Ref<const BonusScale>& prizes) {
    int32_t places = 0, protectedPlaces = 0;
    if (prizes && !prizes->IsEmpty())
        for (const auto& [place, list] : prizes->Items) {
            const auto given = OrEmpty(list).Where([](const auto& prize) { return prize && prize->AllianceTacticsBonuses; });
            if (given.Count() > 0) places = std::max(places, static_cast<int32_t>(place));
            if (given.Any([](const auto& prize) { return prize->AllianceTacticsBonuses->MaxDebuffsNumber.has_value(); }))
                protectedPlaces = std::max(protectedPlaces, static_cast<int32_t>(place));
        }
    if (places == 0) return "";
    return protectedPlaces > 0 ? Text("forms-flagsTournament-effectAndProtectionPlaces", places, protectedPlaces)
                               : Text("forms-flagsTournament-effectPlaces", places);
}

void FlagsTournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    TournamentTitle.Set(LocalizedText::TextOf(quest->Name));
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues);
    KnowsPrizes(tournament);
    if (IsCompleted) return CompletedInfo->Set(user, tournament);

    GeneralInfoText.Set(TournamentHelper::GetExplanation(TournamentStatsType::AllianceCityFlags));
    AllianceFlagRequirment->Set(user);
    FlagCollectionRequirment->Set({.StatisticsType = TournamentStatsType::AllianceCityFlags,
                                   .CollectedPoints = static_cast<int64_t>(user.Alliance().Tactics().GetOwnTournamentPoints(state->PrototypeId)),
                                   .ShowFlags = [self = this] { self->OnOpenFlagsTab.Raise(TournamentFlagsTab::OtherAlliancesFlags); }});
    auto rewards = List<TournamentRatingsTrophyGroupContext::Params>::New();
    const auto prizes = TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::AllianceRating);
    if (prizes && !prizes->IsEmpty())
        for (const int64_t last : prizes->Items.Keys().OrderBy([](int64_t place) { return place; })) {
            const auto place = static_cast<int32_t>(last);
            if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, place))
                rewards.Add({place, prize, Text("forms-tournament-rating-upToPlace", place)});
        }
    RatingRewards->Set(user, rewards);
    const auto& effects = StaticData::Current()->AllianceData->TacticsData;
    Effects->Set(effects ? effects->AllianceEffectTypes : nullptr);
    EffectPlacesText.Set(GetEffectPlaces(prizes));
    auto weights = List<FlagPointsWeightItemContext::Params>::New();
    for (const int32_t weight : OrEmpty(AllianceTacticsWrapperReadOnly::GetUniqueAllianceFlagWeights()))
        weights.Add({weights.Count(), weight});
    FlagPoints->Set(weights);
}

void AllianceFlagsItemContext::Set(const UserReadGuard& user, const Params& params) {
    using Tactics = AllianceTacticsWrapperReadOnly;
    _params = params;
    const auto& tactics = user.Alliance().Tactics();
    const auto city = AllianceCityHelper::Find(AppModel::AllianceNotes()[params.AllianceId]);
    AllianceCityInfo->Set(user, params.AllianceId);
    auto league = params.League;  // from 1 on, where these functions count from 0
    if (!league && city && city->CityInfo) league = city->CityInfo->GetLeagueByTournamentId(params.TournamentId);
    if (league) --*league;
    const int32_t kind = league              ? Tactics::GetFlagCategoryByLeagueId(*league)
                         : params.FlagPoints ? Tactics::GetFlagCategoryByPoints(*params.FlagPoints)
                                             : 0;
    FlagPointsWeight.Set(vantrel::ToString(params.FlagPoints.value_or(Tactics::GetFlagPointsWeightByCategoryId(kind))));
    const double points = params.AllianceId == user.Alliance().UserAllianceId() ? tactics.GetOwnTournamentPoints(params.TournamentId)
                          : league                                              ? tactics.GetTournamentPoints(city, league)
                                                                                : 0;
    EarnedPointsValue.Set(FormatHelper::FormatNumber(points, 1000));
    CapturedFlagsList->Set(AllianceFlagsHelper::CountFlags(user, city, params.TournamentId, kind).Select([](const auto& flags) {
        return FlagPointsWeightItemContext::Params{flags.Kind, flags.Count};
    }));
    CooloffTime->Set(city ? tactics.GetCooloffExpiration(city) : std::nullopt);
    CanReturn.Set(params.IsCaptured);
}

void AllianceFlagsItemContext::OnReturnFlagClick() {
    const auto& note = AllianceCityInfo->AllianceNote->Note();
    const auto own = AppModel::ReadUserOrUseCurrent().Alliance().City().Id();
    if (!own || !note || !note->AllianceCityId) return;
    Ask(Text("forms-flagsTournament-flagsTab-returnFlag-alertMessage"),
        New<ReturnAllianceFlagToOwnerCmd>(_params.TournamentId, *note->AllianceCityId, *own),
        [] { AppViewModel::Dialogs()->OpenMessageBox(Text("forms-flagsTournament-flagsTab-returnFlag-infoMessage")); });
}

TournamentFlagsTabContext::TournamentFlagsTabContext() {
    LastScrollPosition.OnChange.Subscribe(_loadPage);
    AlliancesLeagueDropDown->OnItemSelected.Subscribe(_reload);
    AlliancesOrderDropDown->OnItemSelected.Subscribe(_onOrder);
    TestSearch->OnSearch.Subscribe(_onSearch);
}

void TournamentFlagsTabContext::Initialize(const UserReadGuard&) {
    AlliancesLeagueDropDown->Set(List<String>{"forms-tournament-allianceFlags-filter-allianceLeague-ownLeague",
                                              "forms-tournament-allianceFlags-filter-allianceLeague-allLeagues"},
                                 0, true);
    AlliancesOrderDropDown->Set(List<String>{"forms-tournament-allianceFlags-filter-alliancesOrder-orderByPoints",
                                             "forms-tournament-allianceFlags-filter-alliancesOrder-orderByFlagsAmount"},
                                0, true);
}

void TournamentFlagsTabContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);
    _alliances.Clear();
    _league = 0;
    _last.reset();
    _hasOwnNotes = false;
}

void TournamentFlagsTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    _tournamentId = tournament.State->PrototypeId;
    _ownLeague = std::clamp(tournament.Standing->AllianceLeague, 1, RatingManager::LeaguesCount);
    ShowOwn(user, _tournamentId);
    ShowOthers(user);
    if (_alliances.Count() < PageSize) LoadPage();
}

void TournamentFlagsTabContext::ShowOthers(const UserReadGuard& user) {
    const bool byFlags = AlliancesOrderDropDown->Index() == 1;
    const auto& tactics = user.Alliance().Tactics();
    Alliances->Set(user, _alliances.Items().OrderByDescending([&](const auto& row) {
        return byFlags ? static_cast<int64_t>(tactics.GetFlagsAmount(row.AllianceId)) : row.RatingPoints;
    }));
}

void TournamentFlagsTabContext::Reload() {
    _alliances.Clear();
    _league = 0;
    _last.reset();
    Alliances->Clear();
    LastScrollPosition.Set(0);  // the view may come to the same row again
    LoadPage();
}

void TournamentFlagsTabContext::ShowOwn(const UserReadGuard& user, int32_t tournamentId) {
    const auto& alliance = user.Alliance();
    const auto own = alliance.UserAllianceId();
    auto captured = Rows::New();
    for (const auto& flag : alliance.City().TournamentFlags().OrderByDescending([](const auto& each) { return each->Points; }))
        if (flag->TournamentId == tournamentId && flag->OwnerAllianceId != own)
            captured.Add({.AllianceId = flag->OwnerAllianceId, .FlagPoints = static_cast<int32_t>(flag->Points), .TournamentId = tournamentId, .IsCaptured = true});
    const auto place = alliance.City().TournamentFlagsLocations().FirstOrDefault(
        [&](const auto& each) { return each->TournamentId == tournamentId; });
    const auto holder = place ? place->CurrentLocationAllianceId : own.value_or(0);
    if (!std::exchange(_hasOwnNotes, true)) {
        auto ids = captured.Select([](const auto& row) { return row.AllianceId; });
        ids.Add(holder);
        LoadNotes(ids);
    }
    CapturedFlags->Set(user, captured);
    HasNoCaptured.Set(own && captured.Count() == 0);
    OwnFlag->Set(user, own ? Rows{{.AllianceId = holder, .League = _ownLeague, .TournamentId = tournamentId}} : Rows::New());
}

void TournamentFlagsTabContext::LoadPage() {
    if (_tournamentId == 0) return;
    if (_league == 0) _league = ShowsOwnLeagueOnly() ? _ownLeague : 1;
    const auto take = [this](const Ref<GetNextPageAlliancesInTournamentRatingCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        const auto page = output && output->TopItems ? output->TopItems : List<Ref<const RatingItem>>::New();
        for (const auto& item : page) {
            const auto note = AppModel::AllianceNotes()[item->EntityId];
            if (note && !note->DeletionTime)
                _alliances.Add({.AllianceId = item->EntityId,
                                .League = _league,
                                .TournamentId = _tournamentId,
                                .RatingPoints = item->Points});
        }
        LoadNotes(page.Select([](const auto& item) { return item->EntityId; }));
        _last = page.Count() == PageSize ? std::optional(static_cast<int32_t>(page.Last()->EntityId)) : std::nullopt;
        return _last || (!ShowsOwnLeagueOnly() && _league++ != RatingManager::LeaguesCount);
    };
    _alliances.Load(this, New<GetNextPageAlliancesInTournamentRatingCmd>(_tournamentId, _last, _league, PageSize,
                                                                        AllianceRatingDirection::Next), take);
}

void TournamentFlagsTabContext::OnSearchByName(const String& name) {
    if (name == "") return Reload();
    const auto league = ShowsOwnLeagueOnly() ? std::optional(_ownLeague) : std::nullopt;
    _alliances.Clear();
    _alliances.Load(this, New<FindAllianceInTournamentByNameCmd>(name, _tournamentId, league),
                    [this](const Ref<FindAllianceInTournamentByNameCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        if (!output || output->AllianceIdToLeague.IsNullOrEmpty()) {
            AppViewModel::Dialogs()->OpenMessageBox(Text("popups-requestReturnNothingPopup-requestIsEmpty"));
            Reload();
            return true;
        }
        for (const auto& [id, league] : output->AllianceIdToLeague)
            _alliances.Add({.AllianceId = id, .League = league, .TournamentId = _tournamentId});
        LoadNotes(output->AllianceIdToLeague.Keys().ToList());
        return false;
    });
}

void TournamentFlagsTabContext::LoadNotes(const List<int64_t>& allianceIds) {
    AllianceCityHelper::FetchNotes(allianceIds, [self = Ref(this)] { self->MarkAsDirty(); });
}

void AnotherClanFlagsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-anotherClanFlags-title");
    HelpText.SetLocalizedValue("forms-anotherClanFlags-helperText");
}

void AnotherClanFlagsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    if (const auto city = GetCityLocationId(AppModel::AllianceNotes()[NotEmptyState()->AllianceId]))
        Subscriber.Enable(AppModel::LocationNotes().NoteChanged, *city);
}

void AnotherClanFlagsContext::Refresh(const UserReadGuard& user) {
    const auto city = AllianceCityHelper::Find(AppModel::AllianceNotes()[NotEmptyState()->AllianceId]);
    const auto tournamentId = user.Alliance().Tactics().GetActiveTournamentPrototypeId();
    auto rows = List<AllianceFlagsItemContext::Params>::New();
    if (tournamentId && city && city->CityInfo && city->CityInfo->TournamentFlags)
        for (const auto& flag : city->CityInfo->TournamentFlags)
            if (flag->TournamentId == *tournamentId)
                rows.Add({.AllianceId = flag->OwnerAllianceId, .FlagPoints = static_cast<int32_t>(flag->Points), .TournamentId = *tournamentId});
    // The most valuable first; of equal ones the player's own last.
    const auto own = user.Alliance().UserAllianceId();
    rows.Sort([&](const auto& a, const auto& b) {
        return std::tuple(*b.FlagPoints, a.AllianceId == own) < std::tuple(*a.FlagPoints, b.AllianceId == own);
    });
    Flags->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    if (rows.Count() > 0 && !std::exchange(_areNotesFetched, true))
        AllianceCityHelper::FetchNotes(rows.Select([](const auto& row) { return row.AllianceId; }), [self = Ref(this)] { self->MarkAsDirty(); });
}

FlagsTournamentContext::FlagsTournamentContext() {
    Tabs->InitWithTabs({_info, _flags, _rating});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
    _info->OnOpenFlagsTab.Subscribe(_onOpenFlags);
    _flags->TabIndex.OnChange.Subscribe(_onFlagsTabChanged);
}

void FlagsTournamentContext::OnOpenFlags(TournamentFlagsTab tab) {
    _flags->TabIndex.Set(static_cast<int32_t>(tab));
    Tabs->SetTab(static_cast<int32_t>(FlagsTournamentTab::FlagsInfo));
}

void FlagsTournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    if (!tournament || !tournament.IsForFlags()) return Close();
    TitleText.Set(LocalizedText::TextOf(tournament.Quest->Name));
    HelpText.SetLocalizedValue("controls-formHelper-tournamentForm-allianceCityFlags");
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    _flags->TabIndex.Set(static_cast<int32_t>(CurrentState->FlagsTabToOpen));
    Tabs->SetTab(static_cast<int32_t>(CurrentState->TabToOpen));
}

}
