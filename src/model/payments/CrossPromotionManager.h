#pragma once

#include "core/UserEvent.h"
#include "services/side/PromoCmd.h"

namespace vantrel {

/// An offer of another game, which screens show while it is active. Main thread only.
class CrossPromotionManager : public Object {
public:
    const UserEvent<> InfoRecieved{"CrossPromotionManager.InfoRecieved"};

    const String& ImageUrl() const noexcept { return _imageUrl; }
    const String& RedirectUrl() const noexcept { return _redirectUrl; }
    const String& Text() const noexcept { return _text; }
    /// Reports that the player has followed the offer.
    const String& OpenEventLink() const noexcept { return _openEventLink; }

    void SetInfo(const String& imageUrl, const String& redirectUrl, const String& text, const String& openEventLink);
    bool IsActive() const noexcept;

private:
    String _imageUrl, _redirectUrl, _text, _openEventLink;
};

class CrossPromoInfo : public Object {
    VANTREL_OBJECT(CrossPromoInfo)
    String ImageUri;
    String RedirectUri;
    String Text;
    String OpenEventLink;
};

/// Asks for the offer, once for each sign-in. When there is none, or no answer, the last one stays. Throws when the
/// server has named no address.
class GetCrossPromoInfoCmd : public PromoCmd<GetCrossPromoInfoCmd, CrossPromoInfo> {
public:
    GetCrossPromoInfoCmd();

protected:
    void OnOk(const Ref<CrossPromoInfo>& output) override;
};

}
