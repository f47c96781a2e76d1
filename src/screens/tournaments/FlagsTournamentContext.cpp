#include "screens/tournaments/FlagsTournamentContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

#define VANTREL_TOURNAMENT_TYPE(Type, Base, ...) \
    VANTREL_TYPE(Type, Base, "Assets.Mobile.ViewModel.Base.Forms.Tournaments." #Type, __VA_ARGS__)
VANTREL_TOURNAMENT_TYPE(AllianceEffectItemContext, SimpleContext, FIELD(Name), FIELD(Value))
VANTREL_TOURNAMENT_TYPE(AllianceFlagRequirmentContext, SimpleContext, FIELD(Kind), FIELD(BonusPercentText),
                        FIELD(DefenseItemAmount), FIELD(IsFlagPresentInCastle), METHOD(OnClick))
VANTREL_TOURNAMENT_TYPE(FlagsTournamentInfoContext, TournamentTabContext, FIELD(TournamentTitle),
                        FIELD(GeneralInfoText), FIELD(NeededPoints), FIELD(IsCompleted), FIELD(Duration),
                        FIELD(FlagCollectionRequirment), FIELD(AllianceFlagRequirment), FIELD(RatingRewards),
                        FIELD(Effects), FIELD(EffectPlacesText), FIELD(FlagPoints), FIELD(CompletedInfo))
VANTREL_TOURNAMENT_TYPE(FlagsTournamentContext, FormContextBase, FIELD(Tabs))

/// Shows an effect that alliances can win, with its greatest possible value.
void AllianceEffectItemContext::Set(const Ref<const AllianceTacticsEffectType>& type) {
    const auto& data = *StaticData::Current()->AllianceData->TacticsData;
    const bool isBuff = type->ApplyingType == AllianceEffectApplyingType::Buff;
    const int32_t total = std::abs(type->Value * (isBuff ? data.BuffsOfSameTypeTotal : data.DebuffsOfSameTypeTotal));
    const String value = (isBuff ? String("+{0}") : String("-{0}")) +
                         (type->BonusType == AllianceEffectBonusType::ExtraDailyRobberies ? "" : "%");
    const auto name = LocalizedText::TextOf(type->Name);
    Name.Set(isBuff ? name : Localized("forms-flagsTournament-debuff", name));
    Value.SetFormat(value, total);
}

/// Shows whether the alliance still has its own flag, and the bonus for keeping it.
void AllianceFlagRequirmentContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& settings = *Features()->AllianceCityFlag;
    const int32_t league = tournament.Standing->AllianceLeague - 1;
    Kind.SetLocalizedValue("forms-flagsTournament-flagOfKind",
                           AllianceTacticsWrapperReadOnly::GetFlagCategoryByLeagueId(league) + 1);
    // The flag has a location only if another alliance has taken it.
    IsFlagPresentInCastle.Set(!user.Alliance().City().TournamentFlagsLocations().Any(
        [&](const auto& place) { return place->TournamentId == tournament.State->PrototypeId; }));
    BonusPercentText.SetLocalizedValue(IsFlagPresentInCastle ? "forms-tournament-bonusForflagInCastle"
                                                             : "forms-tournament-bonusForFlagOutOfCastle",
                                       settings.OwnFlagKeepingBonusPercent);
    DefenseItemAmount.Set(settings.KeepingOwnFlagBonuses ? settings.KeepingOwnFlagBonuses->BuffsCount : 0);
}

void AllianceFlagRequirmentContext::OnClick() {
    if (!IsFlagPresentInCastle) return OnShowFlag.Raise();
    AllianceCityHelper::Open(AllianceCityTab::Info);
}

