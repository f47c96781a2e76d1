#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Unit;
class UserNote;
class UserReadGuard;
enum class BlackMarketItemId : int32_t;
enum class EffectTypeId : int32_t;
enum class TeleportInfoType : int32_t;
enum class TroopsOrderId : int32_t;

/// Shields keep others from attacking a player, or from spying on him.
class ShieldHelper {
public:
    /// `EffectTypeId::None` for what isn't a shield.
    static EffectTypeId GetEffectType(BlackMarketItemId item);
    /// The other one of the two. Anything else throws, as below.
    static EffectTypeId InvertShieldEffectType(EffectTypeId type);
    /// An item that gives it.
    static BlackMarketItemId EffectTypeToSomeBmId(EffectTypeId type);
    /// The player has one that does the same.
    static bool IsUserHasOneSimilarItem(const UserReadGuard& user, BlackMarketItemId item);

    static bool IsAggressiveOrder(TroopsOrderId order);
    /// The sender loses his own shield.
    static bool IsAggressiveOrder(TroopsOrderId order, bool isRaidLocation);

    /// The player can have it, and may put it up now.
    static bool CanUseShield(const UserReadGuard& user, EffectTypeId type, bool canUseUnderNoviceProtection);
    static bool CanUseFullShield(const UserReadGuard& user, bool canUseUnderNoviceProtection);
    /// Against that march.
    static bool CanUseFullShield(const UserReadGuard& user, const Unit& unit);
    /// That of the player; `EffectTypeId::None` without one.
    static EffectTypeId GetActiveShield(const UserReadGuard& user);
    // False for a player who isn't known.
    static bool IsUnderShield(int64_t userId, EffectTypeId type);
    static bool IsUnderShield(const Ref<const UserNote>& note, EffectTypeId type);
};

/// Moving the player's base: to a place he chooses, or wherever chance takes it.
class TeleportHelper {
public:
    static String GetActionPopupCaption(bool isDirected);
    static String GetGeneralTeleportInfo(bool isDirected);
    static String GetImportantTeleportInfo(bool isDirected);
    static String GetTeleportItemPopupInfoText(TeleportInfoType type);
    static String GetTeleportItemPopupButtonText(TeleportInfoType type);
    static String GetTeleportItemPopupCaptionText(TeleportInfoType type);

    static bool CheckTeleportItemExistance(const UserReadGuard& user, bool isRandom);
    /// False while it moves already; the player is told.
    static bool CheckTeleportationAvailability(const UserReadGuard& user);
    static bool CheckTeleportTimeLimitAvailability(const UserReadGuard& user, bool isDirected);
    /// Whether an item that moves the base would do so now. If not, the player is told.
    static bool CheckTeleportItemUse(const UserReadGuard& user, bool isDirected);
    static bool HasMarches(const UserReadGuard& user);
    /// Absent when there is nothing to wait for.
    static std::optional<TimeSpan> GetTimeToNextTeleportation(const UserReadGuard& user, TeleportInfoType type);
};

}
