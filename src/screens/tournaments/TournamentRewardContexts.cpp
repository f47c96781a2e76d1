#include "screens/tournaments/TournamentRewardContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceFlagsHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/tournaments/TournamentHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TournamentTrophyStepContext, Context,
    FIELD(Trophies), FIELD(CollectedPointsAmount), FIELD(CollectedPointsPercent), FIELD(BonusBenefit))
VANTREL_TYPE(TournamentTrophyItemContext, Context,
    FIELD(Trophies), FIELD(TrophyStepsList), FIELD(StepsText), FIELD(BonusBenefit), FIELD(EarnedAnyBonus),
    FIELD(ShowOrLabel))
VANTREL_TYPE(TournamentRatingsTrophyGroupContext, Context,
    FIELD(PlaceInRating), FIELD(Description), FIELD(PrizeList), FIELD(Protection))
VANTREL_TYPE(TournamentRewardContext, Context,
    FIELD(Rewards), FIELD(AllianceRewards), FIELD(RatingRewards), FIELD(PersonalContributionValue),
    FIELD(AllianceContributionValue), FIELD(Description), FIELD(OwnAlliance))
VANTREL_TYPE(TournamentCompletedInfoContext, Context,
    FIELD(Rewards), FIELD(RatingRewards), FIELD(UserCollectedPoints), FIELD(AllianceCollectedPoints), FIELD(Text),
    FIELD(MultiplierDescriptionText), FIELD(ButtonText), FIELD(HasMassacreLosses), FIELD(RewardExistenceDeadline),
    FIELD(Sharing), METHOD(OnClick), METHOD(OpenHospital))

/// Returns a text that says by how much the tournament multiplies this reward. Returns "" if the multiplier adds
/// nothing, for example because a single item can't be multiplied by 1.2.
static String GetBonusBenefit(const UserReadGuard& user, const UserPrize& prize, double multiplier) {
    if (multiplier <= 1) return "";
    const auto countItems = [&](const Ref<const UserPrize>& each) {
        return TrophyDataFactory::Get(user, each).Sum([](const auto& trophy) { return int64_t{trophy->Count}; });
    };
    if (countItems(prize.Scale(multiplier)) <= countItems(Ref(&prize))) return "";
    return Localized("controls-trophyItem-multiplyierBenefitInfo", multiplier);
}

/// The reward of a tournament grows in steps: each step needs more points and adds something. Shows what one step adds,
/// and how many of its points the player has already collected, for example "120 / 500".
void TournamentTrophyStepContext::Set(const UserReadGuard& user, const Params& params) {
    BonusBenefit.Set(GetBonusBenefit(user, *params.Prize, params.Multiplier));
    Trophies->Set(TrophyDataFactory::Get(user, params.Prize->Scale(params.Multiplier),
                                         {.ValueFormatRequired = true, .FormatForCount = "+{0}"}));
    const auto collected = std::clamp<int64_t>(params.Collected, 0, params.Required);
    const auto number = [](int64_t points) { return FormatHelper::FormatNumber(static_cast<double>(points)); };
    CollectedPointsAmount.Set(number(collected) + " / " + number(params.Required));
    CollectedPointsPercent.Set(static_cast<float>(collected) / static_cast<float>(params.Required));
}

/// Returns the next steps of a reward, at most three. Leaves out steps that add nothing. `reachedCount` is the number
/// of steps that the player has already reached.
static List<TournamentTrophyStepContext::Params> GetNextSteps(const TournamentTrophyItemContext::Params& params,
                                                              int32_t reachedCount) {
    static constexpr int32_t ShownSteps = 3;
    const auto& steps = params.Steps;
    auto next = List<TournamentTrophyStepContext::Params>::New();
    for (int32_t i = reachedCount; i < steps.Count() && next.Count() < ShownSteps; ++i) {
        const auto [points, prize] = steps[i];
        const int64_t begin = i > 0 ? steps[i - 1].Points : 0;
        // The reward of a step includes the rewards of all steps before it. The row shows only what this step adds.
        const Ref<const UserPrize> added = i > 0 ? prize->Subtract(steps[i - 1].Prize) : prize;
        if (added && !added->IsEmpty() && points > begin)
            next.Add({.Prize = added,
                      .Multiplier = params.Multiplier,
                      .Collected = params.Points - begin,
                      .Required = points - begin});
    }
    return next;
}

