/*
 * Builds the command that asks the launcher to open its bank. `Init` stores the player's identity,
 * `OpenBank` adds the name from the package to it, and the constructor of `StandaloneBillingCmd`
 * combines identity and package through `MakeRequest`. Events about the user's edit state mark the
 * start and the end of the command.
 */
#include "extras/platforms/StandaloneBilling.h"

#include "base/Register.h"
#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "json/JsonMain.h"
#include "model/market/UserPromotionOffer.h"

namespace vantrel::standalone {

VANTREL_TYPE(IdentityDto, Object,
    FIELD(GameId, "gameId"),
    FIELD(NetworkId, "networkId"),
    FIELD(AppKey, "appKey"),
    FIELD(GameLocale, "gameLocale"),
    FIELD(UserGameId, "userGameId"),
    FIELD(UserSocialId, "userSocialId"),
    FIELD(UserName, "userName"),
    FIELD(Email, "userEmail"),
    FIELD(GameSessionId, "gameSessionId"),
    FIELD(SegmentId, "segmentId"),
    FIELD(UserIp, "userIp"))

VANTREL_TYPE(OfferPackage, Object,
    FIELD(Id, "id"),
    FIELD(PromotionId, "promotionId"),
    FIELD(PromotionRunId, "promotionRunId"),
    FIELD(ExposureId, "exposureId"))

VANTREL_TYPE(Package, Object,
    FIELD(PricePackId, "pricePackId"),
    FIELD(SessionId, "sessionId"),
    FIELD(UserLevel, "userLevel"),
    FIELD(Title, "title"),
    FIELD(ImageUrl, "imageUrl"),
    FIELD(TotalValue, "totalValue"),
    FIELD(OfferId, "offerId"),
    FIELD(UserOffers, "userOffers"),
    HIDDEN(UserOfferId),
    HIDDEN(CurrencyType),
    HIDDEN(UserName))

OfferPackage::OfferPackage(const UserPromotionOffer& offer)
    : Id(offer.PackageId),
      PromotionId(offer.PromotionId),
      PromotionRunId(offer.PromotionRunId),
      ExposureId(offer.PromotionExposureId) {}

namespace {

class ClientPaymentInfo : public Object {
    VANTREL_OBJECT(ClientPaymentInfo)
    VirtualCurrencyType GameCurrency{};
    std::optional<int64_t> OfferId;
};
VANTREL_TYPE(ClientPaymentInfo, Object,
    FIELD(GameCurrency, "ct"),
    FIELD(OfferId, "o"))

class BillingData : public Object {
    VANTREL_OBJECT(BillingData)
    Ref<IdentityDto> LoadParams;
    // The type is qualified because the member has the same name, which would otherwise change the
    // meaning of `Package` inside the class.
    Ref<standalone::Package> Package;
    String CustomData;
};
VANTREL_TYPE(BillingData, Object,
    FIELD(LoadParams, "loadParams"),
    FIELD(Package, "package"),
    FIELD(CustomData, "customData"))

class BillingRequest : public Object {
    VANTREL_OBJECT(BillingRequest)
    String MethodData = "billing";
    Ref<BillingData> Data = New<BillingData>();
};
VANTREL_TYPE(BillingRequest, Object,
    FIELD(MethodData, "method"),
    FIELD(Data, "data"))

/// Returns the request that asks the launcher to open its bank, where the player pays for the package. The request also
/// says who pays: `LoadParams` contains the player's id and name.
Ref<const Object> MakeRequest(const Ref<Package>& package) {
    const auto info = New<ClientPaymentInfo>();
    info->GameCurrency = package->CurrencyType;
    info->OfferId = package->UserOfferId;
    const auto request = New<BillingRequest>();
    // This refers to the shared identity and isn't a copy of it.
    request->Data->LoadParams = Billing::GetIdentityDto();
    request->Data->Package = package;
    // `CustomData` is a string that itself contains JSON, with the currency type under "ct" and
    // the offer's id under "o".
    request->Data->CustomData = JsonMain::ToJsonStr(info);
    return request;
}

// Returns a reference to the stored pointer so that `Init` can replace it.
Ref<IdentityDto>& Identity() {
    static auto& identity = *new Ref<IdentityDto>();
    return identity;
}

}

StandaloneBillingCmd::StandaloneBillingCmd(const Ref<Package>& package)
    : PipeRequestCmd("StandaloneBillingCmd ", MakeRequest(package)) {}

// Must run before `OpenBank`, which writes into the stored identity.
void Billing::Init(Ref<IdentityDto> identity) { Identity() = std::move(identity); }
Ref<IdentityDto> Billing::GetIdentityDto() { return Identity(); }

/// The launcher is the program that has started the game. The player pays for the package in its bank.
Ref<PipeRequestCmd> Billing::OpenBank(const Ref<Package>& package) {
    // The name stays in the shared identity after this call, until the next package or `Init`
    // replaces it.
    Identity()->UserName = package->UserName;  // StandaloneBillingCmd sends the identity
    // `setState` only makes a callback; the event is enqueued when the callback runs. That can be
    // after this method has returned, so `state` is captured by value.
    const auto setState = [](UserEditState state) {
        return [state] { StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state}); };
    };
    // The two callbacks belong together: without the second one, nothing here would lift the
    // blocked state again.
    return New<StandaloneBillingCmd>(package)
        ->IfStarting(setState(UserEditState::Blocked))
        ->IfFinished(setState(UserEditState::Unblocked));
}

}
