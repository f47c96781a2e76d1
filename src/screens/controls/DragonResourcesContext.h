#pragma once

#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class DragonResources;

/// Shows amounts of the dragon's gems and points. They can be a price or the player's stock.
class DragonResourcesContext : public Context {
    VANTREL_OBJECT(DragonResourcesContext)
    Child<ResourceContext> Jade, Ruby, Opal, DragonPoints;
    BoolProperty IsFree{true};

    struct Options {
        double Points = 0;
        // The missing amount of each resource. 0 or less means that the player has enough.
        Ref<const DragonResources> Missing;
        double MissingPoints = 0;
        /// True to show amounts of 0 as well.
        bool ShowsEmpty = false;
    };
    /// If `resources` is null, all amounts are 0.
    void Set(const Ref<const DragonResources>& resources, const Options& options);
    void Set(const Ref<const DragonResources>& resources) { Set(resources, {}); }
};

}
