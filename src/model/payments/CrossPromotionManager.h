#pragma once

#include "core/UserEvent.h"
#include "services/side/PromoCmd.h"

namespace vantrel {

/// An advertisement for another game. Screens show it if IsActive() returns true, which means that the server has sent
/// all parts of the advertisement. Use this class only on the main thread.
class CrossPromotionManager : public Object {
public:
    const UserEvent<> InfoReceived{"CrossPromotionManager.InfoReceived"};

    const String& ImageUrl() const noexcept { return _imageUrl; }
    const String& RedirectUrl() const noexcept { return _redirectUrl; }
    const String& Text() const noexcept { return _text; }
    /// The client sends a request to this address when the player opens the advertisement.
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

/// Requests the advertisement. Call this once for each sign-in. If the request fails or there is no advertisement, the
/// previous one stays. The constructor throws if the server hasn't sent the address for the request.
class GetCrossPromoInfoCmd : public PromoCmd<GetCrossPromoInfoCmd, CrossPromoInfo> {
public:
    GetCrossPromoInfoCmd();

protected:
    void OnOk(const Ref<CrossPromoInfo>& output) override;
};

}
