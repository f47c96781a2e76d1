#pragma once

#include "base/Enum.h"

namespace vantrel {

/// What the billing service says of a purchase.
VANTREL_ENUM(PurchaseResult, int32_t, Unknown = 0, SuccessSendToGs = 1, InvalidSignature = 2, Duplicate = 4,
             InvalidProduct = 5, PurchaseExpired = 8, InvalidApp = 9, InvalidTransactionId = 10, InvalidReceipt = 11,
             PurchaseNotFound = 13, InvalidPaymentData = 14)

}
