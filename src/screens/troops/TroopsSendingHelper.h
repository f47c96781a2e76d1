#pragma once

#include "screens/troops/TroopsFilterHelper.h"

namespace vantrel {

class SceneObject;
class UserNote;
enum class ResourceTypeId : int32_t;

/// Checks whether the player may send troops, and opens the next screen after they were sent. If a check fails, the
/// player gets a message with the reason.
class TroopsSendingHelper {
public:
    using Counts = TroopsFilterHelper::Counts;
    using State = TroopsSendingState;
    template <class T>
    using Optional = std::optional<T>;

    // Checks before actions against alliances, their cities or their members.

    VANTREL_NESTED_ENUM(Checks, int32_t,
        HasAllianceCity = 0, IsTrial = 1, IsBeginner = 2, IsUserBeginner = 3, IsAllianceDissolving = 4,
        IsNotBurnLevel = 5, UserInAlliance = 6)
    struct ChecksInfo {
        // The city and the player that are the target of the action. Each of them can be null.
        Ref<const LocationNote> CityNote;
        Ref<const UserNote> SectorNote;
        List<Checks> CheckList;
        int64_t AllianceId = 0;

        /// True if the player may continue after confirming the warning.
        bool NeedAction = false;
        String LocalizeKey;
        String LocalizedText() const;
    };
    /// Returns the checks before the player sends troops with this order to a tower or an alliance's city.
    static List<Checks> ChecksFor(const LocationNote& place, TroopsOrderId order);
    /// Runs the checks in `info`. If one fails, returns true and stores the reason in `info`.
    static bool TryGetAlert(const UserReadGuard& user, ChecksInfo& info);
    /// Runs the checks in `info`, and then the action. If a check fails, shows the reason instead. If the reason is
    /// only a warning, the action runs after the player has confirmed it.
    static void CheckAndRun(ChecksInfo info, Action<> action);

    // Functions about actions against other players.

    /// Runs the action if the rules for novices allow it. A novice may have to confirm a warning first.
    static void CheckAndWarnNewbie(const Ref<const UserNote>& target, TroopsOrderId order, Action<> action);
    /// Checks whether the player's own base is on the map.
    static bool IfUserOnMap();
    /// Checks whether the player may send one more march. If not, informs the player about the limit.
    static bool CheckMarches(const State& state);
    /// Opens the screen where the player selects the troops. If the player can't send another march, shows a message
    /// instead.
    static void Open(const Ref<State>& state);
    static bool CheckIsUserNoteOnMap(const Ref<const UserNote>& note);
    static void OpenTroopsSending(TroopsOrderId order, const Ref<const UserNote>& target, const Ref<State>& state);
    /// Lets the player select troops for a robbery. Asks for a confirmation if the target is an ally or if a limit for
    /// robberies is reached.
    static void CheckAndOpenRobbery(const Ref<const UserNote>& target, const Ref<State>& state);
    static void CheckAndOpenMissile(const Ref<const UserNote>& target, const Ref<State>& state);
    /// Returns true if the player has a missile and may launch it now. Otherwise informs the player. Only hidden
    /// missiles can hit allies, so others are ignored if `isAlly` is true.
    static bool CheckMissileStrikeAvailable(bool isAlly);
    /// Returns an action that opens a shop with missiles, or null if none are on sale. If `onlyHidden` is true, only
    /// searches for hidden missiles, which can also hit allies.
    static Action<> FindMissilesOnSale(const UserReadGuard& user, bool onlyHidden);
    /// Checks whether the player has selected any troops. Both arguments can be null.
    static bool CheckTroopsSelection(const Ref<TroopsPayload>& payload, const Ref<Troops>& bunkerTroops);

    /// Checks that the selection doesn't consist only of scouts, because scouts can't fight.
    static bool CheckReconSelectionForAttack(const Ref<TroopsPayload>& payload, const Ref<Troops>& bunkerTroops);

    /// Information about the troops that were sent. It determines which screen is opened next.
    struct SuccessfullySentState {
        bool FromBunker = false;
        bool FromGlobalMap = false;
        Optional<int32_t> ExternalSlotId = {};
        Optional<int64_t> TroopsOwnerId = {};
        Optional<int64_t> CooperativeAttackId = {};
        TroopsOrderId OrderId{};
        bool HasCommandCenter = false;
    };
    static void OnUnitSent(const SuccessfullySentState& sent);

    // Messages about limits that a selection exceeds. They offer a way to raise the limit.

    static void OnPowerLimitWasReached(const UserReadGuard& user);
    static void OnConsumptionLimitReached(const UserReadGuard& user, int32_t technologyTypeId);
    static void OnCapacityLimitWasReached();

    // In a robbery of a player, the amount of resources that the troops can carry is shown. Otherwise their number is
    // shown.

    static bool IsRobberyOfPlayer(TroopsOrderId order, MapObjectTypeId targetType, int64_t targetId) {
        return order == TroopsOrderId::Robbery && targetType == MapObjectTypeId::UserOrLocation && targetId >= 1;
    }
    static String GetCapabilityText(bool isRobberyOfPlayer);
    /// Returns how many resources the troops can carry for a robbery of a player, otherwise the number of troops.
    /// `troops` can be null.
    static double GetCapabilityValue(const UserReadGuard& user, bool isRobberyOfPlayer, const Ref<Troops>& troops);

    // Functions about dynamic mines.

    struct MineParameters {
        double Speed = 1;
        double ResourceCount = 0;
        ResourceTypeId ResourceType{};
    };
    static MineParameters GetDynamicMineParameters(const UserReadGuard& user, const DynamicMineInfo& mine);
    /// Returns how many dynamic mines the player may still occupy. `mine` never counts as occupied, so the player can
    /// send more troops to it.
    static int32_t GetHarvestCount(const UserReadGuard& user, const DynamicMineInfo& mine);
    static bool ValidateDynamicMineHarvestAmount(const UserReadGuard& user, const DynamicMineInfo& mine);

    // Functions for selections of troops. A null dictionary means that no troops are selected.

    /// Returns a copy of `selected`, in which the numbers from `additional` replace the previous ones.
    static Ref<Troops> UpdateSelectedTroops(const Ref<Troops>& selected, const Counts& additional);
    static Counts GetTroopsByKindId(const Counts& troops, TroopsKindId kind, bool unselect);
    /// Returns the selected troops from the base and the bunker together. Also copies the order and the generals from
    /// `payload`.
    static Ref<TroopsPayload> GetTotalSelection(const Ref<TroopsPayload>& payload,
                                                              const Ref<Troops>& bunkerTroops);

    // Rules about what the screen for sending troops shows.

    static bool IsBunkerFunctionality(TroopsOrderId order, TroopsFilterCategories filter) {
        return filter == TroopsFilterCategories::ThisUserInBunker || order == TroopsOrderId::Bunker;
    }
    static bool AreBunkerTroopsNecessaryToShow(TroopsFilterCategories filter, TroopsOrderId order);
    /// Returns true if troops of this category leave the base to carry out an order. Returns false if they can only
    /// return.
    static bool GetDirectionType(TroopsFilterCategories filter);
    /// Returns true if the troops return home. The limits for marches don't apply then.
    static bool IsWayHome(const State& state) {
        return state.FilterSettings.OrderId == TroopsOrderId::Return || !GetDirectionType(state.Filter.CategoryFilter);
    }
};

}
