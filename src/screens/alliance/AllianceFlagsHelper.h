#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class LocationNote;
class QuestCompletionTournament;
class UserReadGuard;

/// Alliances' cities while their alliances fight for flags.
class AllianceFlagsHelper {
public:
    /// What speaks against attacking the city for its flags; "" for nothing, and while there is no tournament.
    static String GetAlert(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Attacks it at once, after the player has agreed to get no flag, or not at all while his alliance has to wait.
    static void ValidateAttack(int64_t cityId, Action<> attack);
    /// The same for scouts, whom only the wait between two alliances keeps away.
    static void ValidateIntelligence(int64_t cityId, const Action<>& scout);
    /// Flags of a city whose points are the same.
    struct FlagsOfKind {
        int32_t Kind;
        int32_t Count;
    };
    /// All that the city holds in a tournament, the most valuable first. `ownKind` is that of its own flag, which isn't
    /// always listed.
    static List<FlagsOfKind> CountFlags(const UserReadGuard& user, const Ref<const LocationNote>& city,
                                        int32_t tournamentId, int32_t ownKind);
    /// More effects for an alliance whose own flag was at home at the end.
    static int32_t GetAdditionaBuff(const QuestCompletionTournament& standing);
    /// It has flags that alliances fight for now.
    static bool HasFlags(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// What it holds counts in the tournament that runs.
    static bool IsInTournament(const UserReadGuard& user, const Ref<const LocationNote>& city);
};

}