/// The reward of a tournament grows in steps: the player gets more for more points. Shows the reward for the current
/// points, and what the next steps would add to it.
void TournamentTrophyItemContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& steps = params.Steps;
    const int32_t reachedCount = steps.Count([&](const auto& step) { return step.Points <= params.Points; });
    EarnedAnyBonus.Set(reachedCount > 0);
    ShowOrLabel.Set(params.IsAlternative);  // an "or" between the rewards from which the player can choose
    // If the player has no reward yet, show the first one with an amount of 0.
    Trophies->Set(TrophyDataFactory::Get(user, steps[std::max(reachedCount - 1, 0)].Prize->Scale(params.Multiplier),
                                         {.ForceSetCountToZero = reachedCount == 0, .ValueFormatRequired = true}));
    BonusBenefit.Set(reachedCount > 0 ? GetBonusBenefit(user, *steps[reachedCount - 1].Prize, params.Multiplier)
                                      : String(""));
    StepsText.Set(reachedCount < steps.Count()
                      ? Localized("form-tournament-reward-currentStep", reachedCount + 1, steps.Count())
                      : String(""));
    TrophyStepsList->Set(user, GetNextSteps(params, reachedCount));
}

/// Shows the reward for one place in a ranking.
void TournamentRatingsTrophyGroupContext::Set(const UserReadGuard& user, const Params& params) {
    PlaceInRating.Set(params.Place);
    Description.Set(params.Description);
    // The text in `Protection` already describes the protection from debuffs. So hide this reward's icon.
    const auto isProtection = [](TrophyTypes type, auto&&...) {
        return type == TrophyTypes::AllianceDebuffProtectionItem;
    };
    PrizeList->Set(
        TrophyDataFactory::Get(user, params.Prize, {.ValueFormatRequired = true, .Excludes = isProtection}));
    const auto& tactics = params.Prize->AllianceTacticsBonuses;
    if (tactics && tactics->MaxDebuffsNumber)
        Protection.SetLocalizedValue("forms-tournament-protection", *tactics->MaxDebuffsNumber);
    else
        Protection.Set("");
}

/// In a tournament for flags, the alliance also gets buffs if no other alliance holds its own flag at the end.
List<TournamentRatingsTrophyGroupContext::Params> TournamentRatingsTrophyGroupContext::GetOwn(
    const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& standing = *tournament.Standing;
    auto rewards = List<Params>::New();
    // `position` starts at 0, but places start at 1.
    const auto add = [&](TournamentRatingType type, int32_t position, const char* key) {
        const auto prize = TournamentRewardHelper::GetPrizeOfPlace(
            TournamentRewardHelper::GetRatingPrizes(tournament, type), position + 1);
        if (prize) rewards.Add({position + 1, prize, Localized(key, position + 1)});
    };
    // Some tournaments divide the players into groups. The reward then depends on the player's place in the group.
    if (!tournament.Quest->TournamentGroupRatingBonuses.IsNullOrEmpty())
        add(TournamentRatingType::GroupRating, standing.UserRatingPosition,
            "forms-tournament-earnedGroupRatingReward-info");
    else
        add(TournamentRatingType::PersonalRating, standing.UserRatingPosition,
            "forms-tournament-earnedPersonalRatingReward-info");
    add(TournamentRatingType::SuperLeagueRating, standing.SuperLeagueRatingPosition,
        "forms-tournament-earnedSuperLeagueReward-info");
    // An alliance without points has no place in the ranking, so it gets no reward for a place.
    if (standing.AllianceOverallPoints > 0) {
        add(TournamentRatingType::AllianceRating, standing.AllianceRatingPosition,
            "forms-tournament-earnedAllianceRatingReward-info");
        if (const int32_t buffs = AllianceFlagsHelper::GetAdditionalBuff(standing); buffs > 0) {
            const auto prize = New<UserPrize>();
            prize->AllianceTacticsBonuses = New<AllianceTacticsBonuses>();
            prize->AllianceTacticsBonuses->BuffsCount = buffs;
            rewards.Add({standing.AllianceRatingPosition + 1, prize,
                         Localized("forms-tournament-noEarnedAllianceRatingReward-onlyAdditionalBuff")});
        }
    }
    return rewards;
}

/// Fills `list` with the rewards for points. Each scale is one reward that grows with the points. Some scales have
/// several options, from which the player has to choose one. The screen then shows an "or" between the options.
void TournamentRewardContext::Fill(const UserReadGuard& user, RewardList& list,
                                   const TournamentRewardHelper::Scales& scales, int64_t points) {
    auto all = List<TournamentTrophyItemContext::Params>::New();
    for (const auto& scale : TournamentRewardHelper::GetUsefulScales(user, scales)) {
        bool isAlternative = false;
        for (const auto& steps : TournamentRewardHelper::GetOptions(*scale)) {
            all.Add({.Steps = steps, .Points = points, .Multiplier = BonusScaleFactor, .IsAlternative = isAlternative});
            isAlternative = true;  // the word "or" stands above all options except the first one
        }
    }
    list->Set(user, all);
}

