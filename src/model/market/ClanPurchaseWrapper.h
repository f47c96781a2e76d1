#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanPurchaseWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanPurchase.OnChanged"};
};

class ClanPurchaseWrapper : public ClanPurchaseWrapperReadonly {
public:
    using ClanPurchaseWrapperReadonly::ClanPurchaseWrapperReadonly;
};

}
