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

/// Helper functions for shields. A shield protects the player's base from attacks or from reconnaissance.
class ShieldHelper {
public:
    /// Returns the effect of an item that activates a shield, or `EffectTypeId::None` if the item isn't a shield.
    static EffectTypeId GetEffectType(BlackMarketItemId item);
    /// There are two types of shields: against attacks and against reconnaissance. Returns the other type. Throws if
    /// `type` isn't a shield.
    static EffectTypeId InvertShieldEffectType(EffectTypeId type);
    /// Returns an item with this effect. Throws if `type` isn't a shield.
    static BlackMarketItemId EffectTypeToSomeBmId(EffectTypeId type);
    /// Returns true if the player has this item or another one with the same effect.
    static bool HasSimilarItem(const UserReadGuard& user, BlackMarketItemId item);

    static bool IsAggressiveOrder(TroopsOrderId order);
    /// Returns true if the player's shield against attacks ends when the player sends troops with this order. Robbing
    /// another player ends the shield, but robbing a raid location doesn't.
    static bool IsAggressiveOrder(TroopsOrderId order, bool isRaidLocation);

    /// Returns true if the player has this shield or can buy it, and can activate it now. Pass true for
    /// `canUseUnderNoviceProtection` to offer shields also to beginners, who can't be attacked anyway.
    static bool CanUseShield(const UserReadGuard& user, EffectTypeId type, bool canUseUnderNoviceProtection);
    static bool CanUseFullShield(const UserReadGuard& user, bool canUseUnderNoviceProtection);
    /// Returns true if the player can use a shield with `EffectTypeId::UserFullProtection` against this march. No
    /// shield is needed against marches that bring resources or reinforcements.
    static bool CanUseFullShield(const UserReadGuard& user, const Unit& unit);
    /// Returns the active shield of the player, or `EffectTypeId::None` if there is none.
    static EffectTypeId GetActiveShield(const UserReadGuard& user);
    // Both overloads return true if a shield of this type protects the given player. They return false if the client
    // doesn't know the player.
    static bool IsUnderShield(int64_t userId, EffectTypeId type);
    static bool IsUnderShield(const Ref<const UserNote>& note, EffectTypeId type);
};

/// Helper functions for moving the player's base to a chosen or a random position.
class TeleportHelper {
public:
    static String GetActionPopupCaption(bool isDirected);
    static String GetGeneralTeleportInfo(bool isDirected);
    static String GetImportantTeleportInfo(bool isDirected);
    static String GetTeleportItemPopupInfoText(TeleportInfoType type);
    static String GetTeleportItemPopupButtonText(TeleportInfoType type);
    static String GetTeleportItemPopupCaptionText(TeleportInfoType type);

    static bool CheckTeleportItemExistence(const UserReadGuard& user, bool isRandom);
    /// Returns false and shows a message if the base is already moving.
    static bool CheckTeleportationAvailability(const UserReadGuard& user);
    /// Returns false and shows a popup if the player must wait after the last move. `isDirected` is true if the player
    /// chooses the new position, and false if it is random.
    static bool CheckTeleportTimeLimitAvailability(const UserReadGuard& user, bool isDirected);
    /// Returns true if the player can use an item to move the base now. Otherwise shows the reason.
    static bool CheckTeleportItemUse(const UserReadGuard& user, bool isDirected);
    static bool HasMarches(const UserReadGuard& user);
    /// Returns how long the player must wait before the next move, or null if the player doesn't have to wait.
    static std::optional<TimeSpan> GetTimeToNextTeleportation(const UserReadGuard& user, TeleportInfoType type);
};

}
