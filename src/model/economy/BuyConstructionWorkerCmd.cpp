#include "model/economy/BuyConstructionWorkerCmd.h"

#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/player/ConstructionData.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyConstructionWorkerOutput, Object,
    FIELD(Price, "r"))

BuyConstructionWorkerCmd::BuyConstructionWorkerCmd()
    : UserEditCmd("BuyConstructionWorker"), _payment(FirebaseItemCategory::ConstructionWorker) {
    EventCategory = vantrel::EventCategory::Shop;
}

void BuyConstructionWorkerCmd::Validate(const UserReadGuard& user) {
    if (user.Workers().MaxWorkersCountReached())
        throw ClientLogicException(ErrorCode::Shop_ConstructionWorkersCountLimitReached,
                                   "Construction workers count limit reached");
    _payment.Require(user, user.Workers().GetWorkerNextPrice(), "not enought resources");
}

/// Takes the payment and adds a permanent builder before the server has answered.
void BuyConstructionWorkerCmd::PreEdit(UserEditGuard& user) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo([](UserEditGuard& user) { user.Workers().TryUpdate(); });
    AddUndo(_payment.Pay(user));
    const auto& construction = user.ConstructionData();
    AddUndo(Raise(*construction, &ConstructionData::ConstructionWorkersCount, 1));

    // The server can set one limit for permanent and temporary builders together. If the new permanent builder exceeds
    // this limit, one temporary builder leaves. The server removes the first one in the list, so do this here too.
    auto& leavingTimes = construction->AdditionalWorkersExpireDateTimes;  // one for each temporary builder
    const int32_t limit = StaticData::Current()->ConstructionData->GetMaxWorkersCount();
    const bool isLimitShared = !Features()->Shop->SeparatedConstructionWorkers;
    if (isLimitShared && !leavingTimes.IsNullOrEmpty() &&
        leavingTimes.Count() + construction->ConstructionWorkersCount > limit)
        AddUndo(Take(leavingTimes, leavingTimes.First()));
    user.Workers().TryUpdate();
}

void BuyConstructionWorkerCmd::Edit(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) {
    _payment.Settle(user, output->Price);
}

void BuyConstructionWorkerCmd::Finish(UserEditGuard&, const Ref<BuyConstructionWorkerOutput>&) { _payment.Report(); }

}
