#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class ResourcesConversionJob;
class ResourcesConversionJobType;

/// A conversion that takes some time. Only one can run at a time.
class ConversionItemContext : public RefreshableContext {
    VANTREL_OBJECT(ConversionItemContext)
public:
    Child<ResourcesContext> RequiredResources;
    DoubleProperty BiochipsDonateCounter;
    StringProperty DonateTime;
    BoolProperty DisableItem;
    /// The reason why the conversion can't start now. "" if it can start or is already running.
    StringProperty Hindrance;
    BoolProperty IsConverting;
    FloatProperty ConversionProgress;  // from 0 to 1
    StringProperty ConversionTime;

    void Set(const Ref<const ResourcesConversionJobType>& type);
    void OnDonateClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }

private:
    Ref<const ResourcesConversionJobType> _type;
};

/// The screen of the bioreactor. It converts other resources to biochips. Some conversions take time, and one is
/// immediate but also costs gold.
class BioreactorContext : public FormContextBase {
    VANTREL_OBJECT(BioreactorContext)
public:
    BioreactorContext();

    DoubleProperty BiochipsCounterTotal;
    /// The number of biochips to produce. It is a multiple of the smallest possible amount.
    Child<SliderControlBaseContext> Quantity;
    Child<ResourcesContext> RequiredResources;
    DoubleProperty BiochipsGained;
    BoolProperty ReactionIsUnavailable;
    /// The reason why an immediate conversion isn't possible.
    StringProperty Message;
    Child<ContextList<ConversionItemContext>> Items;

    void OnImmediateGetClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// Checks again whether an immediate conversion is possible if it wasn't before, because the player's resources
    /// increase over time.
    void RefreshOnNormalized(const UserReadGuard& user) override {
        if (ReactionIsUnavailable) ShowImmediate(user);
    }

private:
    void ShowImmediate(const UserReadGuard& user);
    void ShowPrice();
    int32_t GetBatchesCount(const ResourcesConversionJobType& type) const;

    void OnQuantity(int32_t) { ShowPrice(); }
    const Action<int32_t> _onQuantity{this, &BioreactorContext::OnQuantity};
};

}
