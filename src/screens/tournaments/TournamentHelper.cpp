/*
 * Decides which tournaments the player sees and in what order, and works out whether the player's
 * points count for rewards and multipliers. `TournamentInfo` joins a tournament's state with its
 * quest and the player's standing, and the helper functions take their data from it and from the
 * `UserReadGuard`. `GetTournamentInfoDisplayState` is the central decision: the functions for the
 * alliance's rewards, the multiplier and its explanation start from its result, so a new display
 * state has to be considered in each of them. The texts about types of actions come from one
 * table, which `TextOf` searches. Apart from constant tables, nothing is kept between calls.
 */
#include "screens/tournaments/TournamentHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Number.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/BonusScale.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

using DisplayState = TournamentMultiplierDisplayState;

// A null `state` leaves all three members null instead of failing. The other methods dereference
// these members without a check, so test the object first, as `GetTournamentsToShow` does.
TournamentInfo::TournamentInfo(const UserReadGuard& user, const Ref<QuestState>& state)
    : State(state),
      Quest(state ? user.Quests().GetQuestById(state->QuestId) : nullptr),
      Standing(state ? state->Find(&QuestCompletion::Tournament) : nullptr) {}

bool TournamentInfo::IsCompleted() const { return State->StateId == QuestStateId::Completed; }
// Looks up the state that the quest has now and compares it with the stored one. The result is
// false as soon as the lookup returns another state for the same quest.
bool TournamentInfo::IsOpen(const UserReadGuard& user) const {
    return user.Quests().GetStateByQuestId(State->QuestId) == State;
}
TournamentStatsType TournamentInfo::StatsType() const { return GlobalEventsWrapper::GetTournamentStatsType(Quest); }
bool TournamentInfo::IsForFlags() const {
    return GlobalEventsWrapper::IsTournamentPassedType(*Quest, TournamentStatsType::AllianceCityFlags);
}
// Adds the values first and rounds down once at the end, so that fractions aren't lost. For
// example, 1.6 and 1.6 give 3, while rounding each value would give 2.
int64_t TournamentInfo::UserPoints() const {
    if (!Standing->GatheredUserPoints) return 0;
    return static_cast<int64_t>(
        std::floor(Standing->GatheredUserPoints.Sum([](const auto& item) { return item->Value; })));
}

/// Returns the tournaments in which the player can take part. In tournaments for flags, alliances attack each other's
/// cities, so these are included only if the player is a full member of an alliance that has a city. Completed
/// tournaments come first, then tournaments about fights for towers, then all others. Within each group, the tournament
/// that ends first comes first.
List<Ref<QuestState>> TournamentHelper::GetTournamentsToShow(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    // This is stricter than the name says: it is also false for trial members and while the
    // deletion of the alliance is in progress.
    const bool hasCity = alliance.HasAlliance() && alliance.City().HasAllianceCity() && !alliance.UserIsTrial() &&
                         !alliance.DeletionInProgress();
    return user.GlobalEvents()
        .Tournaments()
        .Where([&](const auto& state) {
            // The order of the checks below matters: `tournament` is tested before `Quest` is
            // dereferenced, and `IsForFlags` needs the quest too.
            const TournamentInfo tournament(user, state);
            // Skip tournaments that have no end, or no way to earn points.
            return state->TimeDeadline && tournament && !tournament.Quest->StatisticsWeights.IsNullOrEmpty() &&
                   (hasCity || !tournament.IsForFlags());
        })
        .OrderBy([&](const auto& state) {
            const TournamentInfo tournament(user, state);
            // Tuples are compared from left to right, and false comes before true. That's why both
            // conditions are negated: a completed tournament gives false and moves to the front.
            // The deadline decides only between tournaments of the same group. It can be
            // dereferenced because the filter above has dropped states without one.
            return std::tuple(!tournament.IsCompleted(), tournament.StatsType() != TournamentStatsType::TowerMassacre,
                              *state->TimeDeadline);
        });
}

