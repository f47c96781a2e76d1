#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/String.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/IPurchaseGate.h"

namespace vantrel {

class BlackMarketItem;
class DragonResources;
class Resources;
class UserReadGuard;
enum class ResourceTypeId : int32_t;

/// Selects the content of the popup about missing resources. `VariaResourcesInfo` only shows what is missing.
/// `ResourcesPacksOffers` also offers packs of the missing resources.
VANTREL_ENUM(MissingResourcesMode, int32_t, VariaResourcesInfo = 0, ResourcesPacksOffers = 1)

/// Almost all purchases go through this class. It shows missing resources and asks for a confirmation before much gold
/// or any black crystals are spent. Otherwise the purchase runs immediately. Only normal research starts without a
/// confirmation, even if it is expensive.
///
///     const auto upgrade = [=] { New<UpgradeBuildingCmd>(...)->Execute(); };
///     MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = upgrade});
class MiniBankHelper {
public:
    struct Params {
        Ref<Resources> Price;
        Action<> OnOkCallback;
        /// The text of the confirmation and of its button. Null for the default texts.
        String DescriptionText;
        String ButtonText;
        /// Asks for a confirmation even for small amounts of gold.
        bool ForceConfirmGoldMoney = false;
        /// Asks for a confirmation at any price, even if it contains no gold.
        bool AlwaysAsks = false;
        /// True if the player has just tapped the price in a popup about this purchase. Then no further confirmation is
        /// needed.
        bool IsAgreed = false;
        /// The item to buy or, if `IsBought` is true, to use. The player is warned if the item contains more resources
        /// than the stores can hold.
        Ref<const BlackMarketItem> BuyingItem = nullptr;
        int32_t Count = 1;
        bool IsBought = false;
        /// The confirmation closes automatically at this time.
        std::optional<DateTime> Deadline = {};
    };
    static void ValidatePurchase(const Params& data);

    /// The building that stores a resource, and the name of the resource.
    struct Store {
        ResourceTypeId Resource;
        int32_t BuildingId;
        const char* NameKey;  // names the resource. The keys call money "meat", titanite "steel" and uranium "gold"
    };
    static const Store& GetStore(ResourceTypeId resource);

    /// Returns the amount of the resource that would be lost because the stores are full, if the player used `count`
    /// packs.
    static int64_t GetLostResources(const UserReadGuard& user, const BlackMarketItem& pack, int32_t count);

    /// Returns the price minus the player's resources, or null if nothing is missing. Only positive amounts are
    /// missing: an amount is negative if the player has more than enough of this resource.
    static Ref<Resources> GetMissingResources(const UserReadGuard& user, const Ref<const Resources>& cost);
    /// Shows the missing resources and returns true if something is missing. `onOkCallback` is called when the player
    /// has enough.
    static bool TryOpenMissingResourcesPopup(const Ref<Resources>& cost, MissingResourcesMode mode,
                                             Action<> onOkCallback = nullptr);
    /// Like the other overload, but for abilities of the player's dragon, which can also cost gems and points.
    /// `missingGems` can be null.
    static bool TryOpenMissingResourcesPopup(const Ref<Resources>& cost, const Ref<DragonResources>& missingGems,
                                             int32_t missingDragonPoints);
    /// Opens the popup about missing resources, without checking that something is missing. `additional` contains
    /// missing items that aren't resources, for example construction blocks. `descriptionText` replaces the default
    /// text. `onOkCallback` is called when the player has enough resources.
    static void OpenMissingResourcesPopup(const Ref<Resources>& cost,
                                          const std::optional<AdditionalResources>& additional,
                                          MissingResourcesMode mode, const String& descriptionText,
                                          Action<> onOkCallback);
};

/// Lets `Context::Buy` call `MiniBankHelper`. `Context` belongs to a lower layer, so it can't call `MiniBankHelper`
/// directly.
class PurchaseGate : public Implements<Object, IPurchaseGate> {
public:
    void Pass(const Ref<Resources>& price, Action<> buy) override {
        MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = std::move(buy)});
    }
};

}
