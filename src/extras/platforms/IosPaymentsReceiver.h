#pragma once

#include "model/payments/PaymentsPlugin.h"

namespace vantrel {

/// Receives the messages of the iOS store plugin, in builds that contain it. See `DeviceReceivers`.
class IosPaymentsReceiver : public Object {
    VANTREL_OBJECT(IosPaymentsReceiver)
    Weak<IPaymentEventsProcessor> Processor;

    void OnInitCompleteSuccess();
    void OnProductsLoadSuccess(const String& json);
    void OnPurchasesLoadSuccess(const String& json);
    void OnInventoryLoadFailed(const String& message);
    void OnPurchaseSuccess(const String& json);
    void OnPurchaseFailed(const String& json);
    void OnUserCancelPurchase();
    void OnConsumeSuccess();
    void OnErrorOccurred(const String& json);
};

}