bool TournamentHelper::IsAllianceMarkerRequired(const Ref<const Quest>& quest) {
    using enum TournamentStatsType;
    // `AllianceCityFlags` is missing here because the return statement tests it separately,
    // without looking at the quest's alliance settings. A new type gets no mark until it is added
    // here.
    static constexpr TournamentStatsType TypesWithMark[] = {
        PvP, PvE, TowerTroopsKilled, AllianceCityTroopsKilled, DowngradeEnemyAllianceCity, UpgradeAllianceCity,
        ExperienceGained, DynamicMinePvP, BuildingsFinished, GeneralsExperience, PvEPayout,
        TechnologiesFinishedWithAdvancedBonuses, GeneralsRankUp, GeneralsAwakening};
    // A null quest gets no mark. This check has to stay before the quest's fields are read.
    if (!quest) return false;
    const auto type = GlobalEventsWrapper::GetTournamentStatsType(quest);
    // Tournaments for flags always have the mark. Others have it if their type is in `TypesWithMark` and the alliance's
    // points bring rewards. In some tournaments, these points only multiply the player's own rewards.
    return type == AllianceCityFlags ||
           (quest->TournamentForAlliances && quest->TournamentAlliancePointsToBonusFactor.IsNullOrEmpty() &&
            std::ranges::count(TypesWithMark, type));
}

// Replaces `InProgress` by `New` during the first 24 hours, as long as the player has no points.
// Because `UserPoints` rounds down, 0.4 points still count as none. In tournaments for flags the
// points are ignored, so they stay new for the whole first day. All other states are returned
// unchanged.
QuestStateId TournamentHelper::GetTournamentStateId(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& state = *tournament.State;
    const bool isNew = state.StateId == QuestStateId::InProgress &&
                       state.TimeOpened + TimeSpan(TimeSpan::TicksPerDay) >= user.Normalization().Time() &&
                       (tournament.UserPoints() == 0 || tournament.IsForFlags());
    return isNew ? QuestStateId::New : state.StateId;
}

// Returns "" if there is nothing to count down: the tournament is completed or has no end.
String TournamentHelper::GetTournamentDuration(const UserReadGuard& user, const QuestState& state) {
    if (state.StateId == QuestStateId::Completed || !state.TimeDeadline) return "";
    const auto left = *state.TimeDeadline - user.Normalization().Time();
    return FormatHelper::TimeLeft(left, DateFormatModes::ThreeValues, {.ShowEmptyValues = true});
}

// Compares the expected end of the player's trial with the middle of the tournament. If the
// tournament runs from day 0 to day 6, the middle is day 3: a trial that ends on day 2 gives true,
// and one that ends exactly at the middle gives false. Without an expected date the result is
// true.
bool TournamentHelper::IsUserBeforeTournamentMiddle(const UserReadGuard& user,
                                                    const QuestCompletionTournament& standing) {
    const auto half = TimeSpan((standing.TournamentEndDate - standing.TournamentStartDate).Ticks() / 2);
    const auto trialEnd = user.Alliance().UserTrialFinishExpectedDate();
    return !trialEnd || standing.TournamentStartDate + half > *trialEnd;
}

/// Returns whether the player's points count for the alliance's reward and multiplier, and if not, why. They count only
/// if the player became a full member of the alliance in the first half of the tournament.
DisplayState TournamentHelper::GetTournamentInfoDisplayState(const UserReadGuard& user,
                                                             const TournamentInfo& tournament) {
    const auto& events = user.GlobalEvents();
    const bool hasReward = !tournament.Quest->TournamentAlliancePointsBonuses.IsNullOrEmpty();
    // The reward and the multiplier are independent of each other. A quest can have either, both
    // or neither.
    const bool hasMultiplier = events.GetAllianceTournamentPointsToBonusScale(*tournament.State) != nullptr;
    // In a tournament without alliances, only the player's own points can multiply the rewards.
    if (!hasReward && !hasMultiplier && !tournament.Quest->TournamentForAlliances)
        return events.GetTournamentPointsToBonusScale(*tournament.State) ? DisplayState::PersonalBonuses
                                                                         : DisplayState::None;
    // From here on the result depends on the membership. A trial member gets `TrialPeriod`
    // whatever the expected end of the trial is, because this is tested before the date.
    if (!user.Alliance().HasAlliance()) return DisplayState::NotInAlliance;
    if (user.Alliance().UserIsTrial()) return DisplayState::TrialPeriod;
    // If the quest has both a multiplier and a reward, the result names only the multiplier. So
    // this state doesn't tell whether there is a reward, and code that needs to know must look at
    // the quest's bonuses.
    if (IsUserBeforeTournamentMiddle(user, *tournament.Standing))
        return hasMultiplier ? DisplayState::IsActiveAllianceMemberWithMultiplier
                             : DisplayState::IsActiveAllianceMemberWithReward;
    // The player has become a full member too late. Return what is lost: the reward, the multiplier or both.
    if (!hasReward) return DisplayState::NoMultiplier;
    return hasMultiplier ? DisplayState::NoRewardAndMultiplier : DisplayState::NoReward;
}

