#include "extras/platforms/WebBank.h"

namespace vantrel::webbank {

VANTREL_TYPE(IdentityDto, Object,
    FIELD(AppKey, "appKey"),
    FIELD(Email, "userEmail"),
    FIELD(GameLocale, "gameLocale"),
    FIELD(GameSessionId, "gameSessionId"),
    FIELD(SegmentId, "segmentId"),
    FIELD(UserGameId, "userGameId"),
    FIELD(UserIp, "userIp"),
    FIELD(UserSocialId, "userSocialId"),
    FIELD(UserIsDepositor, "userIsDepositor"),
    FIELD(PlatformId, "platformId"))

VANTREL_TYPE(TransactionData, Object,
    FIELD(ProviderId, "paymentProviderId"),
    FIELD(ProviderMode, "paymentProviderMode"),
    FIELD(Description, "paymentDescription"),
    FIELD(Currency, "currency"),
    FIELD(Amount, "amount"),
    FIELD(PriceId, "priceId"),
    FIELD(QuestId, "questId"),
    FIELD(OfferId, "offerId"),
    FIELD(PromotionId, "promotionId"),
    FIELD(TriggerId, "triggerId"))

#define EVENT(Name)                                                                           \
    const EventNoExcept<>& BillingService::Name() {                                           \
        static const auto& event = *new EventNoExcept<>("BillingService." #Name);             \
        return event;                                                                         \
    }
EVENT(BankShown)
EVENT(BankClosed)
EVENT(PaymentSucceeded)
EVENT(ShowMeBank)

}
