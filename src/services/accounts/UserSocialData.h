#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// Data about a player's account, and about the player's accounts in social networks.
class UserSocialData : public Object {
    VANTREL_OBJECT(UserSocialData)
    String SocialId;
    String ProfileUrl;
    String FullName;
    String PhotoUrl;
    String Sex;
    String Locale;
    String CustomData;
    String HashedId;
    bool IsApproved = false;
    String FacebookEmail;
    int32_t PaymentTestGroup = 0;
    String FacebookId;
    int64_t OrvandiGlobalId = 0;  // 0 if there is none
    String SocialEmail;
    bool IncognitoMode = false;
    bool IsNppAvailable = false;
    List<String> FbPermissions;
    String AuthTransparentData;
    String AppleId;
    String AppleEmail;
    String ViberId;

    // Fields that are used only on this device.
    String PortalFbUid;
    String PortalSocialName;
    String PortalEmail;
    String PortalBirthDate;
    String PortalFbBi;
    float PortalGlobalId = 0;
    String AdvReferrer;
    int32_t UserType = 0;

    String ToString() const override;
};

}