// True only for members who joined in time. A full member whose trial ended too late has one of
// the `No...` states and gets false here.
static bool IsFullMember(DisplayState state) {
    return state == DisplayState::IsActiveAllianceMemberWithMultiplier ||
           state == DisplayState::IsActiveAllianceMemberWithReward;
}

List<Ref<const BonusScale>> TournamentHelper::GetTournamentAlliancePointsBonuses(const UserReadGuard& user,
                                                                                 const TournamentInfo& tournament) {
    const auto& bonuses = tournament.Quest->TournamentAlliancePointsBonuses;
    // Null means that the player can't get the alliance's reward, either because the quest has
    // none or because the player's points don't count. `GetNeededPoints` relies on this.
    return !bonuses.IsNullOrEmpty() && IsFullMember(GetTournamentInfoDisplayState(user, tournament)) ? bonuses
                                                                                                     : nullptr;
}

// The text contains the whole requirement, not the points that are still missing: with 200 of 500
// points, it says 500. With exactly 500 points the result is "".
String TournamentHelper::GetNeededPoints(const UserReadGuard& user, const TournamentInfo& tournament) {
    const int32_t needed = tournament.Quest->UserRequiredPoints;
    return GetTournamentAlliancePointsBonuses(user, tournament) && tournament.Standing->AllianceUserPoints < needed
               ? Localized("form-tournament-generalInfo-allianceReward-placeholder", needed)
               : String("");
}

// The neutral result is 1, which leaves the rewards as they are. `PersonalBonuses` passes the
// check too, because there the player's own points count and no alliance is needed.
double TournamentHelper::GetTournamentMultiplier(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto state = GetTournamentInfoDisplayState(user, tournament);
    if (!IsFullMember(state) && state != DisplayState::PersonalBonuses) return 1;
    return user.GlobalEvents().GetTournamentPointsToBonusFactor(*tournament.State).value_or(1);
}

// Returns what the tournament offers, not what the player can get: unlike
// `GetTournamentMultiplier`, it doesn't look at the membership. The alliance's scale takes
// precedence over the personal one.
double TournamentHelper::GetMaxTournamentMultiplier(const UserReadGuard& user, const QuestState& state) {
    auto scale = user.GlobalEvents().GetAllianceTournamentPointsToBonusScale(state);
    if (!scale) scale = user.GlobalEvents().GetTournamentPointsToBonusScale(state);
    // Looks up the scale at the largest possible number of points, so that no mark can lie beyond
    // it. Without a scale the result is 1.
    return scale ? scale->GetPrev(std::numeric_limits<int64_t>::max(), 1) : 1;
}

// Besides returning the answer, this shows a message if the answer is false. `position` starts at
// 0, and a negative one means that there is no rank. With a `topCount` of 100, position 99 with 5
// points is in the top, and position 100 isn't.
bool TournamentHelper::CheckInRatingTop(int32_t position, int64_t points, int32_t topCount, bool isAlliance) {
    const bool isBelowTop = position >= topCount || points <= 0;
    const bool isRanked = position >= 0;
    if (!isBelowTop && isRanked) return true;
    // Having no points is tested before having no rank. So position -1 with 0 points gives the
    // "out of top" message, and position -1 with 5 points gives the one about not participating.
    if (isAlliance)
        ShowMessage(isBelowTop ? "forms-tournamentForm-allianceRatingsTab-leagueOutOfTop"
                               : "forms-tournamentForm-allianceRatingsTab-allianceDoNotParticipateInBonusCollection");
    else
        ShowMessage(isBelowTop ? "forms-GlobalMission-ratingsTab-userOutOfTop"
                               : "forms-GlobalMission-ratingsTab-userDoNotParticipateInBonusCollection");
    return false;
}

