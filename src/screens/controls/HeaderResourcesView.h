#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ResourceContext;

/// The player's stock at the top of the main screens, which shortens large amounts.
///
///     HeaderResourcesView: {ContextType: HeaderResourcesContext, ShrinkBaseResources: true}
class HeaderResourcesView : public BaseView {
    VANTREL_OBJECT(HeaderResourcesView)
    /// Money, uranium, titanite, gold, topazes and plasma, from `ResourcesThreshold` on.
    bool ShrinkBaseResources = false;
    float ResourcesThreshold = 100'000;
    /// All others, above `Range`.
    bool AdditionalResourcesContraction = false;
    /// What is left out. Amounts up to it are told in full.
    float Range = 1000;
    /// Whether the production is told in words.
    bool UseProductionLocalization = false;

protected:
    void WhenCreated() override;

private:
    void Shorten(ResourceContext& amount, float threshold) const;
};

}