/// Shows the rewards of the tournament: for the player's points and for the alliance's points. If the tournament has
/// only rewards for ranks, shows those for the three best players.
void TournamentRewardContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& quest = *tournament.Quest;
    OwnAlliance->Set(user, user.Alliance().UserAllianceId().value_or(0));
    PersonalContributionValue.Set(tournament.UserPoints());
    AllianceContributionValue.Set(tournament.Standing->AllianceOverallPoints);
    BonusScaleFactor.Set(TournamentHelper::GetTournamentMultiplier(user, tournament));
    Fill(user, Rewards, quest.TournamentUserPointsBonuses, PersonalContributionValue);
    Fill(user, AllianceRewards, TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament),
         AllianceContributionValue);

    auto best = List<TournamentRatingsTrophyGroupContext::Params>::New();
    const auto prizes = quest.IsRatingOnlyTournament
                            ? TournamentRewardHelper::GetRatingPrizes(tournament, TournamentRatingType::PersonalRating)
                            : nullptr;
    for (const int32_t place : {1, 2, 3})
        if (const auto prize = TournamentRewardHelper::GetPrizeOfPlace(prizes, place))
            best.Add({place, prize, Localized("forms-tournament-rating-place", place)});
    RatingRewards->Set(user, best);
    Description.Set(best.Count() > 0 ? Localized("form-globalEvent-parsonalRatingReward-description",
                                                TournamentRewardHelper::GetTopCount(prizes))
                                     : String(""));
}

/// Shows the result and the rewards of a completed tournament. If the player gets no reward, shows the reason.
void TournamentCompletedInfoContext::Set(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    _tournament = UserRef(user, state);
    const auto allianceRewards = TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament);
    // Members get the alliance's reward only if they have earned enough points themselves.
    const bool hasShare = standing->AllianceUserPoints >= quest->UserRequiredPoints;
    const double multiplier = TournamentHelper::GetTournamentMultiplier(user, tournament);
    UserCollectedPoints.Set(tournament.UserPoints());
    AllianceCollectedPoints.Set(standing->AllianceOverallPoints);
    auto rewards = TournamentRewardHelper::GetEarnedRewards(user, quest->TournamentUserPointsBonuses,
                                                            UserCollectedPoints, multiplier);
    _personalRewards = rewards.Count();
    if (_personalRewards > 0)
        Sharing->Set(ShareStoryContext::Story::PlaceInTournament);
    else
        Sharing->Clear();
    if (hasShare)
        rewards.AddRange(
            TournamentRewardHelper::GetEarnedRewards(user, allianceRewards, AllianceCollectedPoints, multiplier));
    Rewards->Set(rewards);
    RatingRewards->Set(user, TournamentRatingsTrophyGroupContext::GetOwn(user, tournament));
    HasMassacreLosses.Set(!user.Hospital().IsEmpty(LossesType::Massacre));

    const auto duration = TimeSpan::FromHours(Features()->AllianceCityFlag->BonusesDurationHours);
    // The buffs and debuffs that the alliance has won expire some time after the tournament, so show when.
    const bool hasEffects = tournament.IsForFlags() && RatingRewards->Count() > 0 && state->TimeDeadline;
    RewardExistenceDeadline->Set(hasEffects ? std::optional(*state->TimeDeadline + duration) : std::nullopt);

    const bool hasReward = Rewards->Count() > 0 || RatingRewards->Count() > 0;
    MultiplierDescriptionText.Set(hasReward && multiplier > 1
                                      ? Localized("forms-tournament-rewardMultiplier-completedState-description")
                                      : String(""));
    ButtonText.Set(Localized(hasReward ? "forms-questInfo-claimReward" : "forms-pvpQuest-closeQuest"));
    if (hasReward)
        Text.Set(LocalizedText::TextOf(quest->OutroText));
    else if (quest->IsRatingOnlyTournament)
        Text.SetLocalizedValue("forms-tournament-onlyPersonalRating-unsuccessfullyCompleted");
    else if (allianceRewards && !hasShare)
        Text.SetLocalizedValue("forms-tournament-alliance-unsuccessfullyCompleted-tooLowOwnPoints");
    else if (!allianceRewards && !quest->TournamentAlliancePointsBonuses.IsNullOrEmpty())
        Text.Set(TournamentHelper::GetMultiplierExplanation(user, tournament));  // for example, joined too late
    else
        Text.SetLocalizedValue("forms-tournament-unsuccessfullyCompleted-description");
}