namespace {

/// The texts about a type of action that brings points. Each member is the end of a localization key. For example, the
/// key for the button "pve" is "form-globalEvent-requirment-buttonName-pve". A member is null if there is no such text.
struct StatsTexts {
    TournamentStatsType Type;
    const char* Name;
    const char* Button;
    const char* Explanation;
};
using enum TournamentStatsType;
// The order of the rows has no effect, because `TextOf` searches by type. A type without a row
// gets "" for all its texts. Rows may share texts: `ResourcesRobbed` has the same button as `PvP`.
// The strings are parts of localization keys, so they must match those keys exactly, even where
// they differ from the name of the type.
constexpr StatsTexts AllTexts[] = {
    {PvP, "destroyTroops", "destroyTroops", "pvpTournament"},
    {PvE, "pve", "pve", "pveTrainedTournament"},
    {TroopsTrained, "troopsTrained", "troopsTrained", "troopsTrainedTournament"},
    {ResourcesRobbed, "resourcesRobbed", "destroyTroops", "resourcesRobbedTournament"},
    {TowerTroopsKilled, "towerTroopsKilled", "towerTroopsKilled", "towerTroopsKilledTournament"},
    {BuildingsFinished, "buildingsFinished", "buildingsFinished", "sectorDevelopmentTournament"},
    {TechnologiesFinished, "technologiesFinished", "technologiesFinished", "sectorDevelopmentTournament"},
    {ExperienceGained, "getExperience", nullptr, "experienceGainedTournament"},
    {DynamicMineResourcesCollected, "dynamicMineResourcesCollected", "pve", "dynamicMineResourcesCollected"},
    {DynamicMinePvP, "dynamicMinePvP", "pve", "dynamicMinePvP"},
    {DragonMonsterKilled, "dragonMonsterKilled", "dragonMonsterKilled", "dragonMonsterKilled"},
    {DragonAbilityFinished, "dragonAbilityFinished", "dragonAbilityFinished", "dragonAbilityFinished"},
    {UpgradeAllianceCity, "upgradeAllianceCity", "upgradeAllianceCity", "upgradeAllianceCity"},
    {DowngradeEnemyAllianceCity, "downgradeEnemyAllianceCity", "downgradeEnemyAllianceCity", "upgradeAllianceCity"},
    {AllianceCityTroopsKilled, "allianceCityToopsKilled", "allianceCityToopsKilled", "upgradeAllianceCity"},
    {TowerMassacre, "TowerMassacre", "TowerMassacre", "TowerMassacre"},
    {InventoryItemFinished, "InventoryItemFinished", "InventoryItemFinished", nullptr},
    {SkillFinished, "SkillFinished", "SkillFinished", nullptr},
    {PvEPayout, "radar", "radar", "GetUnits"},
    {TroopsRevive, "troopsRevive", "troopsRevive", nullptr},
    {TroopsBuy, "troopsBuy", "troopsBuy", nullptr},
    {TechnologiesFinishedWithAdvancedBonuses, "technologiesFinished", "technologiesFinished", "TechnologiesFinished"},
    {AllianceCityFlags, "allianceCityFlags", "allianceCityFlags", "allianceCityFlags"},
    {GeneralsExperience, "GeneralExperience", "GeneralExperience", "GeneralExperience"},
    {GeneralsRankUp, "GeneralRankUp", "GeneralRankUp", "GeneralRankUpAwakening"},
    {GeneralsAwakening, "GeneralAwakening", "GeneralAwakening", "GeneralRankUpAwakening"},
};

// `part` is a pointer to a member and selects the column of the table, so that one search serves
// names, buttons and explanations.
String TextOf(TournamentStatsType type, const char* StatsTexts::*part, std::string_view begin) {
    const auto found = std::ranges::find(AllTexts, type, &StatsTexts::Type);
    // Both a missing row and a null column give "", so no incomplete key is looked up. For
    // example, `ExperienceGained` has a row, but its button text is "".
    return found != std::end(AllTexts) && found->*part ? Localized(String(begin) + found->*part) : String("");
}

}

String TournamentHelper::GetRequirementName(TournamentStatsType type) {
    return TextOf(type, &StatsTexts::Name, "form-globalEvent-requirment-name-");
}
String TournamentHelper::GetRequirementButton(TournamentStatsType type) {
    return TextOf(type, &StatsTexts::Button, "form-globalEvent-requirment-buttonName-");
}

// Has its own list because it covers types without a row in `AllTexts`, such as
// `PvPWithCvCCompetitor`. Types that aren't listed give "".
String TournamentHelper::DescriptionByStats(TournamentStatsType type) {
    using enum TournamentStatsType;
    switch (type) {
    case PvP: return Localized("forms-cvcTournament-Pvp");
    case PvE: return Localized("forms-cvcTournament-PvE");
    case BuildingsFinished: return Localized("forms-cvcTournament-BuildingsFinished");
    case TechnologiesFinished: return Localized("forms-cvcTournament-TechnologiesFinished");
    case PvPWithCvCCompetitor: return Localized("forms-cvcTournament-PvPWithCvCCompetitor");
    case PvPWithoutCvCCompetitor: return Localized("forms-cvcTournament-PvPWithoutCvCCompetitor");
    default: return "";
    }
}
String TournamentHelper::GetExplanation(TournamentStatsType type) {
    return TextOf(type, &StatsTexts::Explanation, "controls-formHelper-tournamentForm-");
}

