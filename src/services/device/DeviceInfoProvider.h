#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/settings/DeviceData.h"

namespace vantrel {

/// Hardware and screen. What the machine doesn't tell is 0 or "".
class DeviceSystemInfo : public Object {
public:
    int32_t CoresCount = 0;
    String CpuName = "";
    String GpuName = "";
    String GpuVendorName = "";
    int32_t GpuMemory = 0;     // MB
    int32_t DeviceMemory = 0;  // MB
    int32_t ScreenHeight = 0;
    int32_t ScreenWidth = 0;
    float Xdpi = 0;
    float Ydpi = 0;

    /// Of this machine.
    static Ref<DeviceSystemInfo> Create(float xdpi, float ydpi);
    /// Its size in pixels, as whoever shows the game knows it. Before the login.
    static void SetScreen(int32_t width, int32_t height) noexcept;
};

/// All that is known of the device. Read once; the advertising id comes later.
class MobileDaviceData : public Object {
public:
    DeviceOSId DeviceType = DeviceOSId::None;
    String DeviceLocale;
    String OperatingSystem;
    String OsVersion;
    String Device;
    String DeviceCodeName;
    String PushNotificationsToken;
    String ApplicationClientName;
    String DeviceDataFolder;
    String DeviceUniqueIdentifier;
    String UserAgent;
    String AdvertiserIdentifier;
    Ref<vantrel::DeviceSystemInfo> DeviceSystemInfo;
    String ModelAndProduct;
    String ApiLevel;
    String IncrementalVersion;
    String AndroidId;
    String VersionCode;
    String VendorIdentifier;
};

class IDeviceInfoProvider : public Interface {
public:
    /// Gets the parameters of an address and the advertising id, to report for attribution.
    using TrackUserSignInCallback = Action<const String&, const String&>;

    virtual void Initialize(TrackUserSignInCallback trackUserSignIn, Action<const String&> referrerReceived) = 0;
    virtual Ref<MobileDaviceData> DeviceData() = 0;
    virtual bool NotificationsAreTurnedOn() = 0;
    /// As the device numbers it; -1 when it doesn't tell.
    virtual int32_t GetNetworkState() = 0;
    /// The address that the program was opened with; only the first call gets it.
    virtual String GetAndRemoveInputUrl() = 0;
    /// Reports the advertising id, as soon as it is known.
    virtual void TrackUserSingIn() = 0;
};

/// The one provider of this device. On the main thread.
class DeviceManager {
public:
    static Ref<IDeviceInfoProvider> DataProvider();
    /// In upper case, as the servers take it; absent as long as the device hasn't told it.
    static String AdvertisingId();
    /// Where the launch parameters go, as one JSON text. None come where there is no such plugin.
    static void SetLaunchParamsReceiver(const String& receiverObjectName, const String& receiverMethod);
    /// For tests.
    static void Reset();
};

}
