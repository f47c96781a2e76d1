/*
 * Registers a type without fields under an explicit full name.
 */
#include "platform/payments/UserBillingData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserBillingData, Object, "Assets.Core.Model.Gameplay.Payments.UserBillingData")

}
