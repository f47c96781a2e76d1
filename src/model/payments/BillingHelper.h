#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class BillingPaymentSettings;
class FaultDto;
enum class DeviceOSId : int32_t;

/// Helper functions for the commands to the billing service.
class BillingHelper {
public:
    /// Tells the billing service how the player pays. 13 means a purchase in a mobile game.
    static constexpr int32_t PaymentMethodId = 13;

    /// Returns the operating system, which determines the store. `DeviceOSId::None` means a developer's machine, which
    /// has a simulated store.
    static DeviceOSId DeviceType();
    /// Returns the billing addresses for the store of this device, or null if the device has no store.
    static Ref<const BillingPaymentSettings> StoreSettings(DeviceOSId device);
    /// Returns true if the player can buy things for real money on this device.
    static bool HasStore();
    /// Returns true on a developer's machine, where the store is simulated and purchases cost nothing.
    static bool IsStoreSimulated();

    static String UserSocialId();
    static String AppKey();
    /// Returns the e-mail address of the current account, or null if it has none.
    static String Email();
    /// Returns a hash of the player's id. The store uses the hash to recognise the player but can't read the id.
    static String GetHash(const String& userSocialId);

    /// Shows an error message about a failed purchase, with a link to the support.
    static void ShowError(const FaultDto& fault);
};

}
