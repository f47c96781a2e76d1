#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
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

/// Functions for joint attacks. One member of the alliance, the initiator, starts the attack. Other members send troops
/// to the initiator's base. The troops of each member take one slot.
class CooperativeAttacksHelper {
public:
    using Id = std::optional<int64_t>;

    /// Returns the reason why the player can't start a joint attack now, or null if the player can.
    static String GetCreationAlert(const UserReadGuard& user);
    static bool CheckIfUserCanCreateAttack(const UserReadGuard& user);
    static bool CheckIfCanRemoveAttack(const UserReadGuard& user, int64_t initiatorId);
    /// Shows the emblem of the alliance that holds the tower or city. Returns false if no known alliance holds it.
    static bool SetAllianceEmblem(const LocationNote& location, AllianceEmblemContext& emblem);

    /// The total strength and upkeep of the troops in all slots of a joint attack.
    struct CooperativeAttackData {
        double Offence = 0;
        double Defence = 0;
        /// The upkeep in money per hour. It is a positive number.
        double Consumption = 0;
        // Each general has the element rock, paper or scissors. These are the numbers of slots with such a general.
        int32_t Rocks = 0, Papers = 0, Scissors = 0;
    };
    static CooperativeAttackData GetCooperativeAttackData(const List<Ref<CooperativeAttackSlot>>& slots);
    struct Power {
        double Attack, Defence;
    };
    /// Returns the power of the troops that the member `ownerId` has sent to the attack. Includes the bonus of the item
    /// that strengthens the attack. Returns null if the client doesn't know the attack.
    static std::optional<Power> GetTotalPowerParams(const UserReadGuard& user, Id initiatorId, Id ownerId, Id attackId);

    /// The total upkeep of the troops in an attack is limited. Returns how much upkeep is left for further troops, in
    /// money per hour.
    static Limit GetLeftConsumption(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    /// Returns the highest upkeep that the player's troops in a march can have, in money per hour.
    static Limit GetConsumptionLimit(const UserReadGuard& user, const TroopsFilterSettings& march);
    /// Returns the slots of an attack. The list is never null.
    static List<Ref<CooperativeAttackSlot>> GetSlots(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    static bool CheckIfUserInAttack(const UserReadGuard& user, int64_t initiatorId, int64_t attackId);
    /// Members can pay to open locked slots. Returns true and informs the player if another member has already opened
    /// this slot. If `slotIndex` is `CooperativeAttackRules::AllSlots`, returns true only if no slot is still locked.
    static bool CheckIfOpenedMeanwhile(const UserReadGuard& user, int64_t initiatorId, int64_t attackId,
                                       int32_t slotIndex);
    /// Opens a locked slot after the player has confirmed its price. Also offers to send troops into this slot.
    static void ValidateAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex,
                                    const Ref<Resources>& unlockPrice);
    /// Like `ValidateAndOpenSlot`, but the player doesn't have to confirm a price. If `slotIndex` is
    /// `CooperativeAttackRules::AllSlots`, uses an item that opens all locked slots.
    static void AnswerAndOpenSlot(int64_t initiatorId, int64_t attackId, int32_t slotIndex);
    /// Call this when the player ends the attack. The player then gets no message that the attack has disappeared.
    static void ExpectEnd(int64_t initiatorId, int64_t attackId);
    /// Returns true if the attack has started its march or was cancelled. Informs the player about this only once.
    /// Returns false if `attackId` is null.
    static bool CheckIfAttackDisappeared(const UserReadGuard& user, Id initiatorId, Id attackId);

    /// Returns the percentage by which an item strengthens an attack. Returns null if the item doesn't strengthen
    /// attacks.
    static std::optional<double> GetOffenceBonusValue(std::optional<BlackMarketItemId> buff);
    /// Returns the current bonus of an attack in percent, or 0. `buffUntil` is the time when the bonus expires, or null
    /// if it applies until the attack leaves.
    static double GetActiveBonus(const UserReadGuard& user, std::optional<BlackMarketItemId> buff,
                                 std::optional<DateTime> buffUntil);
    /// Returns a text about the item's bonus, for example "Attack bonus: 10%". `formatKey` is the key of the text. If
    /// there is no bonus, the text says 0%. If `acceptEmptyResult` is true, returns "" instead.
    static String GetBonusText(std::optional<BlackMarketItemId> buff, const String& formatKey, bool acceptEmptyResult);

    using Item = Ref<const BlackMarketItem>;
    /// Returns the items that strengthen one attack. Leaves out the item that the attack already has. `activeId` is the
    /// id of this item, or 0. If `withEffects` is true, also returns the player's items that strengthen all attacks for
    /// a limited time.
    static List<Item> FindBonuses(const UserReadGuard& user, bool withEffects, int32_t activeId);
    /// Offers the items in a popup where the player can buy and use them. When the player has chosen an item, `confirm`
    /// is called with the item and a callback. It can ask the player a question, and then calls the callback to go on.
    /// `use` uses the item.
    static void OpenMiniBank(const List<Item>& items, Action<const Item&, const Action<>&> confirm,
                             Action<const Item&> use);
    /// Offers items that make an existing attack stronger.
    static void OpenMiniBankForAttack(int64_t initiatorId, int64_t attackId, const List<Item>& items);
    /// Uses an item that makes all joint attacks of the player stronger for a limited time. If another item is in use,
    /// asks the player first. `onActivating` is called when the item is activated.
    static void ActivateContinuousItem(const Item& item, const Action<>& onActivating = nullptr);
    /// Asks the player whether the item `chosen` shall replace the item `active`. `attacks` is the number of attacks
    /// that would lose their bonus.
    static void ConfirmReplacement(const Item& active, const Item& chosen, int32_t attacks, const Action<>& replace);
    /// Returns the active item that makes all of the player's attacks stronger, or null if there is none.
    static Item FindActiveBoost(const UserReadGuard& user);
};

}
