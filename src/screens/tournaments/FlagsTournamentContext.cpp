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

VANTREL_TYPE(AllianceEffectItemContext, Context, FIELD(Name), FIELD(Value))
VANTREL_TYPE(AllianceFlagRequirementContext, Context,
    FIELD(Kind), FIELD(BonusPercentText), FIELD(ExtraBuffCount), FIELD(IsFlagPresentInCastle), METHOD(OnClick))
VANTREL_TYPE(FlagsTournamentInfoContext, TournamentTabContext,
    FIELD(GeneralInfoText), FIELD(NeededPoints), FIELD(IsCompleted), FIELD(Duration), FIELD(FlagCollectionRequirement),
    FIELD(AllianceFlagRequirement), FIELD(RatingRewards), FIELD(Effects), FIELD(EffectPlacesText), FIELD(FlagPoints),
    FIELD(CompletedInfo))
VANTREL_TYPE(FlagsTournamentContext, FormContextBase, FIELD(Tabs))

/// Shows a buff or debuff that alliances can win, with its greatest possible strength. Several buffs of the same type
/// add up. For example, if a buff gives +5% and an alliance can have three of them at once, shows "+15%".
void AllianceEffectItemContext::Set(const Ref<const AllianceTacticsEffectType>& type) {
    const auto& data = *StaticData::Current()->AllianceData->TacticsData;
    const bool isBuff = type->ApplyingType == AllianceEffectApplyingType::Buff;
    const int32_t maxCount = isBuff ? data.BuffsOfSameTypeTotal : data.DebuffsOfSameTypeTotal;
    const int32_t maxValue = std::abs(type->Value * maxCount);
    const bool isPercentage = type->BonusType != AllianceEffectBonusType::ExtraDailyRobberies;
    const String format = (isBuff ? String("+{0}") : String("-{0}")) + (isPercentage ? "%" : "");
    const auto name = LocalizedText::TextOf(type->Name);
    Name.Set(isBuff ? name : Localized("forms-flagsTournament-debuff", name));
    Value.SetFormat(format, maxValue);
}

/// Shows whether the alliance still has its own flag, and the bonus for keeping it.
void AllianceFlagRequirementContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& settings = *Features()->AllianceCityFlag;
    const int32_t league = tournament.Standing->AllianceLeague - 1;  // starts at 0 here
    const int32_t kind = AllianceTacticsWrapper::GetFlagCategoryByLeagueIndex(league);
    Kind.SetLocalizedValue("forms-flagsTournament-flagOfKind", kind + 1);  // for players, the first kind is 1
    // The flag has a location only if another alliance has taken it. Otherwise it is in its own city (castle).
    IsFlagPresentInCastle.Set(!user.Alliance().City().TournamentFlagsLocations().Any(
        [&](const auto& place) { return place->TournamentId == tournament.State->PrototypeId; }));
    BonusPercentText.SetLocalizedValue(IsFlagPresentInCastle ? "forms-tournament-bonusForflagInCastle"
                                                             : "forms-tournament-bonusForFlagOutOfCastle",
                                       settings.OwnFlagKeepingBonusPercent);
    ExtraBuffCount.Set(settings.KeepingOwnFlagBonuses ? settings.KeepingOwnFlagBonuses->BuffsCount : 0);
}

void AllianceFlagRequirementContext::OnClick() {
    if (!IsFlagPresentInCastle) return OnShowFlag.Raise();
    AllianceCityHelper::Open(AllianceCityTab::Info);
}

/// Returns a text that says which alliances win buffs and debuffs, for example "the top 10", and which ones are also
/// protected from the debuffs of others, for example "the top 3". Returns "" if no place in the ranking brings any.
static String GetEffectPlaces(const Ref<const BonusScale>& prizes) {
    int32_t lastPlace = 0, lastProtectedPlace = 0;
    if (prizes && !prizes->IsEmpty())
        for (const auto& [place, list] : prizes->Items) {
            const auto withEffects =
                OrEmpty(list).Where([](const auto& prize) { return prize && prize->AllianceTacticsBonuses; });
            // `MaxDebuffsNumber` limits how many debuffs other alliances can use against the winner. So a prize with
            // this limit protects the alliance.
            const bool hasProtection = withEffects.Any(
                [](const auto& prize) { return prize->AllianceTacticsBonuses->MaxDebuffsNumber.has_value(); });
            if (withEffects.Count() > 0) lastPlace = std::max(lastPlace, static_cast<int32_t>(place));
            if (hasProtection) lastProtectedPlace = std::max(lastProtectedPlace, static_cast<int32_t>(place));
        }
    if (lastPlace == 0) return "";
    return lastProtectedPlace > 0
               ? Localized("forms-flagsTournament-effectAndProtectionPlaces", lastPlace, lastProtectedPlace)
               : Localized("forms-flagsTournament-effectPlaces", lastPlace);
}

