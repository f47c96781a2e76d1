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

/// A payment through an offer of another company, for example TrialPay.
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

    /// Returns the id of the player who paid. This is the first part of a transaction id, for example "17" in "17.5.x".
    static String ParseUid(const String& transactionId);
    /// Returns the additional parameter of a payment. This is the third part of a transaction id, for example "x" in
    /// "17.5.x". Returns null if the id has fewer parts.
    static String ParseAdditionalParam(const String& transactionId);
};

}
