#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The type of the device's network connection. The device reports it as one of these numbers, so they must not change.
VANTREL_ENUM(NetworkState, int32_t,
    Error = -2,
    NotConnected = -1,
    Mobile = 0,
    Wifi = 1,
    MobileMms = 2,
    MobileSupl = 3,
    MobileDun = 4,
    MobileHipri = 5,
    Wimax = 6,
    Bluetooth = 7,
    Dummy = 8,
    Ethernet = 9,
    MobileFota = 10,
    MobileIms = 11,
    MobileCbs = 12,
    WifiP2P = 13,
    MobileIa = 14,
    Proxy = 16)

}
