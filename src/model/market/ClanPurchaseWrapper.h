#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanPurchaseWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ClanPurchaseWrapper : public ClanPurchaseWrapperReadonly {
public:
    using ClanPurchaseWrapperReadonly::ClanPurchaseWrapperReadonly;
};

}
