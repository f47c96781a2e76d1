/*
 * Registers the gold journal, its records and their sources under short keys. The same key, such
 * as "s", stands for a different field in each type.
 */
#include "model/player/GoldMoneyJournal.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"

namespace vantrel {

VANTREL_TYPE(GoldMoneySource, Object,
    FIELD(Type, "t"),
    FIELD(CountBySourceId, "s"),
    FIELD(BlackMarketItemId, "i"))

VANTREL_TYPE(GoldMoneyJournalRecord, Object,
    FIELD(Source, "s"),
    FIELD(RecordTime, "t"),
    FIELD(Amount, "a"),
    FIELD(Balance, "b"))

VANTREL_TYPE(GoldMoneyJournal, Object,
    FIELD(IncomeRecords, "i"),
    FIELD(SpendingRecords, "s"))

}
