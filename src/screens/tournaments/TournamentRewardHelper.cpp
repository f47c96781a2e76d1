#include "screens/tournaments/TournamentRewardHelper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/RatingManager.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/tournaments/TournamentHelper.h"

namespace vantrel {

using Scales = TournamentRewardHelper::Scales;

/// For example, "10 points: A or B, 20 points: C or D" has two options. The first one has the steps A and C.
List<TournamentRewardHelper::Steps> TournamentRewardHelper::GetOptions(const BonusScale& scale) {
    auto options = List<Steps>::New();
    if (scale.IsEmpty()) return options;
    for (const auto& [points, prizes] : scale.Items.OrderBy([](const auto& item) { return item.Key; })) {
        for (int32_t i = 0; prizes && i < prizes.Count(); ++i) {
            if (i == options.Count()) options.Add(Steps::New());
            options[i].Add({points, prizes[i]});
        }
    }
    return options;
}

/// Some items give the player an additional builder, researcher or destroyer for a limited time. Destroyers dismantle
/// equipment. Returns true if the reward contains such an item and the player can't use it, because the maximum number
/// of these workers is reached. An item for a researcher or a destroyer is also superfluous if the player still has an
/// unused one.
static bool IsSuperfluousWorker(const UserReadGuard& user, const UserPrize& prize) {
    const auto& market = *StaticData::Current()->BlackMarketData;
    const auto rewardContains = [&](const List<int32_t>& items) {
        return !items.IsNullOrEmpty() && items.Any([&](int32_t id) { return prize.ContainBlackMarketItem(id); });
    };
    const auto playerOwns = [&](const List<int32_t>& items) {
        return items.Any([&](int32_t id) { return user.BlackMarket().HasItems(id); });
    };
    const auto &researchers = market.AdditionalResearchWorkerIds(), &destroyers = market.AdditionalDestroyWorkersIds();
    return (rewardContains(market.AdditionalBuildWorkersIds()) && user.Workers().MaxAdditionalWorkersCountReached()) ||
           (rewardContains(researchers) &&
            (user.Researchers().MaxAdditionalResearchersCountReached() || playerOwns(researchers))) ||
           (rewardContains(destroyers) &&
            (user.InventoryDestroyers().MaxAdditionalDestroyersCountReached() || playerOwns(destroyers)));
}

Scales TournamentRewardHelper::GetUsefulScales(const UserReadGuard& user, const Scales& scales) {
    if (!scales) return Scales::New();
    const bool hasCity = user.Alliance().City().HasAllianceCity();
    return scales.Where([&](const auto& scale) {
        const auto prizes = scale->Values().SelectMany(
            [](const auto& each) { return each ? each : List<Ref<const UserPrize>>::New(); });
        return prizes.Count() > 0 && prizes.All([&](const auto& prize) {
            return !prize->IsEmpty() && !IsSuperfluousWorker(user, *prize) &&
                   (hasCity || !prize->ContainAllianceReward());
        });
    });
}

/// The screen lets the player choose one element of each `SelectableTrophyItemsHolder`. A holder with a single element
/// needs no choice.
List<Ref<SelectableTrophyItemsHolder>> TournamentRewardHelper::GetEarnedRewards(const UserReadGuard& user,
                                                                                const Scales& scales, int64_t points,
                                                                                double multiplier) {
    auto earned = List<Ref<SelectableTrophyItemsHolder>>::New();
    for (const auto& scale : GetUsefulScales(user, scales)) {
        const auto group = New<SelectableTrophyItemsHolder>();
        int32_t optionsCount = 0;
        for (const auto& steps : GetOptions(*scale)) {
            const auto prize = GetReachedPrize(steps, points);
            if (!prize) continue;
            const auto trophies = TrophyDataFactory::Get(user, prize->Scale(multiplier), {.ValueFormatRequired = true});
            if (trophies.Count() > 0) ++optionsCount;
            group->Add(trophies, prize->BonusesId);
        }
        // If there are several options, the player chooses one of them, so they must be in the same holder. If there is
        // only one option, the player gets all its items. So each item gets its own holder.
        if (optionsCount > 1) {
            earned.Add(group);
            continue;
        }
        for (const auto& item : group->States) {
            const auto single = New<SelectableTrophyItemsHolder>();
            single->States.Add(item);
            earned.Add(single);
        }
    }
    return earned;
}

Ref<const UserPrize> TournamentRewardHelper::GetReachedPrize(const Steps& steps, int64_t points) {
    const auto reachedSteps = steps.Where([&](const auto& step) { return step.Points <= points; });
    return reachedSteps.Count() > 0 ? reachedSteps.Last().Prize : nullptr;
}

Ref<UserPrize> TournamentRewardHelper::GetChosenRewards(const UserReadGuard& user, const Scales& scales, int64_t points,
                                                        double multiplier, const List<int32_t>& selected) {
    auto sum = New<UserPrize>();
    for (const auto& scale : GetUsefulScales(user, scales)) {
        const auto options = GetOptions(*scale);
        for (const auto& steps : options) {
            const auto prize = GetReachedPrize(steps, points);
            if (!prize) continue;
            if (options.Count() == 1 || selected.Contains(prize->BonusesId))
                sum = sum->Merge(prize->Scale(multiplier));
        }
    }
    return sum;
}

/// Returns true if the player's own place brings a reward: the place in the league, in the group of players, or among
/// the players of all leagues.
static bool HasPrizeOfOwnPlace(const TournamentInfo& tournament) {
    const auto& [state, quest, standing] = tournament;
    const auto& groups = quest->TournamentGroupRatingBonuses;
    const int32_t group = groups ? standing->UserGroup.value_or(0) : 0;  // starts at 1
    const auto prizesOfGroup = group > 0 && group <= groups.Count() ? groups[group - 1]->Bonuses : nullptr;
    return !RatingManager::GetTournamentRatingBonuses(quest, standing).IsNullOrEmpty() ||
           TournamentRewardHelper::GetPrizeOfPlace(prizesOfGroup, standing->UserRatingPosition + 1) ||
           TournamentRewardHelper::GetPrizeOfPlace(quest->TournamentSuperleagueBonuses,
                                                   standing->SuperLeagueRatingPosition + 1);
}

/// New members of an alliance are on trial for some time. To get a share, a member must have finished the trial before
/// the middle of the round. The leader always gets a share. Players who have left the alliance get none.
bool TournamentRewardHelper::GetsShareOfVictory(const UserReadGuard& user, const QuestCompletionTournament& standing) {
    const auto& alliance = user.Alliance();
    if (alliance.UserAllianceId() != standing.AllianceId || alliance.UserIsTrial()) return false;
    const auto joined = alliance.UserJoinDate();
    // Without the date of joining or the summary of the tournament, the end of the trial can't be checked. Then assume
    // that the member gets a share.
    if (alliance.IsAllianceLead() || !standing.CvCSummaryInfo || !joined) return true;
    const auto trialEnd = alliance.UserTrialFinishExpectedDate().value_or(
        *joined + TimeSpan::FromHours(StaticData::Current()->AllianceData->TrialPeriodHours));
    const auto halfDuration = TimeSpan((standing.TournamentEndDate - standing.TournamentStartDate).Ticks() / 2);
    return trialEnd <= standing.TournamentStartDate + halfDuration;
}

int32_t TournamentRewardHelper::GetRoundResult(const QuestCompletionTournament& standing) {
    const auto& opponent = standing.CompetitorAllianceData;
    if (!opponent || !opponent->CompetitorAllianceId) return 1;
    const auto note = AppModel::AllianceNotes()[*opponent->CompetitorAllianceId];
    if (note && note->DeletionTime) return 1;
    const auto own = standing.AllianceOverallPoints, others = opponent->CompetitorAllianceOverallPoints;
    return (own > others) - (own < others);
}

bool TournamentRewardHelper::HasPrizeOfVictory(const UserReadGuard& user, const TournamentInfo& tournament) {
    return tournament.State->StaticBonuses && GetRoundResult(*tournament.Standing) > 0 &&
           GetsShareOfVictory(user, *tournament.Standing) &&
           tournament.UserPoints() >= tournament.Quest->UserRequiredPoints;
}

/// The reward can be for the player's own points, for the alliance's points or for the alliance's place in the ranking.
/// The player's own place and the winner of a round can still change until the end, so they count only after the end.
bool TournamentRewardHelper::HasReward(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto hasReachedAny = [](const Scales& scales, int64_t points) {
        return !scales.IsNullOrEmpty() &&
               scales.Any([&](const auto& scale) { return scale->GetPrev(points, nullptr) != nullptr; });
    };
    const auto& standing = *tournament.Standing;
    // The server sends the rewards for places only on request. They may not be loaded yet, so read those of the quest
    // instead. The quest has one list for each league. Leagues without a list use the last one.
    const auto& leagues = tournament.Quest->TournamentAllianceRatingBonuses;
    const int32_t league = leagues ? std::min(standing.AllianceLeague, leagues.Count()) : 0;
    if (hasReachedAny(tournament.Quest->TournamentUserPointsBonuses, tournament.UserPoints())) return true;
    if (tournament.IsCompleted() && (HasPrizeOfOwnPlace(tournament) || HasPrizeOfVictory(user, tournament)))
        return true;
    // Only members with enough points of their own get the rewards for the alliance's points.
    const bool hasEnoughPoints = standing.AllianceUserPoints >= tournament.Quest->UserRequiredPoints;
    if (hasEnoughPoints && hasReachedAny(TournamentHelper::GetTournamentAlliancePointsBonuses(user, tournament),
                                         standing.AllianceOverallPoints))
        return true;
    // After the end, all members get the reward for the alliance's place. Before the end, return true only for members
    // with enough points.
    return (hasEnoughPoints || tournament.IsCompleted()) && standing.AllianceOverallPoints > 0 && league > 0 &&
           GetPrizeOfPlace(leagues[league - 1], standing.AllianceRatingPosition + 1);
}

Ref<const BonusScale> TournamentRewardHelper::GetRatingPrizes(const TournamentInfo& tournament,
                                                              TournamentRatingType type) {
    const auto& ratings = AppModel::Ratings();
    const int32_t id = tournament.State->PrototypeId;
    const auto& standing = *tournament.Standing;
    switch (type) {
    case TournamentRatingType::PersonalRating: return ratings.GetTournamentUserPrize(id, standing.UserLeague);
    case TournamentRatingType::AllianceRating:
        return ratings.GetTournamentAlliancePrize(id, standing.AllianceLeague, tournament.IsForFlags());
    case TournamentRatingType::GroupRating:
        return standing.UserGroup ? ratings.GetTournamentGroupPrize(id, *standing.UserGroup) : nullptr;
    case TournamentRatingType::SuperLeagueRating: return ratings.GetTournamentSuperLeaguePrize(id);
    }
    return nullptr;
}

Ref<const UserPrize> TournamentRewardHelper::GetPrizeOfPlace(const Ref<const BonusScale>& prizes, int32_t place) {
    if (!prizes || prizes->IsEmpty() || place < 1) return nullptr;
    // Each key is the last place that gets the rewards. For example, if the keys are 3 and 10, the rewards of the key
    // 10 are for the places 4 to 10.
    const auto found = prizes->GetNext(place, nullptr);
    if (found.IsNullOrEmpty()) return nullptr;
    Ref<UserPrize> all = New<UserPrize>();
    for (const auto& prize : found) all = all->Merge(prize);
    return all->IsEmpty() ? nullptr : all;
}

int32_t TournamentRewardHelper::GetTopCount(const Ref<const BonusScale>& prizes) {
    return prizes && !prizes->IsEmpty()
               ? static_cast<int32_t>(prizes->Items.Max([](const auto& item) { return item.Key; }))
               : 0;
}

}
