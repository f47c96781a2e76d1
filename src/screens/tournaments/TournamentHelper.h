#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/player/UserRef.h"

namespace vantrel {

class BonusScale;
class Quest;
class QuestCompletionTournament;
class QuestState;
class UserReadGuard;
enum class QuestStateId : int32_t;
enum class TournamentStatsType : int32_t;

/// Describes whether the player gets the alliance's reward and multiplier, and if not, why.
VANTREL_ENUM(TournamentMultiplierDisplayState, int32_t,
    NotInAlliance = 0, TrialPeriod = 1, IsActiveAllianceMemberWithMultiplier = 2, IsActiveAllianceMemberWithReward = 3,
    NoReward = 4, NoMultiplier = 5, NoRewardAndMultiplier = 6, PersonalBonuses = 7, FirstJoinedAllianceAfterStart = 8,
    None = 9)

/// A tournament with the player's standing. The game stores tournaments as quests. Converts to false if the quest isn't
/// a tournament.
struct TournamentInfo {
    Ref<QuestState> State;
    Ref<const vantrel::Quest> Quest;
    Ref<QuestCompletionTournament> Standing;

    TournamentInfo(const UserReadGuard& user, const Ref<QuestState>& state);
    TournamentInfo(const UserReadGuard& user, const UserRef<QuestState>& state)
        : TournamentInfo(user, state.Get(user)) {}
    explicit operator bool() const noexcept { return Quest && Standing; }

    bool IsCompleted() const;
    /// Returns true while the tournament is running, and after its end until the player has collected the reward.
    bool IsOpen(const UserReadGuard& user) const;
    /// Returns the type of action that brings points in the tournament. If there are several, returns only the first.
    TournamentStatsType StatsType() const;
    /// Returns true if alliances compete for the flags of their cities.
    bool IsForFlags() const;
    /// Returns all points that the player has earned.
    int64_t UserPoints() const;
};

/// Helper functions for tournaments. They return the player's standing and texts for screens.
class TournamentHelper {
public:
    /// Returns the tournaments in which the player can take part. Completed ones come first.
    static List<Ref<QuestState>> GetTournamentsToShow(const UserReadGuard& user);
    /// Returns true if the screens describe the tournament as a competition between alliances, for example with a mark
    /// in the list of events.
    static bool IsAllianceMarkerRequired(const Ref<const Quest>& quest);
    /// Returns the state of the tournament. A running tournament is `New` during its first day, but only until the
    /// player has earned points. In a tournament for flags, points make no difference.
    static QuestStateId GetTournamentStateId(const UserReadGuard& user, const TournamentInfo& tournament);
    /// Returns the time until the tournament ends, or "" if it has ended.
    static String GetTournamentDuration(const UserReadGuard& user, const QuestState& state);

    static TournamentMultiplierDisplayState GetTournamentInfoDisplayState(const UserReadGuard& user,
                                                                          const TournamentInfo& tournament);
    /// Returns true if the player became a full member of the alliance in the first half of the tournament. Only then
    /// the player gets the alliance's rewards.
    static bool IsUserBeforeTournamentMiddle(const UserReadGuard& user, const QuestCompletionTournament& standing);
    /// Returns the possible rewards for the alliance's points. Returns null if the tournament has none, or if the
    /// player can't get them. Only players who became full members of the alliance early enough can get them.
    static List<Ref<const BonusScale>> GetTournamentAlliancePointsBonuses(const UserReadGuard& user,
                                                                          const TournamentInfo& tournament);
    /// Returns a text with the total number of points that a member must earn to get the alliance's rewards. Returns ""
    /// if the player already has enough points.
    static String GetNeededPoints(const UserReadGuard& user, const TournamentInfo& tournament);
    /// Returns the number by which the player's rewards are multiplied now. This is 1 if the player has no multiplier.
    static double GetTournamentMultiplier(const UserReadGuard& user, const TournamentInfo& tournament);
    static double GetMaxTournamentMultiplier(const UserReadGuard& user, const QuestState& state);

    /// Returns true if a ranking with `topCount` rows contains the place `position`, which starts at 0 and is negative
    /// if there is no place yet. Otherwise shows a message with the reason and returns false.
    static bool CheckInRatingTop(int32_t position, int64_t points, int32_t topCount, bool isAlliance);

    // The following functions return texts. They return "" if there is none.

    /// Returns the text that says how to earn points with this type of action.
    static String GetRequirementName(TournamentStatsType type);
    /// Returns the label of the button that leads to the place where the player can do this type of action.
    static String GetRequirementButton(TournamentStatsType type);
    /// Describes how to earn points in a round between two alliances.
    static String DescriptionByStats(TournamentStatsType type);
    static String GetExplanation(TournamentStatsType type);
    /// Explains what the multiplier depends on, or why the player has none. Returns "" if the tournament has no
    /// multiplier.
    static String GetMultiplierExplanation(const UserReadGuard& user, const TournamentInfo& tournament);
    /// Returns a warning if the player's points don't count for the alliance, or "" if they do.
    static String GetTrialWarning(TournamentMultiplierDisplayState state);
    static String GetRoundNumber(int32_t round);
    static String GetLeagueName(int32_t league);
};

}
