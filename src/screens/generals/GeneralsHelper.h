#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/army/TroopsOrderId.h"

namespace vantrel {

class TroopsSendingState;
class Unit;
class UserGeneralInfo;
class UserReadGuard;
class UserVantrelDataGeneral;
enum class BlackMarketItemId : int32_t;
enum class GeneralRank : int32_t;
enum class GeneralRarity : int32_t;
enum class GeneralSkillTypeId : int32_t;
enum class GeneralTypeId : int32_t;
enum class TargetObjectTypeId : int32_t;
struct TroopsFilterSettings;

/// The current state of a general. `AtSector`: active in the player's base. `AtGarrison`: staying with troops at
/// another place. `MaxImprove`: the player wants to improve the general, but the general already has the maximum.
VANTREL_ENUM(GeneralState, int32_t,
    Available = 0, Dead = 1, InTravelForward = 2, AtSector = 3, AtGarrison = 4, MaxImprove = 5, InTravelBack = 6)
/// The improvement for which the player chooses a general. `None` means that the player doesn't want to improve the
/// general, but for example send it on a march.
VANTREL_ENUM(GeneralImprovingParam, int32_t, None = 0, LevelAndRank = 1, AwakeningLevel = 2, Skills = 3)
VANTREL_ENUM(GeneralsSortOrder, int32_t,
    Rank = 0, Rarity = 1, Level = 2, Specialization = 3, Element = 4, DeadFirst = 5)
/// The news that `PopupType::GeneralsActivityPopup` announces. `Feeding`: the general has reached a new level.
/// `Ranking`: the general has got another star.
VANTREL_ENUM(GeneralInfoState, int32_t, NewGeneral = 0, Feeding = 1, Awake = 2, Ranking = 3)

class GeneralsHelper {
public:
    using General = Ref<UserGeneralInfo>;
    using Generals = List<General>;
    using Improving = GeneralImprovingParam;

    /// Returns true if the player has unlocked the generals.
    static bool AreOpen(const UserReadGuard& user);
    static GeneralState GetState(const UserReadGuard& user, const UserGeneralInfo& general,
                                 Improving improving = Improving::None);
    static bool CheckGeneralHasMaxImproveLevel(const UserReadGuard& user, const UserGeneralInfo& general,
                                               Improving improving);
    static bool IsAllSkillsMaxLevel(const UserGeneralInfo& general);
    static bool IsAtMaxLevel(const UserVantrelDataGeneral& general);

    // The following functions find generals who can be improved.

    /// Returns true if both generals have the same type and rarity. The player can then use up one of them to awaken
    /// the other.
    static bool AreTwins(const UserGeneralInfo& one, const UserGeneralInfo& other);
    /// To awaken a general, the player uses up another general of the same type and rarity. Returns two generals for
    /// which this is possible, or an empty list.
    static Generals GetGeneralsForAwakening(const Generals& generals);
    /// Returns the first general whose skills the player can improve with an item. Returns null if there is none.
    static General GetGeneralForSkillUp(const UserReadGuard& user, const Generals& generals);
    /// The player can use up generals to improve another one, the "predator". Returns all generals who can be improved
    /// in this way.
    static Generals GetValidPredators(const Generals& generals);

    /// Calls `onAvailable` if the general is in one of the `allowed` states. Otherwise explains the state and offers a
    /// solution, for example to revive a dead general. If the player wants to improve the general, `improving` is the
    /// kind of improvement.
    static void ValidateGeneralState(int64_t generalId, Action<> onAvailable, Improving improving,
                                     std::vector<GeneralState> allowed);

    static Generals SortGenerals(const UserReadGuard& user, const Generals& generals, GeneralsSortOrder order,
                                 Improving improving);
    static const List<String>& GetSortOrdersList();
    // The sort order is stored on the device.
    static GeneralsSortOrder GetGeneralsSortOrder();
    static void SaveGeneralsSortOrder(GeneralsSortOrder order);

    /// Returns all types of generals, sorted by their specialisation.
    static List<GeneralTypeId> GetAllTypes();
    static String GetGeneralName(GeneralTypeId type);
    static String GetGeneralSpecializationName(GeneralTypeId type);
    /// Returns a sentence that explains what generals of this type are useful for. Returns "" if the type is unknown.
    static String GetGeneralDescription(GeneralTypeId type);
    static String GetGeneralRarenessText(GeneralRarity rarity);
    /// Returns a text like "★★★".
    static String GetStars(GeneralRank rank);
    /// Returns how long a general of this rank can't fight after a defeat. Returns "" if there is no such delay.
    static String GetRecoveryTime(GeneralRank rank);
    /// Returns the item that improves the skills of generals with this rarity.
    static BlackMarketItemId GetSkillImprovementItem(GeneralRarity rarity);

    /// Lets the player choose a general for a fight against a monster. If the player has too little energy for the
    /// fight, offers to refill the energy first.
    static void SendGeneralOnMonster(int64_t monsterId, bool fromGlobalMap);
    /// Returns the generals who can carry out this order at this type of target. If `checkJointAttack` is true, they
    /// must also be able to take part in joint attacks. Returns null if the player has no generals at all.
    static Generals GetAvailableGenerals(const UserReadGuard& user, int32_t targetType, TroopsOrderId order,
                                         bool checkJointAttack);
    static bool IsGeneralAvailable(const UserReadGuard& user, const UserGeneralInfo& general, int32_t targetType,
                                   TroopsOrderId order, bool checkJointAttack);
    /// Only some types of generals can fight at each target. Returns true if the game has such a type for this target.
    /// The player may not own a general of this type.
    static bool ExistsForTarget(const UserReadGuard& user, const TroopsFilterSettings& settings);
    /// Returns how many generals the player can have at a target, or in a joint attack.
    static int32_t GetMaxGeneralsOnTarget(const TroopsFilterSettings& settings);
    /// Returns true if the player can't send more generals to this target or to this joint attack.
    static bool IsMaxGeneralsOnTarget(const UserReadGuard& user, const TroopsFilterSettings& settings);
    /// Returns true if the player is calling back troops and their generals, and not sending them to a target.
    static bool IsRecall(const TroopsSendingState& sending);
    /// Returns the generals of these marches. Generals of allies are included.
    static List<Ref<UserVantrelDataGeneral>> GetGeneralsOf(const UserReadGuard& user, const List<Ref<Unit>>& units);
    /// Returns the type of the target, for example a tower or a mine. Which generals are useful depends on this type.
    /// Returns `Undefined` if there is no target or if its type is unknown.
    static TargetObjectTypeId GetGeneralBattleType(const UserReadGuard& user, const TroopsFilterSettings& settings);
    /// Shows `message` and offers to open the list of items that bring new generals.
    static void OpenGeneralsIsEmptyAlert(const String& message);
    /// Tells the player why none of their generals can lead the march in `settings`. If the player has no general with
    /// the needed specialisation, the message names it.
    static void OpenNoFittingGeneralAlert(const UserReadGuard& user, const TroopsFilterSettings& settings);

    /// Offers to buy more places for generals.
    static void ShowUnlockGeneralSlotsPopup();

private:
    static void SelectGeneral(int64_t monsterId, TroopsOrderId order, bool fromGlobalMap);
};

}
