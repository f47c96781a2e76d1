#include "screens/tournaments/FlagsTournamentContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsCommands.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/NoteCommands.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/AllianceSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

#define VANTREL_TOURNAMENT_TYPE(Type, Base, ...) \
    VANTREL_TYPE(Type, Base, "Assets.Mobile.ViewModel.Base.Forms.Tournaments." #Type, __VA_ARGS__)
VANTREL_TOURNAMENT_TYPE(AllianceEffectItemContext, SimpleContext, FIELD(Name), FIELD(Value))
VANTREL_TOURNAMENT_TYPE(FlagsTournamentInfoContext, TournamentTabContext, FIELD(TournamentTitle), FIELD(GeneralInfoText),
    FIELD(BonusPercentText), FIELD(IsCompleted), FIELD(Duration), FIELD(FlagCollectionRequirment), FIELD(RatingRewards), FIELD(Effects),
    FIELD(CompletedInfo))
VANTREL_TOURNAMENT_TYPE(AllianceFlagsItemContext, SimpleContext, FIELD(AllianceNote), FIELD(Points), FIELD(FlagsCount), FIELD(CooloffTime),
    FIELD(HasCity), FIELD(CanReturn), METHOD(OnClick), METHOD(OnGoToCity), METHOD(OnReturnFlagClick))
VANTREL_TOURNAMENT_TYPE(TournamentFlagsTabContext, TournamentTabContext, FIELD(TabIndex), FIELD(Alliances), FIELD(CapturedFlags),
    FIELD(OwnFlag), FIELD(IsLoading), FIELD(LastScrollPosition))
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

void FlagsTournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    const auto& settings = *AppModel::Settings().Features()->AllianceCityFlag;
    TournamentTitle.Set(LocalizedText::TextOf(quest->Name));
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues);
    KnowsPrizes(tournament);
    if (IsCompleted) return CompletedInfo->Set(user, tournament);

    GeneralInfoText.Set(TournamentHelper::GetExplanation(TournamentStatsType::AllianceCityFlags));
    BonusPercentText.SetLocalizedValue(user.Alliance().City().IsAllianceFlagInCity() ? "forms-tournament-bonusForflagInCastle"
                                                                                     : "forms-tournament-bonusForFlagOutOfCastle",
                                       settings.OwnFlagKeepingBonusPercent);
    FlagCollectionRequirment->Set({.StatisticsType = TournamentStatsType::AllianceCityFlags,
                                   .CollectedPoints = static_cast<int64_t>(user.Alliance().Tactics().GetOwnTournamentPoints(state->PrototypeId)),
                                   .ShowFlags = [self = this] { self->OnOpenFlagsTab.Raise(); }});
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
}

void AllianceFlagsItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    const auto& tactics = user.Alliance().Tactics();
    AllianceNote->Set(user, params.AllianceId);
    const auto& note = AllianceNote->Note();
    const auto city = note && note->AllianceCityId ? AppModel::LocationNotes()[std::abs(*note->AllianceCityId)] : nullptr;
    const double points = params.FlagPoints                                   ? *params.FlagPoints
                          : params.AllianceId == user.Alliance().UserAllianceId() ? tactics.GetOwnTournamentPoints(params.TournamentId)
                                                                                  : tactics.GetTournamentPoints(params.AllianceId, params.League);
    Points.Set(FormatHelper::FormatNumber(points, 1000));
    FlagsCount.Set(tactics.GetFlagsAmount(params.AllianceId));
    CooloffTime->Set(city ? tactics.GetCooloffExpiration(city) : std::nullopt);
    HasCity.Set(city != nullptr);
    CanReturn.Set(params.FlagPoints.has_value());
}

void AllianceFlagsItemContext::OnGoToCity() {
    const auto& note = AllianceNote->Note();
    const auto city = note && note->AllianceCityId ? AppModel::LocationNotes()[std::abs(*note->AllianceCityId)] : nullptr;
    if (!city || !city->MapPos) return;
    AppViewModelOf<MainSceneManager>::Impl()->OpenMap(MapPosStruct(*city->MapPos));
    AppViewModel::Forms()->Close();
}

void AllianceFlagsItemContext::OnReturnFlagClick() {
    const auto& note = AllianceNote->Note();
    const auto own = AppModel::ReadUserOrUseCurrent().Alliance().City().Id();
    if (!own || !note || !note->AllianceCityId) return;
    const auto giveBack = [tournament = _params.TournamentId, owner = *note->AllianceCityId, city = *own](DialogResult answer) {
        if (answer != DialogResult::Yes) return;
        New<ReturnAllianceFlagToOwnerCmd>(tournament, owner, city)
            ->IfOk([] { AppViewModel::Dialogs()->OpenMessageBox(Text("forms-flagsTournament-flagsTab-returnFlag-infoMessage")); })
            ->Execute();
    };
    AppViewModel::Dialogs()->OpenMessageBox(Text("forms-flagsTournament-flagsTab-returnFlag-alertMessage"),
                                            DialogResult::Yes | DialogResult::No, giveBack);
}

