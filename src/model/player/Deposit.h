#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class DepositFlag : int32_t;
enum class DepositType : int32_t;

VANTREL_ENUM(ThirdPartyPaymentFlag, int32_t, Unknown = 0, FbTrialPay = 1, FacebookNppPayment = 2)

/// A payment with real money.
class Deposit : public Object {
    VANTREL_OBJECT(Deposit)
    int32_t DepositId = 0;
    DepositType Type{};
    DepositFlag Flag{};
    DateTime Time;
    double Amount = 0;  // in the currency that belongs to `Type`
    int64_t AddedGoldMoney = 0;
    int64_t BonusGoldMoney = 0;
    int32_t UserLevel = 0;  // level of the player at the time of the payment
    String FbPaymentId;
    String OrderId;
};

/// A payment through the offer of a third party.
class ThirdPartyPayment : public Object {
    VANTREL_OBJECT(ThirdPartyPayment)
    DepositType Type{};
    ThirdPartyPaymentFlag Flag{};
    DateTime Time;
    double Amount = 0;
    int64_t AddedGoldMoney = 0;
    int64_t BonusGoldMoney = 0;
    int32_t UserLevel = 0;
};

class PaymentTransaction : public Object {
    VANTREL_OBJECT(PaymentTransaction)
    String TransactionId;  // several parts, separated by dots
    DateTime Date;
    bool Refunded = false;

    /// Returns the first part of a transaction id, which is the id of the player who paid.
    static String ParseUid(const String& transactionId);
    /// Returns the third part of a transaction id, or null if there are fewer parts.
    static String ParseAdditionalParam(const String& transactionId);
};

}
