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
    double Amount = 0;  // in the currency of its type
    int64_t AddedGoldMoney = 0;
    int64_t BonusGoldMoney = 0;
    int32_t UserLevel = 0;  // of the player at that time
    String FbPaymentId;
    String OrderId;
};

/// A payment through an outside offer.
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
    String TransactionId;  // parts joined by points
    DateTime Date;
    bool Refunded = false;

    /// Who paid: the first part of a transaction's id.
    static String ParseUid(const String& transactionId);
    /// The third part; absent for shorter ids.
    static String ParseAdditionalParam(const String& transactionId);
};

}
