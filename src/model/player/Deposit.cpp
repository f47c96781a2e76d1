/*
 * Registers the fields of the payment classes under short keys, and splits transaction ids at
 * their dots to read single parts.
 */
#include "model/player/Deposit.h"

#include "base/List.h"
#include "base/Register.h"
#include "model/player/DepositType.h"

namespace vantrel {

// A key is unique only within its type: "i" is `DepositId` here, but `TransactionId` in
// `PaymentTransaction`.
VANTREL_TYPE(Deposit, Object,
    FIELD(DepositId, "i"),
    FIELD(Type, "t"),
    FIELD(Flag, "f"),
    FIELD(Time, "d"),
    FIELD(Amount, "v"),
    FIELD(AddedGoldMoney, "g"),
    FIELD(BonusGoldMoney, "b"),
    FIELD(UserLevel, "l"),
    FIELD(FbPaymentId, "p"),
    FIELD(OrderId, "o"))

VANTREL_TYPE(ThirdPartyPayment, Object,
    FIELD(Type, "t"),
    FIELD(Flag, "f"),
    FIELD(Time, "d"),
    FIELD(Amount, "v"),
    FIELD(AddedGoldMoney, "g"),
    FIELD(BonusGoldMoney, "b"),
    FIELD(UserLevel, "l"))

VANTREL_TYPE(PaymentTransaction, Object,
    FIELD(TransactionId, "i"),
    FIELD(Date, "d"),
    FIELD(Refunded, "r"))

String PaymentTransaction::ParseUid(const String& transactionId) { return transactionId.Split('.').First(); }

String PaymentTransaction::ParseAdditionalParam(const String& transactionId) {
    const auto parts = transactionId.Split('.');
    // Index 2 needs at least three parts. So "17.5" has no parameter, and "17.5.x.y" gives "x"
    // without the rest.
    return parts.Count() > 2 ? parts[2] : String();
}
}