void FlagsTournamentInfoContext::Subscribe(const UserReadGuard& user) {
    TournamentTabContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().City().OnChanged);  // the number of flags changes
}

/// Shows the rules, the alliance's points and the rewards of the flag tournament. After the end, shows the result
/// instead.
void FlagsTournamentInfoContext::Show(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    IsCompleted.Set(tournament.IsCompleted());
    Duration->Set(IsCompleted ? std::nullopt : state->TimeDeadline, DateFormatModes::ThreeValues);
    TryLoadPrizes(tournament);  // refreshes this tab when they arrive; until then, `prizes` is null
    const auto prizes = TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::AllianceRating);
    const auto& effects = StaticData::Current()->AllianceData->TacticsData;
    Effects->Set(effects ? effects->AllianceEffectTypes : nullptr);
    EffectPlacesText.Set(GetEffectPlaces(prizes));
    if (IsCompleted) return CompletedInfo->Set(user, tournament);

    GeneralInfoText.Set(TournamentHelper::GetExplanation(TournamentStatsType::AllianceCityFlags));
    NeededPoints.Set(TournamentHelper::GetNeededPoints(user, tournament));
    AllianceFlagRequirement->Set(user, tournament);
    FlagCollectionRequirement->Set(
        {.StatisticsType = TournamentStatsType::AllianceCityFlags,
         .CollectedPoints = static_cast<int64_t>(user.Alliance().Tactics().GetOwnTournamentPoints(state->PrototypeId)),
         .ShowFlags = [self = this] { self->OnOpenFlagsTab.Raise(TournamentFlagsTab::OtherAlliancesFlags); }});
    ShowRewards(user, prizes);
    auto weights = List<FlagPointsWeightItemContext::Params>::New();
    for (const int32_t weight : OrEmpty(AllianceTacticsWrapper::GetUniqueAllianceFlagWeights())) {
        const int32_t kindOfFlag = weights.Count();  // the first kind is 0
        weights.Add({kindOfFlag, weight});
    }
    FlagPoints->Set(weights);
}

/// Lists the rewards for the places in the ranking of alliances.
void FlagsTournamentInfoContext::ShowRewards(const UserReadGuard& user, const Ref<const BonusScale>& prizes) {
    auto rewards = List<TournamentRatingsTrophyGroupContext::Params>::New();
    if (prizes && !prizes->IsEmpty())
        // Each key is the last place of a range of places with the same reward. For example, the keys 1, 3 and 10 mean
        // place 1, places 2 to 3 and places 4 to 10.
        for (const int64_t lastPlace : prizes->Items.Keys().OrderBy([](int64_t place) { return place; })) {
            const auto place = static_cast<int32_t>(lastPlace);
            if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, place))
                rewards.Add({place, prize, Localized("forms-tournament-rating-upToPlace", place)});
        }
    RatingRewards->Set(user, rewards);
}

FlagsTournamentContext::FlagsTournamentContext() {
    Tabs->InitWithTabs({_info, _flags, _rating});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
    _info->OnOpenFlagsTab.Subscribe(_onOpenFlags);
    _flags->TabIndex.OnChange.Subscribe(_onFlagsTabChanged);
    AllianceCityHelper::Reload();
}

void FlagsTournamentContext::OnOpenFlags(TournamentFlagsTab tab) {
    _flags->TabIndex.Set(tab);
    Tabs->SetTab(FlagsTournamentTab::FlagsInfo);
}

/// Opens the requested tabs of the flag tournament. If the player has already collected the reward, returns to the
/// previous screen.
void FlagsTournamentContext::Refresh(const UserReadGuard& user) {
    const TournamentInfo tournament(user, CurrentState ? CurrentState->Tournament : UserRef<QuestState>());
    const bool isAvailable = tournament && tournament.IsForFlags() && tournament.IsOpen(user);
    if (!isAvailable) return AppViewModel::Forms()->OpenPrevious();
    TitleText.Set(LocalizedText::TextOf(tournament.Quest->Name));
    HelpText.SetLocalizedValue("controls-formHelper-tournamentForm-allianceCityFlags");
    for (int32_t i = 0; i < Tabs->Count(); ++i) (*Tabs)[i].Cast<TournamentTabContext>()->Set(CurrentState->Tournament);
    _flags->TabIndex.Set(CurrentState->FlagsTabToOpen);
    Tabs->SetTab(CurrentState->TabToOpen);
}

}