TournamentFlagsTabContext::TournamentFlagsTabContext() { LastScrollPosition.OnChange.Subscribe(_loadPage); }

void TournamentFlagsTabContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);
    _alliances.Clear();
    _league = 1;
    _hasOwnNotes = false;
}

void TournamentFlagsTabContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    _tournamentId = tournament.State->PrototypeId;
    ShowOwn(user, _tournamentId);
    Alliances->Set(user, _alliances);
    if (_alliances.Count() < PageSize) LoadPage();
}

void TournamentFlagsTabContext::ShowOwn(const UserReadGuard& user, int32_t tournamentId) {
    const auto& alliance = user.Alliance();
    const auto own = alliance.UserAllianceId();
    auto captured = Rows::New();
    for (const auto& flag : alliance.City().TournamentFlags().OrderByDescending([](const auto& each) { return each->Points; }))
        if (flag->TournamentId == tournamentId && flag->OwnerAllianceId != own)
            captured.Add({.AllianceId = flag->OwnerAllianceId, .FlagPoints = static_cast<int32_t>(flag->Points), .TournamentId = tournamentId});
    const auto place = alliance.City().TournamentFlagsLocations().FirstOrDefault(
        [&](const auto& each) { return each->TournamentId == tournamentId; });
    const auto holder = place ? place->CurrentLocationAllianceId : own.value_or(0);
    if (!std::exchange(_hasOwnNotes, true)) {
        auto ids = captured.Select([](const auto& row) { return row.AllianceId; });
        ids.Add(holder);
        LoadNotes(ids);
    }
    CapturedFlags->Set(user, captured);
    OwnFlag->Set(user, Rows{{.AllianceId = holder, .TournamentId = tournamentId}});
}

void TournamentFlagsTabContext::LoadPage() {
    if (IsLoading || _league > RatingManager::LeaguesCount) return;
    const bool continues = _alliances.Count() > 0 && _alliances.Last().League == _league;
    const auto last = continues ? std::optional(static_cast<int32_t>(_alliances.Last().AllianceId)) : std::nullopt;
    IsLoading.Set(true);
    New<GetNextPageAlliancesInTournamentRatingCmd>(_tournamentId, last, _league, PageSize, AllianceRatingDirection::Next)
        ->IfOk([self = Ref(this)](const Ref<GetNextPageAlliancesInTournamentRatingCmd>& cmd) {
            const auto output = cmd->Response()->Output();
            const auto page = output && output->TopItems ? output->TopItems : List<Ref<const RatingItem>>::New();
            for (const auto& item : page) {
                const auto note = AppModel::AllianceNotes()[item->EntityId];
                if (note && !note->DeletionTime)
                    self->_alliances.Add({.AllianceId = item->EntityId, .League = self->_league, .TournamentId = self->_tournamentId});
            }
            if (page.Count() < PageSize) ++self->_league;
            self->LoadNotes(page.Select([](const auto& item) { return item->EntityId; }));
        })
        ->IfOver([self = Ref(this)] { self->IsLoading.Set(false); })
        ->Execute();
}

void TournamentFlagsTabContext::LoadNotes(const List<int64_t>& allianceIds) {
    const auto loadCities = [self = Ref(this), allianceIds] {
        auto cities = List<int64_t>::New();
        for (const int64_t id : allianceIds) {
            const auto note = AppModel::AllianceNotes()[id];
            if (note && note->AllianceCityId) cities.Add(std::abs(*note->AllianceCityId));
        }
        if (cities.Count() == 0) return self->MarkAsDirty();
        New<GetLocationNotesCmd>(cities)->IfOk([self] { self->MarkAsDirty(); })->Execute();
    };
    const auto missing = allianceIds.Where([](int64_t id) { return id > 0 && !AppModel::AllianceNotes()[id]; });
    if (missing.Count() > 0)
        New<AllianceGetNotesCmd>(missing)->IfOk(loadCities)->Execute();
    else
        loadCities();
}

FlagsTournamentContext::FlagsTournamentContext() {
    Tabs->InitWithTabs({_info, _flags, _rating});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChanged);
    _info->OnOpenFlagsTab.Subscribe(_onOpenFlags);
}

void FlagsTournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    if (!tournament || !tournament.IsForFlags()) return Close();
    TitleText.Set(LocalizedText::TextOf(tournament.Quest->Name));
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    _flags->TabIndex.Set(static_cast<int32_t>(CurrentState->FlagsTabToOpen));
    Tabs->SetTab(static_cast<int32_t>(CurrentState->TabToOpen));
}

}
