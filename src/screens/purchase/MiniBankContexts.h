#pragma once

#include "model/player/Resources.h"
#include "screens/purchase/MiniBankHelper.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// What a question about a purchase is opened with.
class MiniBankState : public Object {
public:
    Ref<Resources> Price;
    std::optional<AdditionalResources> AdditionalRes;
    String Text;
    String ButtonText;
    Action<> OnOkCallback;
    MissingResourcesMode Mode = MissingResourcesMode::VariaResourcesInfo;
};

/// Base of the popups between a buy button and the purchase.
class MiniBankContext : public PopupContextRefreshable<MiniBankState> {
    VANTREL_OBJECT(MiniBankContext)
public:
    Child<ResourcesContext> Resources;
    StringProperty Text;
    StringProperty ButtonText;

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
    void OnOkClick() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    VANTREL_NESTED_ENUM(KindIds, int32_t, Unknown = 0, Resources = 1, ConstructionBlocks = 2, GoldMoney = 3, UpgradeItems = 4,
                        BlackCrystals = 5, Biochips = 6, DragonResources = 7, Topazes = 8)
    KindIds KindOf(const Ref<vantrel::Resources>& missing) const;
    void ShowTexts();

    KindIds _kind = KindIds::Unknown;
};

}
