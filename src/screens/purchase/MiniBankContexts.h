#pragma once

#include "model/heroes/DragonResources.h"
#include "model/player/Resources.h"
#include "model/player/UserRef.h"
#include "screens/controls/DragonResourcesContext.h"
#include "screens/purchase/BuyAndUseItemContexts.h"
#include "screens/purchase/MiniBankHelper.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class UserPromotionOffer;
enum class Categories : int32_t;

/// What a question about a purchase is opened with.
class MiniBankState : public Implements<Object, IDeadlineState> {
public:
    Ref<Resources> Price;
    std::optional<AdditionalResources> AdditionalRes;
    // What the dragon lacks.
    Ref<vantrel::DragonResources> MissingGems;
    int32_t MissingDragonPoints = 0;
    String Text;
    String ButtonText;
    Action<> OnOkCallback;
    MissingResourcesMode Mode = MissingResourcesMode::VariaResourcesInfo;
    std::optional<DateTime> ClosingTime;

    std::optional<DateTime> Deadline() const override { return ClosingTime; }
};

/// Base of the popups between a buy button and the purchase.
class MiniBankContext : public PopupContextRefreshable<MiniBankState> {
    VANTREL_OBJECT(MiniBankContext)
public:
    Child<ResourcesContext> Resources;
    StringProperty Text;
    StringProperty ButtonText;
    /// There is nothing to choose: one button is enough.
    BoolProperty OnlyTells;

    virtual void OnOkClick() = 0;
    void OnCancelClick() { Close(true); }
    void OnClose() { Close(false); }

protected:
    bool NullableState() const override { return false; }
};

/// Asks whether to spend gold.
class MiniBankPurchaseConfirmationContext : public MiniBankContext {
    VANTREL_OBJECT(MiniBankPurchaseConfirmationContext)
public:
    void OnOkClick() override;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Tells what is missing, and leads to where the player gets it. It closes itself once he has it.
class MiniBankMissingResourcesContext : public MiniBankContext {
    VANTREL_OBJECT(MiniBankMissingResourcesContext)
public:
    Child<ContextList<BuyAndUseItemListItemContext>> ResourcePacksList;
    Child<DragonResourcesContext> DragonResources;

    void OnOkClick() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    VANTREL_NESTED_ENUM(KindIds, int32_t,
        Unknown = 0, Resources = 1, ConstructionBlocks = 2, GoldMoney = 3, UpgradeItems = 4, BlackCrystals = 5,
        Biochips = 6, DragonResources = 7, Topazes = 8)
    KindIds KindOf(const Ref<vantrel::Resources>& missing) const;
    /// Those that the player has or can buy.
    void ShowPacks(const UserReadGuard& user, const Ref<vantrel::Resources>& missing);
    Ref<UserPromotionOffer> FindOffer(const UserReadGuard& user) const;
    void ShowTexts();

    /// What the market sells against it, first of all what helps most.
    List<Categories> CategoriesOf(const Ref<vantrel::Resources>& missing) const;

    KindIds _kind = KindIds::Unknown;
    Categories _category{};
    /// The player has something of it already.
    bool _hasItems = false;
    /// With black crystals or gold, where that is what he lacks.
    UserRef<UserPromotionOffer> _offer;
};

/// What a pack of resources is bought or used with.
class ResourcePackBuyingState : public Object {
public:
    Ref<const BlackMarketItem> Item;
    Ref<Resources> Price;  // absent when the player has it
    int64_t Lost = 0;      // as it doesn't fit into the stores
    Action<> OnOk;
};

/// Warns of full stores.
class ResourcePackBuyingContext : public PopupContext<ResourcePackBuyingState> {
    VANTREL_OBJECT(ResourcePackBuyingContext)
    StringProperty Header, Description;
    Child<ResourcesContext> Price;

    void OnOkClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
