#pragma once

#include "model/heroes/DragonResources.h"
#include "model/player/Resources.h"
#include "model/player/UserRef.h"
#include "screens/controls/DragonResourcesContext.h"
#include "screens/purchase/BuyAndUseItemContexts.h"
#include "screens/purchase/MiniBankHelper.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class UserPromotionOffer;
enum class Categories : int32_t;

/// Parameters for the popups that appear before a purchase.
class MiniBankState : public Implements<Object, IDeadlineState> {
public:
    Ref<Resources> Price;
    std::optional<AdditionalResources> AdditionalRes;
    // The gems and points that are missing for an ability of the player's dragon.
    Ref<vantrel::DragonResources> MissingGems;
    int32_t MissingDragonPoints = 0;
    String Text;
    String ButtonText;
    Action<> OnOkCallback;
    MissingResourcesMode Mode = MissingResourcesMode::VariaResourcesInfo;
    std::optional<DateTime> ClosingTime;

    std::optional<DateTime> Deadline() const override { return ClosingTime; }
};

/// The base class of popups that open after a tap on a price and before the purchase.
class MiniBankContext : public PopupContextRefreshable<MiniBankState> {
    VANTREL_OBJECT(MiniBankContext)
public:
    Child<ResourcesContext> Resources;
    StringProperty Text;
    StringProperty ButtonText;
    /// True if the popup has only one button, which closes it.
    BoolProperty OnlyTells;

    virtual void OnOkClick() = 0;
    void OnCancelClick() { CloseImmediately(); }
    void OnClose() { CloseInNextFrame(); }

protected:
    bool NullableState() const override { return false; }
};

/// Shows the price and asks the player to confirm the purchase.
class MiniBankPurchaseConfirmationContext : public MiniBankContext {
    VANTREL_OBJECT(MiniBankPurchaseConfirmationContext)
public:
    void OnOkClick() override;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Shows the missing resources and how to get them. Closes automatically when the player has enough.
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
    /// Shows packs of the missing resources that the player owns or can buy.
    void ShowPacks(const UserReadGuard& user, const Ref<vantrel::Resources>& missing);
    Ref<UserPromotionOffer> FindOffer(const UserReadGuard& user) const;
    void ShowTexts(const UserReadGuard& user, const Ref<vantrel::Resources>& missing);

    /// Returns the categories of the black market that sell what is missing. The button of the popup opens the first
    /// category in which the player already owns items or, if there is none, the first one of the list.
    List<Categories> CategoriesOf(const Ref<vantrel::Resources>& missing) const;

    KindIds _kind = KindIds::Unknown;
    Categories _category{};
    /// True if the player owns items that contain what is missing.
    bool _hasItems = false;
    /// An offer with gold or black crystals, if these are missing.
    UserRef<UserPromotionOffer> _offer;
};

/// Parameters for `PopupType::ResourcePackBuyingPopup`, which opens before a pack of resources is bought or used.
class ResourcePackBuyingState : public StateFor<PopupType::ResourcePackBuyingPopup> {
public:
    Ref<const BlackMarketItem> Item;
    Ref<Resources> Price;  // null if the player already owns the pack
    int64_t Lost = 0;      // amount that doesn't fit into the stores
    Action<> OnOk;
};

/// Warns the player that the stores are too small for the pack.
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
