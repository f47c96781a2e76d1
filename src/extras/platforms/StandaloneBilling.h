#pragma once

#include "extras/platforms/StandaloneCommands.h"

namespace vantrel {
class UserPromotionOffer;
enum class VirtualCurrencyType : int32_t;
}

namespace vantrel::standalone {

VANTREL_ENUM(BankEvent, int32_t, BANK_OPENED = 0, BANK_CLOSED = 1, BANK_PAYMENT_FAILED = 2, BANK_PAYMENT_CANCELLED = 3,
             BANK_PAYMENT_SUCCESS = 4)

class IdentityDto : public Object {
    VANTREL_OBJECT(IdentityDto)
    String GameId;
    String NetworkId;
    String AppKey;
    String GameLocale;
    int64_t UserGameId = 0;
    String UserSocialId;
    String UserName;
    String Email;
    String GameSessionId;
    int32_t SegmentId = 0;
    String UserIp;
};

class OfferPackage : public Object {
    VANTREL_OBJECT(OfferPackage)
    int32_t Id = 0;
    int32_t PromotionId = 0;
    std::optional<int32_t> PromotionRunId;
    Guid ExposureId;

    OfferPackage() noexcept = default;
    explicit OfferPackage(const UserPromotionOffer& offer);
};

/// A pack that the player can buy in the launcher's bank. The launcher is the program that has started the game.
class Package : public Object {
    VANTREL_OBJECT(Package)
    int64_t PricePackId = 0;
    String SessionId;
    int32_t UserLevel = 0;
    String Title;
    String ImageUrl;
    int64_t TotalValue = 0;
    int64_t OfferId = 0;
    List<Ref<OfferPackage>> UserOffers;
    // Fields that aren't part of the package's JSON. OpenBank() copies them to other parts of the request.
    std::optional<int64_t> UserOfferId;
    VirtualCurrencyType CurrencyType{};
    String UserName;
};

class StandaloneBillingCmd : public PipeRequestCmd {
public:
    explicit StandaloneBillingCmd(const Ref<Package>& package);
};

/// Opens the launcher's bank, in which the players of a desktop build pay. The launcher is the program that has started
/// the game. Use this class only on the main thread.
class Billing {
public:
    static void Init(Ref<IdentityDto> identity);
    static Ref<IdentityDto> GetIdentityDto();
    /// Returns a command that opens the bank. The caller executes it. The game is blocked while the bank is open.
    static Ref<PipeRequestCmd> OpenBank(const Ref<Package>& package);
};

}
