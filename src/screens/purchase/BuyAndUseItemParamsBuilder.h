#pragma once

#include <optional>

#include "base/DateTime.h"
#include "screens/forms/PurchaseStates.h"

namespace vantrel {

class UserReadGuard;
enum class DailyQuestKind : int32_t;
enum class EffectTypeId : int32_t;

/// Finds the items for a need, to be offered by `PopupType::BuyAndUseItemPopup`. Null when the player has none and
/// can't buy any.
class BuyAndUseItemParamsBuilder {
public:
    using State = Ref<BuyAndUseItemState>;

    /// `itemId`: the one that runs. Others may do the opposite.
    static State Build(EffectTypeId effect, std::optional<DateTime> deadline = {}, std::optional<int32_t> itemId = {});
    /// More of a mine on the map.
    static State BuildForMine(EffectTypeId effect, std::optional<DateTime> deadline = {});
    /// New daily quests.
    static State Build(DailyQuestKind kind, std::optional<DateTime> deadline = {});
    static State BuildForDiscardSkills(std::optional<DateTime> deadline = {});

    /// For anything else; `header` and `description` are keys of texts.
    static State Build(const String& header, const char* description, const Func<bool(const BlackMarketItem&)>& helps,
                       std::optional<DateTime> deadline = {});

    /// Opens the popup, or says that there is nothing.
    static void Offer(const State& items);

    /// The key of what an item with an effect does; null where only its name tells.
    static const char* GetDescription(const BlackMarketItem& item);

    /// Those of the items that are sold, or that the player has.
    static List<Ref<const BlackMarketItem>> FindItems(const UserReadGuard& user,
                                                      const Func<bool(const BlackMarketItem&)>& helps);
};

}
