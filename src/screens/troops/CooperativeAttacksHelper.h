#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Limit.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class AllianceEmblemContext;
class BlackMarketItem;
class CooperativeAttackSlot;
class LocationNote;
class Resources;
class UserReadGuard;
enum class BlackMarketItemId : int32_t;
struct TroopsFilterSettings;

/// Joint attacks: a member of the alliance starts one and others send him their troops, each into a slot. The initiator
/// has a record of his own of it, with what he alone may know.
class CooperativeAttacksHelper {
public:
    using Id = std::optional<int64_t>;

    /// What keeps the player from starting one now; absent for nothing.
    static String GetCreationAlert(const UserReadGuard& user);
    static bool CheckIfUserCanCreateAttack(const UserReadGuard& user);
    static bool CheckIfCanRemoveAttack(const UserReadGuard& user, int64_t initiatorId);
    /// Of who holds the tower or city; false when nobody known does.
    static bool SetAllianceEmblem(const LocationNote& location, AllianceEmblemContext& emblem);

    /// All troops in the slots together.
    struct CooperativeAttackData {
        double Offense = 0;
        double Defense = 0;
        /// In money by the hour; above 0.
        double Consumption = 0;
        // How many slots have a general of that element.
        int32_t Rocks = 0, Papers = 0, Scissors = 0;
    };
    static CooperativeAttackData GetCooperativeAttackData(const List<Ref<CooperativeAttackSlot>>& slots);
    struct Power {
        double Attack, Defence;
    };
    /// Of one member's troops, with the attack's bonus. Absent for none.
    static std::optional<Power> GetTotalPowerParams(const UserReadGuard& user, Id initiatorId, Id ownerId, Id attackId);

    /// For the upkeep of whoever else takes part in that attack, in money by the hour.
    static Limit GetLeftConsumption(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    /// For the upkeep of the player's troops on a march.
    static Limit GetConsumptionLimit(const UserReadGuard& user, const TroopsFilterSettings& march);
    /// Never absent.
    static List<Ref<CooperativeAttackSlot>> GetSlots(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    static bool CheckIfUserInAttack(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    /// Whether somebody was faster to open that slot, or the last one for `CooperativeAttackRules::AllSlots`. The
    /// player is told.
    static bool CheckIfOpenedMeanwhile(const UserReadGuard& user, int64_t initiatorId, int64_t attackId,
                                       int32_t slotIndex);
    /// Opens a closed slot for its price, and offers the player to send troops into it.
    static void ValidateAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex,
                                    const Ref<Resources>& unlockPrice);
    /// The same once that is paid. `CooperativeAttackRules::AllSlots` takes the item that opens them all.
    static void AnswerAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex);
    /// The player ends it himself, and needn't be told.
    static void ExpectEnd(int64_t initiatorId, int64_t attackId);
    /// It has left, or was called off. The player is told once. False without an attack.
    static bool CheckIfAttackDisappeared(const UserReadGuard& user, Id initiatorId, Id attackId);

    /// What an item adds to an attack's power, in percent; absent for nothing.
    static std::optional<double> GetOffenseBonusValue(std::optional<BlackMarketItemId> buff);
    /// In a text with a place for it; 0 or "" without one.
    static String GetBonusText(std::optional<BlackMarketItemId> buff, const String& formatKey, bool acceptEmptyResult);

    using Item = Ref<const BlackMarketItem>;
    /// Items that make one attack stronger, but for the one that does so by now, and with `withEffects` those the
    /// player has that do so for a while.
    static List<Item> FindBonuses(const UserReadGuard& user, bool withEffects, int32_t activeId);
    /// Offers them. See `BuyAndUseItemState`.
    static void OpenMiniBank(const List<Item>& items, Action<const Item&, const Action<>&> confirm,
                             Action<const Item&> use);
    /// For an attack that there is already.
    static void OpenMiniBankForAttack(int64_t initiatorId, int64_t attackId, const List<Item>& items);
    /// The same for a player who may not start any: he is asked first.
    static void UseContinuousItem(const Item& item);
    /// All attacks that the player starts from now on are stronger for a while. `onActivating` runs unless he changes
    /// his mind.
    static void ActivateContinuousItem(const Item& item, const Action<>& onActivating = nullptr);
    /// Asks before an item takes the place of what works now, in so many attacks.
    static void ConfirmReplacement(const Item& active, const Item& chosen, int32_t attacks, const Action<>& replace);
    /// The one that makes all attacks of the player stronger now; null for none.
    static Item FindActiveBoost(const UserReadGuard& user);
};

}
