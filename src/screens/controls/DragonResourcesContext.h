#pragma once

#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class DragonResources;

/// Amounts of the dragon's gems and points: a price, or what he has.
class DragonResourcesContext : public SimpleContext {
    VANTREL_OBJECT(DragonResourcesContext)
    Child<ResourceContext> Jade, Ruby, Opal, DragonPoints;
    BoolProperty IsFree{true};

    struct Options {
        double Points = 0;
        // What the player lacks, where that is above 0.
        Ref<const DragonResources> Missing;
        double MissingPoints = 0;
        /// Also tells what there is none of.
        bool ShowsEmpty = false;
    };
    /// Null for none.
    void Set(const Ref<const DragonResources>& resources, const Options& options);
    void Set(const Ref<const DragonResources>& resources) { Set(resources, {}); }
};

}
