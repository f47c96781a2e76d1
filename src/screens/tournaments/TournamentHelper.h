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

/// Whether the player gets what his alliance earns in a tournament, and the multiplier of the prizes.
VANTREL_ENUM(TournamentMultiplierDisplayState, int32_t,
    NotInAlliance = 0, TrialPeriod = 1, IsActiveAllianceMemberWithMultiplier = 2, IsActiveAllianceMemberWithReward = 3,
    NoReward = 4, NoMultiplier = 5, NoRewardAndMultiplier = 6, PersonalBonuses = 7, FirstJoinedAllianceAfterStart = 8,
    None = 9)

/// A tournament that the player takes part in. False for other quests.
struct TournamentInfo {
    Ref<QuestState> State;
    Ref<const vantrel::Quest> Quest;
    Ref<QuestCompletionTournament> Standing;

    TournamentInfo(const UserReadGuard& user, const Ref<QuestState>& state);
    TournamentInfo(const UserReadGuard& user, const UserRef<QuestState>& state)
        : TournamentInfo(user, state.Get(user)) {}
    explicit operator bool() const noexcept { return Quest && Standing; }

    bool IsCompleted() const;
    /// Its reward hasn't been taken yet.
    bool IsOpen(const UserReadGuard& user) const;
    /// What it scores first of all.
    TournamentStatsType StatsType() const;
    /// The alliances fight for the flags of their cities.
    bool IsForFlags() const;
    /// All that the player has collected.
    int64_t UserPoints() const;
};

/// How the player stands in tournaments, and what screens say of it.
class TournamentHelper {
public:
    /// In the order of the list of events.
    static List<Ref<QuestState>> GetTournamentsToShow(const UserReadGuard& user);
    /// For alliances.
    static bool IsAllianceMarkerRequired(const Ref<const Quest>& quest);
    /// New for a day, until the player has begun.
    static QuestStateId GetTournamentStateId(const UserReadGuard& user, const TournamentInfo& tournament);
    /// The time left, "" for none.
    static String GetTournamentDuration(const UserReadGuard& user, const QuestState& state);

    static TournamentMultiplierDisplayState GetTournamentInfoDisplayState(const UserReadGuard& user,
                                                                          const TournamentInfo& tournament);
    /// Who joined his alliance later gets nothing of what it earns.
    static bool IsUserBeforeTournamentMiddle(const UserReadGuard& user, const QuestCompletionTournament& standing);
    /// What the alliance's points bring to the player; absent when they don't.
    static List<Ref<const BonusScale>> GetTournamentAlliancePointsBonuses(const UserReadGuard& user,
                                                                          const TournamentInfo& tournament);
    /// How many points give the player a share in that, while he has too few; "" otherwise.
    static String GetNeededPoints(const UserReadGuard& user, const TournamentInfo& tournament);
    /// Of the prizes; 1 for none.
    static double GetTournamentMultiplier(const UserReadGuard& user, const TournamentInfo& tournament);
    static double GetMaxTournamentMultiplier(const UserReadGuard& user, const QuestState& state);

    /// False, and the player is told why, when nobody with that place, from 0 on, gets a prize.
    static bool CheckInRatingTop(int32_t position, int64_t points, int32_t topCount, bool isAlliance);

    // Texts, "" for none.

    /// What to do for points, and the button that leads there.
    static String GetRequirementName(TournamentStatsType type);
    static String GetRequirementButton(TournamentStatsType type);
    /// What counts in a round between two alliances.
    static String DescriptionByStats(TournamentStatsType type);
    static String GetExplanation(TournamentStatsType type);
    /// What the multiplier depends on, or why the player has none.
    static String GetMultiplierExplanation(const UserReadGuard& user, const TournamentInfo& tournament);
    /// That his points don't count for the alliance.
    static String GetTrialWarning(TournamentMultiplierDisplayState state);
    static String GetRoundNumber(int32_t round);
    static String GetLeagueName(int32_t league);
};

}
