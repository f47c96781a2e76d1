#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/settings/DeviceData.h"

namespace vantrel {

/// The device's hardware and screen. Unknown values are 0 or empty.
class DeviceSystemInfo : public Object {
public:
    int32_t CoresCount = 0;
    String CpuName = "";
    String GpuName = "";
    String GpuVendorName = "";
    int32_t GpuMemory = 0;     // in MB
    int32_t DeviceMemory = 0;  // in MB
    int32_t ScreenHeight = 0;
    int32_t ScreenWidth = 0;
    float Xdpi = 0;
    float Ydpi = 0;

    /// Returns the data of this machine.
    static Ref<DeviceSystemInfo> Create(float xdpi, float ydpi);
    /// Sets the screen size in pixels. Call this before the login.
    static void SetScreen(int32_t width, int32_t height) noexcept;
};

/// All known data about the device. It is read only once, except for the advertising id, which arrives later.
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
    /// Receives the advertising id twice: first as a URL parameter, such as "AID=1A2B", and then alone.
    using TrackUserSignInCallback = Action<const String&, const String&>;

    virtual void Initialize(TrackUserSignInCallback trackUserSignIn, Action<const String&> referrerReceived) = 0;
    virtual Ref<MobileDaviceData> DeviceData() = 0;
    virtual bool NotificationsAreTurnedOn() = 0;
    /// Returns the device's own number for the network type, or -1 if it isn't known.
    virtual int32_t GetNetworkState() = 0;
    /// Returns the URL with which the program was opened. Later calls return an empty text.
    virtual String GetAndRemoveInputUrl() = 0;
    /// Passes the advertising id to the callback `trackUserSignIn` of Initialize() as soon as the id is known.
    virtual void TrackUserSingIn() = 0;
};

/// Gives access to the data about this device. Use this class only on the main thread.
class DeviceManager {
public:
    static Ref<IDeviceInfoProvider> DataProvider();
    /// Returns the advertising id in upper case, as the servers expect it. Returns null if the device hasn't sent it
    /// yet.
    static String AdvertisingId();
    /// Sets the object and method that receive the launch parameters as JSON. Does nothing if the device has no plugin
    /// that sends them.
    static void SetLaunchParamsReceiver(const String& receiverObjectName, const String& receiverMethod);
    /// For tests.
    static void Reset();
};

}
