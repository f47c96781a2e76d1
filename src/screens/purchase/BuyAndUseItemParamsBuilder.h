#pragma once

#include <optional>

#include "base/DateTime.h"
#include "screens/forms/PurchaseStates.h"

namespace vantrel {

class UserReadGuard;
enum class DailyQuestKind : int32_t;
enum class EffectTypeId : int32_t;

/// Finds items with a certain effect and creates the parameters of the popup that offers them. The functions return
/// null if the player has no such item and can't buy any.
class BuyAndUseItemParamsBuilder {
public:
    using State = Ref<BuyAndUseItemState>;

    /// Offers items with this effect. `itemId` is the item that is active now, or null. It is only used for effects
    /// that make the army look larger or smaller: the popup then offers items that work in the same direction. Returns
    /// null if the player has no such item and can't buy any.
    static State Build(EffectTypeId effect, std::optional<DateTime> deadline = {}, std::optional<int32_t> itemId = {});
    /// Offers items for troops that march to a mine: items with this effect, and items that increase the yield of the
    /// mine.
    static State BuildForMine(EffectTypeId effect, std::optional<DateTime> deadline = {});
    /// Offers items that replace the daily quests of this kind by new ones.
    static State Build(DailyQuestKind kind, std::optional<DateTime> deadline = {});
    /// Offers items that reset skills, so that the player can spend the skill points again.
    static State BuildForDiscardSkills(std::optional<DateTime> deadline = {});

    /// Offers the items for which `helps` returns true. `header` and `description` are keys of texts. Returns null if
    /// the player has no such item and can't buy any. At the deadline, the popup closes by itself.
    static State Build(const String& header, const char* description, const Func<bool(const BlackMarketItem&)>& helps,
                       std::optional<DateTime> deadline = {});

    /// Opens the popup that offers these items. If `items` is null, shows a message instead.
    static void Offer(const State& items);

    /// Returns the key of the text that describes the item's effect, or null if there is no text.
    static const char* GetDescription(const BlackMarketItem& item);

    /// Returns the items for which `helps` returns true. Leaves out items that the player neither owns nor can buy now.
    static List<Ref<const BlackMarketItem>> FindItems(const UserReadGuard& user,
                                                      const Func<bool(const BlackMarketItem&)>& helps);
};

}
