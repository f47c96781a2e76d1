/*
 * Registers the player's social data and gives it a short text form. Fields with a key belong to
 * the exchanged data, while HIDDEN marks those that are used only on this device.
 */
#include "services/accounts/UserSocialData.h"

#include "base/Register.h"
#include "base/text/Format.h"

namespace vantrel {

VANTREL_TYPE(UserSocialData, Object,
    FIELD(SocialId, "i"),
    FIELD(ProfileUrl, "s"),
    FIELD(FullName, "n"),
    FIELD(PhotoUrl, "u"),
    FIELD(Sex, "x"),
    FIELD(Locale, "l"),
    FIELD(CustomData, "d"),
    FIELD(HashedId, "h"),
    FIELD(IsApproved, "a"),
    FIELD(FacebookEmail, "fem"),
    FIELD(PaymentTestGroup, "tg"),
    FIELD(FacebookId, "f"),
    FIELD(OrvandiGlobalId, "gi"),
    FIELD(SocialEmail, "se"),
    FIELD(IncognitoMode, "im"),
    FIELD(IsNppAvailable, "np"),
    FIELD(FbPermissions, "p"),
    FIELD(AuthTransparentData, "atd"),
    FIELD(AppleId, "aid"),
    FIELD(AppleEmail, "aem"),
    FIELD(ViberId, "v"),
    HIDDEN(PortalFbUid),
    HIDDEN(PortalSocialName),
    HIDDEN(PortalEmail),
    HIDDEN(PortalBirthDate),
    HIDDEN(PortalFbBi),
    HIDDEN(PortalGlobalId),
    HIDDEN(AdvReferrer),
    HIDDEN(UserType))

String UserSocialData::ToString() const {
    // Contains only these four values. The e-mail addresses and the separate Facebook, Apple and
    // Viber ids are left out.
    return Format("SI:{0},FullName:{1},Photo:{2},Sex:{3}", SocialId, FullName, PhotoUrl, Sex);
}

}
