#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
class EffectItem;
class UserReadGuard;

/// What speaks against items of the black market.
class ItemChecks {
public:
    /// Runs `use` unless something forbids using so many now, which the player is told. Where it only costs him
    /// something, as an effect that the new one would replace, he is asked.
    static void BeforeUse(const Ref<const BlackMarketItem>& item, int32_t count, Action<> use);
    /// What he would be asked then, for who asks about the price as well; "" when it is no plain question.
    static String FindQuestion(const BlackMarketItem& item);
    /// False when the player can't have another one, and knows why.
    static bool CanBuy(const BlackMarketItem& item);
    /// Why he can't now, whatever he does; "" when he can.
    static String FindObstacle(const UserReadGuard& user, const BlackMarketItem& item);
    /// It comes from elsewhere, and an item would neither replace nor prolong it.
    static bool IsBesideItems(const EffectItem& effect);
    /// Of some the player may only buy so many, ever.
    static bool IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item);
    /// Some give a place or somebody of whom there can't be more.
    static bool HasRoom(const UserReadGuard& user, const BlackMarketItem& item);
    /// Packs of resources are only sold some times a day, by the player's level. Absent without a limit.
    static std::optional<int32_t> GetKitsLeftToday(const UserReadGuard& user);
};

}
