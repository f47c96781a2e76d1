#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "base/TimeSpan.h"
#include "screens/boosts/BoostState.h"

namespace vantrel {

enum class AllianceHelpRequestTypeId : int32_t;

/// The ways to finish a job earlier. `BoostWithCrystals` means that the player pays gold.
VANTREL_ENUM(BoostTypes, int32_t, BoostWithCrystals = 0, BoostWithItems = 1, FreeBoost = 2, HelpRequest = 3)

/// Helper functions for speeding up jobs such as constructions, research, training and marches.
class BoostsHelper {
public:
    /// Returns what the button for finishing a job earlier does. This is the first of these actions that is possible:
    /// finish the job for free (`hasFreeBoost`), ask the alliance for help, use items, or pay gold. `helpType` is null
    /// if the alliance can't help with the job. `layer` is the scene of the job, because some items work only in one
    /// scene.
    static BoostTypes GetBoostType(const UserReadGuard& user, bool hasFreeBoost,
                                   std::optional<AllianceHelpRequestTypeId> helpType, SceneLayer layer);
    static String GetBoostButtonText(BoostTypes type);

    /// Returns true if the player has items that save time in this scene.
    static bool HasTimeBoostItems(const UserReadGuard& user, SceneLayer layer);

    /// Returns the time until the player can finish the job for free. If the player can do this now, the result is 0 or
    /// negative.
    static TimeSpan GetBoostLeftTime(const UserReadGuard& user, std::optional<TimeSpan> leftTime);
    /// Returns true if the player can finish a job with this remaining time for free now or soon, so that it is hardly
    /// useful to pay gold. Example: if the last 5 minutes are free, the result is true for the last 10 minutes.
    static bool IsSoonFree(const UserReadGuard& user, TimeSpan leftTime);
    static TimeSpan GetTotalQueueTime(const UserReadGuard& user, const List<Ref<TroopsOrder>>& orders,
                                      bool includeWaiting);

    /// Opens the screen where the player can use items.
    static void OpenBoostForm(const Ref<BoostState>& target);
    template <class T>
    static void OpenBoostForm(const UserRef<T>& target) {
        OpenBoostForm(BoostState::For(target));
    }
};

}
