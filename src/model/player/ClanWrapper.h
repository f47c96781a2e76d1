#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ClanWrapper : public ClanWrapperReadOnly {
public:
    using ClanWrapperReadOnly::ClanWrapperReadOnly;
};

}
