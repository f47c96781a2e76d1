#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class BillingPaymentSettings;
class FaultDto;
enum class DeviceOSId : int32_t;

/// What the commands to the billing service have in common.
class BillingHelper {
public:
    /// That of all payments by this client.
    static constexpr int32_t PaymentMethodId = 13;

    /// Decides on the store; `None` is a developer's machine, with a store of its own.
    static DeviceOSId DeviceType();
    /// Absent for a device that has no store.
    static Ref<const BillingPaymentSettings> StoreSettings(DeviceOSId device);
    /// Whether anything can be bought for real money here.
    static bool HasStore();
    /// Whether the billing service sells without asking for money.
    static bool NobodyPays();

    static String UserSocialId();
    static String AppKey();
    /// Of the current account; absent when it has none.
    static String Email();
    /// Shows the store who buys, without telling it.
    static String GetHash(const String& userSocialId);

    /// Tells the player that a purchase went wrong, and offers the support.
    static void ShowError(const FaultDto& fault);
};

}