// First explains why the player gets no multiplier or reward. Only if the display state gives no
// such reason does the text depend on the factor itself.
String TournamentHelper::GetMultiplierExplanation(const UserReadGuard& user, const TournamentInfo& tournament) {
    const auto& events = user.GlobalEvents();
    const auto factor = events.GetTournamentPointsToBonusFactor(*tournament.State);
    switch (GetTournamentInfoDisplayState(user, tournament)) {
    case DisplayState::NotInAlliance:
        return Localized("forms-tournament-pointsCoefficient-unavailable-userNotInAlliance");
    case DisplayState::TrialPeriod:
        // Trial members get one of three texts: there is no factor, only the multiplier is
        // unavailable, or the reward is unavailable as well.
        if (!factor) return Localized("forms-tournament-pointsCoefficient-unavailable-userHasTraineeRank-noMultiplier");
        return Localized(
            tournament.Quest->TournamentAlliancePointsBonuses.IsNullOrEmpty()
                ? "forms-tournament-pointsCoefficient-unavailable-userHasTraineeRank"
                : "forms-tournament-pointsCoefficient-unavailable-userHasTraineeRank-unavailableRewardAndMultiplier");
    case DisplayState::NoReward:
        return Localized("forms-tournament-joinedAllianceAfterTournamentsMiddle-rewardUnavailable");
    case DisplayState::NoMultiplier:
        return Localized("forms-tournament-joinedAllianceAfterTournamentsMiddle-multiplierUnavailable");
    case DisplayState::NoRewardAndMultiplier:
        return Localized("forms-tournament-joinedAllianceAfterTournamentsMiddle-multiplierAndRewardUnavailable");
    default: break;
    }
    if (!factor) return "";
    // A factor of 1.5 has already been reached, so the text says so. With a factor of 1, the text
    // explains the multiplier instead, and depends on whether the alliance's points or the
    // player's own points count.
    if (*factor > 1) return Localized("forms-tournament-pointsCoefficient-explanation-coeffWasReached");
    return Localized(events.GetAllianceTournamentPointsToBonusScale(*tournament.State)
                         ? "forms-tournament-pointsAllianceCoefficient-explanation"
                         : "forms-tournament-pointsCoefficient-explanation");
}

// The three states for a late end of the trial share one text, because the reason is the same
// whatever is lost. Players without an alliance get "" here, although `GetMultiplierExplanation`
// has a text for them.
String TournamentHelper::GetTrialWarning(DisplayState state) {
    switch (state) {
    case DisplayState::TrialPeriod:
        return Localized("forms-tournament-userOnTrial-warrning-userCollectedPointsOutOfAllianceCounter");
    case DisplayState::NoReward:
    case DisplayState::NoMultiplier:
    case DisplayState::NoRewardAndMultiplier:
        return Localized("forms-tournament-trialEndedAfterMiddle-warrning-userCollectedPointsOutOfAllianceCounter");
    default: return "";
    }
}

String TournamentHelper::GetRoundNumber(int32_t round) {
    static constexpr const char* Names[] = {"one", "two", "three", "four", "five"};
    // Rounds start at 1, so round 3 uses `Names[2]` and the key "common-romanNumber-three".
    // Numbers outside 1 to 5, such as 0 or 6, are shown as plain digits.
    return round >= 1 && round <= 5 ? Localized(String("common-romanNumber-") + Names[round - 1]) : ToString(round);
}

String TournamentHelper::GetLeagueName(int32_t league) {
    // The names run against the numbers: league 1 is "sixLeague" and league 6 is "firstLeague".
    static constexpr const char* Names[] = {"six", "fifth", "fourth", "third", "second", "first"};
    // Keeps the index below within the array: if the number of leagues changes, the build fails
    // until the names are adapted.
    static_assert(std::size(Names) == RatingManager::LeaguesCount);
    const bool isKnown = league >= 1 && league <= RatingManager::LeaguesCount;
    // A number outside the known range gets the name of league 1.
    return Localized(String("forms-GlobalMission-") + Names[isKnown ? league - 1 : 0] + "League");
}

}
