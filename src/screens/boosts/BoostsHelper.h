#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "base/TimeSpan.h"
#include "screens/boosts/BoostState.h"

namespace vantrel {

enum class AllianceHelpRequestTypeId : int32_t;

/// How something that runs is finished earlier.
VANTREL_ENUM(BoostTypes, int32_t, BoostWithCrystals = 0, BoostWithItems = 1, FreeBoost = 2, HelpRequest = 3)

/// Speeding up what runs: constructions, research, training, marches.
class BoostsHelper {
public:
    /// `helpType` is what the alliance can be asked for; absent for nothing.
    static BoostTypes GetBoostType(const UserReadGuard& user, bool hasFreeBoost,
                                   std::optional<AllianceHelpRequestTypeId> helpType, SceneLayer layer);
    static String GetBoostButtonText(BoostTypes type);

    /// Whether the player has items for it.
    static bool HasTimeBoostItems(const UserReadGuard& user, SceneLayer layer);

    /// Until it can be finished for nothing; may be below 0.
    static TimeSpan GetBoostLeftTime(const UserReadGuard& user, std::optional<TimeSpan> leftTime);
    static TimeSpan GetTotalQeueueTime(const UserReadGuard& user, const List<Ref<TroopsOrder>>& orders,
                                       bool includeWaiting);

    /// The form that offers the items.
    static void OpenBoostForm(const Ref<BoostState>& target);
    template <class T>
    static void OpenBoostForm(const UserRef<T>& target) {
        OpenBoostForm(BoostState::For(target));
    }
};

}
