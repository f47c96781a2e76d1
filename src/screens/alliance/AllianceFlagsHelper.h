#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class LocationNote;
class QuestCompletionTournament;
class UserReadGuard;

/// Helper functions for the tournament in which alliances capture flags from each other's cities.
class AllianceFlagsHelper {
public:
    /// Returns a text that explains why an attack on the city can't capture a flag. Returns "" if the attack can
    /// capture one, or if no tournament is running.
    static String GetAlert(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Calls `attack` if the attack can capture a flag. Otherwise warns the player first. If the player's alliance has
    /// to wait before it can attack this city again, only shows the remaining time.
    static void ValidateAttack(int64_t cityId, Action<> attack);
    /// Calls `scout`, even if the city has no flag to capture. But if the player's alliance has to wait before it can
    /// attack this city again, only shows the remaining time.
    static void ValidateIntelligence(int64_t cityId, const Action<>& scout);
    /// The number of flags of one category in a city. Flags of the same category bring the same number of points.
    struct FlagsOfCategory {
        int32_t Category;
        int32_t Count;
    };
    /// Counts the flags of each category that the city holds in this tournament, starting with the most valuable
    /// category. `ownCategory` is the category of the city's own flag. The server's list of flags can lack this flag,
    /// and then it is counted too.
    static List<FlagsOfCategory> CountFlags(const UserReadGuard& user, const Ref<const LocationNote>& city,
                                            int32_t tournamentId, int32_t ownCategory);
    /// Alliances get buffs as a reward in the tournament. Returns how many more buffs the alliance gets because it has
    /// kept its own flag until the end. Returns 0 if it has lost this flag.
    static int32_t GetAdditionalBuff(const QuestCompletionTournament& standing);
    /// Returns true if the city has flags of the running tournament.
    static bool HasFlags(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Returns true if the city takes part in the running tournament.
    static bool IsInTournament(const UserReadGuard& user, const Ref<const LocationNote>& city);
};

}
