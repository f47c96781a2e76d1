#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Manifest;

class BundleSettings : public Object {
public:
    /// Which bundles of content there are; set by the login.
    Ref<vantrel::Manifest> Manifest;
};

}
