#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ResourceContext;

/// Shows the player's resources at the top of the main screens. Large amounts can be shortened, for example to "120k".
///
///     HeaderResourcesView: {ContextType: HeaderResourcesContext, ShrinkBaseResources: true}
class HeaderResourcesView : public BaseView {
    VANTREL_OBJECT(HeaderResourcesView)
    /// Shortens amounts of money, uranium, titanite, gold, topazes and plasma that have reached `ResourcesThreshold`.
    bool ShrinkBaseResources = false;
    float ResourcesThreshold = 100'000;
    /// Shortens the amounts of all other resources if they are higher than `Range`.
    bool AdditionalResourcesContraction = false;
    /// The divisor for shortened amounts. For example, 1000 turns 120000 into "120k". Amounts up to this number are
    /// never shortened.
    float Range = 1000;
    /// True to show the production per hour with a localized text around the number. False to show only the number.
    bool UseProductionLocalization = false;

protected:
    void WhenCreated() override;

private:
    void Shorten(ResourceContext& amount, float threshold) const;
};

}
