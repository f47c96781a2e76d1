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

/// Whether the popup of what is missing also sells it.
VANTREL_ENUM(MissingResourcesMode, int32_t, VariaResourcesInfo = 0, ResourcesPacksOffers = 1)

/// The gate that every purchase passes: it tells what is missing, asks before much gold is spent, and otherwise runs
/// the purchase at once.
///
///     MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = [=] { New<UpgradeBuildingCmd>(...)->Execute();
///     }});
class MiniBankHelper {
public:
    struct Params {
        Ref<Resources> Price;
        Action<> OnOkCallback;
        /// Of the question; absent for the usual ones.
        String DescriptionText;
        String ButtonText;
        /// Asks whatever the amount of gold.
        bool ForceConfirmGoldMoney = false;
        /// Also when it costs other resources.
        bool AlwaysAsks = false;
        /// He has just tapped the price in a popup about nothing else, which was the question.
        bool IsAgreed = false;
        /// What is bought, or used if the player has it, and how many of them. He is told when his stores are too
        /// small.
        Ref<const BlackMarketItem> BuyingItem = nullptr;
        int32_t Count = 1;
        bool IsBought = false;
        /// The question closes by itself then.
        std::optional<DateTime> Deadline = {};
    };
    static void ValidatePurchase(const Params& data);

    /// What wouldn't fit into the player's stores, if he used so many packs of resources.
    static int64_t GetLostResources(const UserReadGuard& user, const BlackMarketItem& pack, int32_t count);

    /// What the player lacks, with what he has too much below 0; null when he lacks nothing.
    static Ref<Resources> GetMissingResources(const UserReadGuard& user, const Ref<const Resources>& cost);
    /// True when something is missing. `onOkCallback` runs once the player has it.
    static bool TryOpenMissingResourcesPopup(const Ref<Resources>& cost, MissingResourcesMode mode,
                                             Action<> onOkCallback = nullptr);
    /// Also of what the dragon lacks, of which absent is nothing.
    static bool TryOpenMissingResourcesPopup(const Ref<Resources>& cost, const Ref<DragonResources>& missingGems,
                                             int32_t missingDragonPoints);
    /// For whoever knows already that something is missing.
    static void OpenMissingResourcesPopup(const Ref<Resources>& cost,
                                          const std::optional<AdditionalResources>& additional,
                                          MissingResourcesMode mode, const String& descriptionText,
                                          Action<> onOkCallback);
};

/// The same gate for contexts, see `Context::Buy`.
class PurchaseGate : public Implements<Object, IPurchaseGate> {
public:
    void Pass(const Ref<Resources>& price, Action<> buy) override {
        MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = std::move(buy)});
    }
};

}
