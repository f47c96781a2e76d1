#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class ResourcesConversionJob;
class ResourcesConversionJobType;

/// A conversion that takes its time; one runs at a time.
class ConvertationItemContext : public RefreshableContext {
    VANTREL_OBJECT(ConvertationItemContext)
public:
    Child<ResourcesContext> RequiredResources;
    DoubleProperty BiochipsDonateCounter;
    StringProperty DonateTime;
    BoolProperty DisableItem;
    /// Why it can't be made now; "" otherwise, and while it is made.
    StringProperty Hindrance;
    BoolProperty ConvertationInProgressFlag;
    FloatProperty ConvertationProgress;  // from 0 to 1
    StringProperty ConvertationTime;

    void Set(const Ref<const ResourcesConversionJobType>& type);
    void OnDonateClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }

private:
    Ref<const ResourcesConversionJobType> _type;
};

/// Makes biochips of other resources: some at once, or more with time.
class BioreactorContext : public FormContextBase {
    VANTREL_OBJECT(BioreactorContext)
public:
    BioreactorContext();

    DoubleProperty BiochipsCounterTotal;
    /// Of biochips; as many are made as the smallest amount goes into it.
    Child<SliderControlBaseContext> Quantity;
    Child<ResourcesContext> RequiredResources;
    DoubleProperty BiochipsGained;
    BoolProperty ReactionIsUnavailable;
    /// Why nothing can be made at once.
    StringProperty Message;
    Child<ContextList<ConvertationItemContext>> Items;

    void OnImmediateGetClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// What was missing may have come.
    void RefreshOnNormalized(const UserReadGuard& user) override {
        if (ReactionIsUnavailable) ShowImmediate(user);
    }

private:
    void ShowImmediate(const UserReadGuard& user);
    void ShowPrice();
    int32_t Batches(const ResourcesConversionJobType& type) const;

    void OnQuantity(int32_t) { ShowPrice(); }
    const Action<int32_t> _onQuantity{this, &BioreactorContext::OnQuantity};
};

}
