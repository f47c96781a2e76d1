/*
 * Registers the types that describe a game world and translates its population level into a text
 * for the player.
 */
#include "services/settings/GameCluster.h"

#include "base/Register.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(ClusterDetails, Object,
    FIELD(Population, "p"),
    FIELD(Locale, "l"),
    FIELD(Name, "n"))

String ClusterDetails::GetLocalizedPopulation(const Ref<const ClusterDetails>& details) {
    // Missing details become -1, which ends in the default case like any unknown level. Callers
    // can therefore pass null and get an empty text.
    switch (details ? details->Population : -1) {
    case 0: return Localizer::SafeLocalize("forms-settings-serverSelection-serverPopulation-low");
    case 1: return Localizer::SafeLocalize("forms-settings-serverSelection-serverPopulation-medium");
    case 2: return Localizer::SafeLocalize("forms-settings-serverSelection-serverPopulation-height");
    default: return "";
    }
}

VANTREL_TYPE(GameCluster, Object,
    FIELD(Id, "i"),
    FIELD(Locale, "c"),
    FIELD(SegmentAddresses, "s"),
    FIELD(Details, "d"))

}
