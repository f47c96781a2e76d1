#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/map/TroopsOrderId.h"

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

/// Where a general is, or what keeps him from being improved.
VANTREL_ENUM(GeneralState, int32_t,
    Available = 0, Dead = 1, InTravelForward = 2, AtSector = 3, AtGarrison = 4, MaxImprove = 5, InTravelBack = 6)
/// For what generals are chosen.
VANTREL_ENUM(GeneralImprovingParam, int32_t, None = 0, LevelAndRank = 1, AwakingLevel = 2, Skills = 3)
VANTREL_ENUM(GeneralsSortOder, int32_t, Rank = 0, Rarity = 1, Level = 2, Specialization = 3, Element = 4, DeadFirst = 5)
/// What has happened to a general.
VANTREL_ENUM(GeneralInfoState, int32_t, NewGeneral = 0, Feeding = 1, Awake = 2, Ranking = 3)

class GeneralsHelper {
public:
    using General = Ref<UserGeneralInfo>;
    using Generals = List<General>;
    using Improving = GeneralImprovingParam;

    /// The player has found out about them.
    static bool AreOpen(const UserReadGuard& user);
    static GeneralState GetState(const UserReadGuard& user, const UserGeneralInfo& general,
                                 Improving improving = Improving::None);
    static bool CheckGeneralHasMaxImproveLevel(const UserReadGuard& user, const UserGeneralInfo& general,
                                               Improving improving);
    static bool IsAllSkillsMaxLevel(const UserGeneralInfo& general);
    static bool IsAtMaxLevel(const UserVantrelDataGeneral& general);

    // Who can be improved.

    /// One awakens the other.
    static bool AreTwins(const UserGeneralInfo& one, const UserGeneralInfo& other);
    /// The first two of whom one can still be awakened further; empty for none.
    static Generals GetGeneralsForAwakening(const Generals& generals);
    /// The first for whose skills the player has an item; null for none.
    static General GetGeneralForSkillUp(const UserReadGuard& user, const Generals& generals);
    /// Those who can be fed others: below their last level, or with enough others of their rank.
    static Generals GetValidPredators(const Generals& generals);

    /// Goes on if the general is where he has to be. Otherwise the player is told where he is, and offered to get him.
    static void ValidateGeneralState(int64_t generalId, Action<> onAvailable, Improving improving,
                                     std::vector<GeneralState> allowed);

    static Generals SortGenerals(const UserReadGuard& user, const Generals& generals, GeneralsSortOder order,
                                 Improving improving);
    static const List<String>& GetSortOrdersList();
    // As the player left it.
    static GeneralsSortOder GetGeneralsSortOrder();
    static void SaveGeneralsSortOrder(GeneralsSortOder order);

    /// In the order of what they are good at.
    static List<GeneralTypeId> GetAllTypes();
    static String GetGeneralName(GeneralTypeId type);
    static String GetGeneralSpecialisationName(GeneralTypeId type);
    /// What he does, in a sentence; "" for a type that the game doesn't know.
    static String GetGeneralDescription(GeneralTypeId type);
    static String GetGeneralRarenessText(GeneralRarity rarity);
    /// "★★★"
    static String GetStars(GeneralRank rank);
    /// How long he is out of action after a defeat; "" when he isn't.
    static String GetRecoveryTime(GeneralRank rank);
    /// The item that improves skills of generals so rare.
    static BlackMarketItemId GetSkillImprovementItem(GeneralRarity rarity);

    /// Lets the player choose one for the fight, or restore their energy first.
    static void SendGeneralOnMonster(int64_t monsterId, bool fromGlobalMap);
    /// Those who can go. Absent when the player has none at all.
    static Generals GetAvailableGenerals(const UserReadGuard& user, int32_t targetType, TroopsOrderId order,
                                         bool checkJointAttack);
    static bool IsGeneralAvailable(const UserReadGuard& user, const UserGeneralInfo& general, int32_t targetType,
                                   TroopsOrderId order, bool checkJointAttack);
    /// Whether there are generals of any kind, also those whom the player hasn't got, who can go there.
    static bool IsAnyMeantFor(const UserReadGuard& user, const TroopsFilterSettings& settings);
    /// At that target, or in that joint attack of the initiator's, the player has as many as may be there.
    static bool IsMaxGeneralsOnTarget(const UserReadGuard& user, int64_t targetId,
                                      std::optional<int64_t> jointAttackId);
    /// The troops are called back from where they stand, with the generals who are there.
    static bool IsRecall(const TroopsSendingState& sending);
    /// Also those of allies.
    static List<Ref<UserVantrelDataGeneral>> GetGeneralsOf(const UserReadGuard& user, const List<Ref<Unit>>& units);
    /// At what kind of place a general would fight there.
    static TargetObjectTypeId GetGeneralBattleType(const UserReadGuard& user, const TroopsFilterSettings& settings);
    /// Tells the player so, and the way to get some.
    static void OpenGeneralsIsEmptyAlert(const String& message);
    /// Tells the player why none of their generals can lead such a march. It names the specialisation that is needed if
    /// the player has no general with it.
    static void OpenNoFittingGeneralAlert(const UserReadGuard& user, const TroopsFilterSettings& settings);

    /// Sells more room for generals.
    static void ShowUnlockGeneralSlotsPopup();
    /// Asks whether the player wants that; `confirmKey` may be absent.
    static void ShowAlertPopup(const char* messageKey, const char* confirmKey, Action<> callback);

private:
    static void SelectGeneral(int64_t monsterId, TroopsOrderId order, bool fromGlobalMap);
};

}