/// Returns a text with the lowest rank that brings effects, and with the lowest rank that brings protection.
static String GetEffectPlaces(const Ref<const BonusScale>& prizes) {
    int32_t places = 0, protectedPlaces = 0;
    if (prizes && !prizes->IsEmpty())
        for (const auto& [place, list] : prizes->Items) {
            const auto given =
                OrEmpty(list).Where([](const auto& prize) { return prize && prize->AllianceTacticsBonuses; });
            if (given.Count() > 0) places = std::max(places, static_cast<int32_t>(place));
            if (given.Any(
                    [](const auto& prize) { return prize->AllianceTacticsBonuses->MaxDebuffsNumber.has_value(); }))
                protectedPlaces = std::max(protectedPlaces, static_cast<int32_t>(place));
        }
    if (places == 0) return "";
    return protectedPlaces > 0 ? Localized("forms-flagsTournament-effectAndProtectionPlaces", places, protectedPlaces)
                               : Localized("forms-flagsTournament-effectPlaces", places);
}

void FlagsTournamentInfoContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);  // the number of flags changes
}

/// Shows the rules, the player's points and the rewards of the flag tournament.
void FlagsTournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    TournamentTitle.Set(LocalizedText::TextOf(quest->Name));
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues);
    KnowsPrizes(tournament);
    const auto prizes = TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::AllianceRating);
    const auto& effects = StaticData::Current()->AllianceData->TacticsData;
    Effects->Set(effects ? effects->AllianceEffectTypes : nullptr);
    EffectPlacesText.Set(GetEffectPlaces(prizes));
    if (IsCompleted) return CompletedInfo->Set(user, tournament);

    GeneralInfoText.Set(TournamentHelper::GetExplanation(TournamentStatsType::AllianceCityFlags));
    NeededPoints.Set(TournamentHelper::GetNeededPoints(user, tournament));
    AllianceFlagRequirment->Set(user, tournament);
    FlagCollectionRequirment->Set(
        {.StatisticsType = TournamentStatsType::AllianceCityFlags,
         .CollectedPoints = static_cast<int64_t>(user.Alliance().Tactics().GetOwnTournamentPoints(state->PrototypeId)),
         .ShowFlags = [self = this] { self->OnOpenFlagsTab.Raise(TournamentFlagsTab::OtherAlliancesFlags); }});
    auto rewards = List<TournamentRatingsTrophyGroupContext::Params>::New();
    if (prizes && !prizes->IsEmpty())
        for (const int64_t last : prizes->Items.Keys().OrderBy([](int64_t place) { return place; })) {
            const auto place = static_cast<int32_t>(last);
            if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, place))
                rewards.Add({place, prize, Localized("forms-tournament-rating-upToPlace", place)});
        }
    RatingRewards->Set(user, rewards);
    auto weights = List<FlagPointsWeightItemContext::Params>::New();
    for (const int32_t weight : OrEmpty(AllianceTacticsWrapperReadOnly::GetUniqueAllianceFlagWeights()))
        weights.Add({weights.Count(), weight});
    FlagPoints->Set(weights);
}

FlagsTournamentContext::FlagsTournamentContext() {
    Tabs->InitWithTabs({_info, _flags, _rating});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
    _info->OnOpenFlagsTab.Subscribe(_onOpenFlags);
    _flags->TabIndex.OnChange.Subscribe(_onFlagsTabChanged);
    AllianceCityHelper::Reload();
}

void FlagsTournamentContext::OnOpenFlags(TournamentFlagsTab tab) {
    _flags->TabIndex.Set(static_cast<int32_t>(tab));
    Tabs->SetTab(static_cast<int32_t>(FlagsTournamentTab::FlagsInfo));
}

/// Shows the flag tournament, or returns to the previous screen if it has ended.
void FlagsTournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    if (!tournament || !tournament.IsForFlags()) return AppViewModel::Forms()->OpenPrevious();
    if (!tournament.IsOpen(user)) return AppViewModel::Forms()->OpenPrevious();
    TitleText.Set(LocalizedText::TextOf(tournament.Quest->Name));
    HelpText.SetLocalizedValue("controls-formHelper-tournamentForm-allianceCityFlags");
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    _flags->TabIndex.Set(static_cast<int32_t>(CurrentState->FlagsTabToOpen));
    Tabs->SetTab(static_cast<int32_t>(CurrentState->TabToOpen));
}

}
