#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Register.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

/// The bank in browser builds, where a web page around the game sells the products. Desktop and phone builds don't use
/// it.
namespace vantrel::webbank {

VANTREL_ENUM(BillingProcessType, int32_t, Transaction = 1, Payment = 2, RegularPacksLoaded = 3, FbMobileRatesLoaded = 4)
VANTREL_ENUM(BillingStatusType, int32_t, Success = 1, Error = 2, Initiated = 3)

template <class T>
class BillingResponse : public Object {
    VANTREL_OBJECT(BillingResponse)
    BillingProcessType Code{};
    BillingStatusType Status{};
    Held<T> Payload{};
};
VANTREL_TEMPLATE_TYPE((class T), BillingResponse, (T), Object,
    FIELD(Code, "code"),
    FIELD(Status, "status"),
    FIELD(Payload, "payload"))

class IdentityDto : public Object {
    VANTREL_OBJECT(IdentityDto)
    String AppKey;
    String Email;
    String GameLocale;
    String GameSessionId;
    int32_t SegmentId = 0;
    int64_t UserGameId = 0;
    String UserIp;
    String UserSocialId;
    bool UserIsDepositor = false;
    int32_t PlatformId = 0;
};

class TransactionData : public Object {
    VANTREL_OBJECT(TransactionData)
    int32_t ProviderId = 0;
    std::optional<int32_t> ProviderMode;
    String Description;
    String Currency;
    std::optional<float> Amount;
    std::optional<int32_t> PriceId;
    std::optional<int32_t> QuestId;
    std::optional<int32_t> OfferId;
    std::optional<int32_t> PromotionId;
    std::optional<int32_t> TriggerId;
};

class BillingService {
public:
    static const EventNoExcept<>& BankShown();
    static const EventNoExcept<>& BankClosed();
    static const EventNoExcept<>& PaymentSucceeded();
    static const EventNoExcept<>& ShowMeBank();

    static void ShowBank(const String& bankDtoJson) { BankShown().Dispatch(); }

    // The web page that contains the game calls these functions.
    static void OnWebBankClose() { BankClosed().Dispatch(); }
    static void OnPaymentSuccess() { PaymentSucceeded().Dispatch(); }
    static void OnShowMeBankPlease() { ShowMeBank().Dispatch(); }
};

}
