#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

class ResourceContext;

/// Shows the player's resources at the top of the main screens. Large amounts can be shortened, for example to "120k".
///
///     HeaderResourcesView: {ContextType: HeaderResourcesContext, ShrinkBaseResources: true}
class HeaderResourcesView : public BaseView {
    VANTREL_OBJECT(HeaderResourcesView)
    /// True to shorten large amounts of money, uranium, titanite, gold, topazes and plasma. An amount is large from
    /// `ResourcesThreshold` on.
    bool ShrinkBaseResources = false;
    float ResourcesThreshold = 100'000;
    /// True to shorten the amounts of black crystals, biochips, skill points and upgrade items. These are shortened as
    /// soon as they are higher than `Range`.
    bool AdditionalResourcesContraction = false;
    /// Shortened amounts are divided by this number. The text always ends with the letter for thousands, so 1000 turns
    /// 120000 into "120k". Amounts up to this number are never shortened.
    float Range = 1000;
    /// The header also shows how much of a resource the player produces per hour. True to show this number within a
    /// localized text, false to show only the number.
    bool UseProductionLocalization = false;

protected:
    void WhenCreated() override;

private:
    void Shorten(ResourceContext& amount, float threshold) const;
};

}
