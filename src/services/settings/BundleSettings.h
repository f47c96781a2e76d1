#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Manifest;

class BundleSettings : public Object {
public:
    /// The list of all content bundles. The login sets it.
    Ref<vantrel::Manifest> Manifest;
};

}