/// Each element of `rewards` has one or several options, from which the player gets one. Returns the ids of these
/// options for the elements from `begin` to `end - 1`. Returns null if the player still has to choose one.
static std::optional<List<int32_t>> GetSelectedIds(const TournamentCompletedInfoContext::Choices& rewards,
                                                   int32_t begin, int32_t end) {
    auto ids = List<int32_t>::New();
    for (int32_t i = begin; i < end; ++i) {
        const auto reward = rewards[i];
        // An element with a single option needs no choice, so take the id of this option.
        const auto id = reward->IsSelectable() ? reward->SelectedBonus() : (*reward->SelectableTrophyGroups)[0]->Id();
        if (!id) return {};
        // If a reward has several items, each item is an element of its own. All of them have the id of the reward.
        if (!ids.Contains(*id)) ids.Add(*id);
    }
    return ids;
}

std::optional<List<int32_t>> TournamentCompletedInfoContext::GetSelectedReward(const Choices& rewards,
                                                                               int32_t personalCount) {
    auto selected = GetSelectedIds(rewards, 0, personalCount);
    const auto selectedForAlliance =
        selected ? GetSelectedIds(rewards, personalCount, rewards.Count()) : std::nullopt;
    if (!selectedForAlliance) {
        ShowMessage("forms-GlobalMission-bonusWasNotSelected");
        return {};
    }
    selected->AddRange(*selectedForAlliance);
    return selected;
}

/// Returns everything that the player gets at the end of the tournament, including the selected rewards.
static Ref<const UserPrize> GetReward(const UserReadGuard& user, const TournamentInfo& tournament,
                                      const List<int32_t>& selected) {
    const auto& quest = *tournament.Quest;
    const double multiplier = TournamentHelper::GetTournamentMultiplier(user, tournament);
    auto reward = TournamentRewardHelper::GetChosenRewards(user, quest.TournamentUserPointsBonuses,
                                                           tournament.UserPoints(), multiplier, selected);
    // Only members with enough points of their own get the rewards for the alliance's points.
    if (tournament.Standing->AllianceUserPoints >= quest.UserRequiredPoints)
        reward = reward->Merge(TournamentRewardHelper::GetChosenRewards(
            user, TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament),
            tournament.Standing->AllianceOverallPoints, multiplier, selected));
    for (const auto& place : TournamentRatingsTrophyGroupContext::GetOwn(user, tournament))
        reward = reward->Merge(place.Prize);
    return reward;
}

/// Collects the rewards and then calls `onClosed`. Warns first if the player's storage has no room for them.
void TournamentCompletedInfoContext::TakeReward(const List<int32_t>& selected, Action<> onClosed) {
    const auto user = AppModel::ReadUser();
    const TournamentInfo tournament(user, _tournament);
    if (!tournament) return;
    const auto state = tournament.State;
    const auto reward = GetReward(user, tournament, selected);
    const auto collect = DoLater(New<CloseQuestCmd>(state, selected, reward), std::move(onClosed));
    ResourcesCapacityHelper::TakeReward(reward, collect);
}

/// Collects the rewards and returns to the previous screen.
void TournamentCompletedInfoContext::OnClick() {
    const auto selected = GetSelectedReward(*Rewards, _personalRewards);
    if (!selected) return;
    // The screen shows a deadline only if the alliance has won buffs or debuffs, because no other reward expires.
    const bool hasAllianceEffects = RewardExistenceDeadline->IsEnabled;
    TakeReward(*selected, [hasAllianceEffects] {
        AppViewModel::Forms()->OpenPreviousSync();
        if (!hasAllianceEffects) return;
        // The alliance can now use the buffs and debuffs that it has won. The player finds them on this tab.
        Embassy::Open(EmbassyTab::AllianceInfo);
        ShowMessage("forms-flagsTournament-timeInfo");
    });
}

/// Collects the rewards and opens the hospital, where troops lost in the tournament can be revived.
void TournamentCompletedInfoContext::OpenHospital() {
    const auto selected = GetSelectedReward(*Rewards, _personalRewards);
    if (!selected) return;
    TakeReward(*selected, [] {
        const auto losses = New<HospitalFormState>();
        losses->TabToOpen = HospitalTab::MassacreLosses;
        AppViewModel::Forms()->Open(losses);
    });
}

}
