#include "screens/rules/BoostsHelper.h"

#include "model/player/Resources.h"
#include "services/text/Localizer.h"

namespace vantrel {

BoostTypes BoostsHelper::GetBoostType(const Ref<const Resources>& price) {
    return price && price->GoldMoney < 1 && price->Topazes < 1 ? BoostTypes::FreeBoost : BoostTypes::BoostWithCrystals;
}

String BoostsHelper::GetBoostButtonText(BoostTypes type) {
    return Localizer::Instance()->Localize(type == BoostTypes::FreeBoost ? "forms-techInfo-freeBoost"
                                                                        : "forms-techInfo-boost");
}

}
