#pragma once

#include "screens/troops/TroopsFilterHelper.h"

namespace vantrel {

class SceneObject;
class UserNote;
enum class ResourceTypeId : int32_t;

/// What is checked before troops leave, and where the player gets to afterwards. Whoever is refused is told why.
class TroopsSendingHelper {
public:
    using Counts = TroopsFilterHelper::Counts;
    using State = TroopsSendingState;
    template <class T>
    using Optional = std::optional<T>;

    // What speaks against an action that concerns alliances.

    VANTREL_NESTED_ENUM(Checks, int32_t,
        HasAllianceCity = 0, IsTrial = 1, IsBeginner = 2, IsUserBeginner = 3, IsAllianceDissolve = 4,
        IsNotBurnLevel = 5, UserInAlliance = 6)
    struct ChecksInfo {
        // The target; either may be absent.
        Ref<const LocationNote> CityNote;
        Ref<const UserNote> SectorNote;
        List<Checks> CheckList;
        int64_t AllianceId = 0;

        /// The player may go on in spite of it.
        bool NeedAction = false;
        String LocalizeKey;
        String LocalizedText() const;
    };
    /// True when something does; the first such thing is in `info`.
    static bool TryGetAlert(const UserReadGuard& user, ChecksInfo& info);

    // Against players.

    /// Runs the action, if need be after a question.
    static void CheckAndWarnNewbie(const Ref<const UserNote>& target, TroopsOrderId order, Action<> action);
    /// The player himself has a place on the map.
    static bool IfUserOnMap();
    /// Another army, or scouts, may leave; else the player is told how many there can be.
    static bool CheckMarches(const State& state);
    /// The screen where the player chooses who goes, unless all that can leave are on their way.
    static void Open(const Ref<State>& state);
    static bool CheckIsUserNoteOnMap(const Ref<const UserNote>& note);
    static void OpenTroopsSending(TroopsOrderId order, const Ref<const UserNote>& target, const Ref<State>& state);
    /// The same, where the day's robberies may be used up.
    static void CheckAndOpenRobbery(const Ref<const UserNote>& target, const Ref<State>& state);
    static void CheckAndOpenMissile(const Ref<const UserNote>& target, const Ref<State>& state);
    /// Against an ally, or anybody else.
    static bool CheckMissileStrikeAvailable(bool isAlly);
    /// Opens where missiles are sold, a special offer or the market; null while none are.
    static Action<> FindMissilesOnSale(const UserReadGuard& user, bool onlyHidden);
    /// Something was selected. Both may be absent.
    static bool CheckTroopsSelection(const Ref<TroopsPayload>& payload, const Ref<Troops>& bunkerTroops);

    /// Scouts alone can't fight.
    static bool CheckReconSelectionForAttack(const Ref<TroopsPayload>& payload, const Ref<Troops>& bunkerTroops);

    /// What was sent, to show the player the right screen.
    struct SuccesfullySentState {
        bool FromBunker = false;
        bool FromGlobalMap = false;
        Optional<int32_t> ExternalSlotId = {};
        Optional<int64_t> TroopsOwnerId = {};
        Optional<int64_t> CooperativeAttackId = {};
        TroopsOrderId OrderId{};
        bool HasCommandCenter = false;
    };
    static void OnUnitSuccesfullySend(const SuccesfullySentState& sent);

    // What stopped a selection, and the way to raise that limit.

    static void OnPowerLimitWasReached(const UserReadGuard& user);
    static void OnConsumptionLimitReached(const UserReadGuard& user, int32_t technologyTypeId);
    static void OnCapacityLimitWasReached();

    // Robbers are measured by what they can carry, others by their number.

    static bool IsRobberyOfPlayer(TroopsOrderId order, MapObjectTypeId targetType, int64_t targetId) {
        return order == TroopsOrderId::Robbery && targetType == MapObjectTypeId::UserOrLocation && targetId >= 1;
    }
    static String GetCapabilityText(bool isRobberyOfPlayer);
    /// The troops may be absent.
    static double GetCapabilityValue(const UserReadGuard& user, bool isRobberyOfPlayer, const Ref<Troops>& troops);

    // Dynamic mines.

    struct MineParameters {
        double Speed = 1;
        double ResourceCount = 0;
        ResourceTypeId ResourceType{};
    };
    static MineParameters GetDynamicMineParameters(const UserReadGuard& user, const DynamicMineInfo& mine);
    /// How many more the player may mine at once.
    static int32_t GetHarvestCount(const UserReadGuard& user, const DynamicMineInfo& mine);
    static bool ValidateDynamicMineHarvestAmount(const UserReadGuard& user, const DynamicMineInfo& mine);

    // Selections. Absent counts are taken for none where the comment doesn't say more.

    /// A new one with both.
    static Counts AddTwoDictionaries(const Counts& first, const Counts& second);
    /// What is left above 0.
    static Counts SubstractDictionaries(const Counts& basic, const Counts& current);
    /// The part of a selection that there is, and the rest of it.
    static std::pair<Counts, Counts> MergeDictionary(const Counts& selected, const Counts& existing);
    /// A copy in which the additional counts take the place of those before.
    static Ref<Troops> UpdateSelectedTroops(const Ref<Troops>& selected, const Counts& additional);
    static Counts GetTroopsByKindId(const Counts& troops, TroopsKindId kind, bool unselect);
    /// Sector and bunker together.
    static Ref<TroopsPayload> GetGeneralSelectedTroopspayload(const Ref<TroopsPayload>& payload,
                                                              const Ref<Troops>& bunkerTroops);

    // What the sending screen shows.

    static bool IsBunkerFunctionality(TroopsOrderId order, TroopsFilterCategories filter) {
        return filter == TroopsFilterCategories::ThisUserInBunker || order == TroopsOrderId::Bunker;
    }
    static bool AreBunkerTroopsNecessaryToShow(TroopsFilterCategories filter, TroopsOrderId order);
    /// Troops go out rather than being brought back.
    static bool GetDirectionType(TroopsFilterCategories filter);
    /// However many they are, they may come home.
    static bool IsWayHome(const State& state) {
        return state.FilterSettings.OrderId == TroopsOrderId::Return || !GetDirectionType(state.Filter.CategoryFilter);
    }
};

}
