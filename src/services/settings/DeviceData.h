#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DeviceOSId, int32_t, None = 0, iOs = 1, Android = 2, WinStandalone = 3, WebGL = 4, Web = 5)

/// Data about this device and this build. It is sent to the services.
class DeviceData : public Object {
    VANTREL_OBJECT(DeviceData)
    DeviceOSId DeviceType = DeviceOSId::None;
    String DeviceLocale;
    String OperatingSystem;
    String OsVersion;
    String Device;
    String DeviceCodeName;
    String PushNotificationsToken;
    String ApplicationClientName;
    String BuildTag;
    String BuildVersion;
    String AppClientVersion;
    bool UseNewManifest = true;
    String ModelAndProduct;
    String ApiLevel;
    String IncrementalVersion;
    String TexturesCompression;
    String AndroidId;
    String VersionCode;
    String AdvertiserIdentifier;
    String VendorIdentifier;

    /// Returns the operating system, or `None` if it isn't known. If the game runs in a developer's editor, returns
    /// `Android`, because the editor simulates this system.
    DeviceOSId GetOsType() const;
};

}
