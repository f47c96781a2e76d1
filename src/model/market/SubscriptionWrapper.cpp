#include "model/market/SubscriptionWrapper.h"

#include "model/market/UserSubscriptionData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

Ref<Subscription> SubscriptionWrapperReadOnly::Current() const {
    const auto& data = GameData().SubscriptionData;
    return data ? data->CurrentSubscription : nullptr;
}

bool SubscriptionWrapperReadOnly::IsActive() const {
    const auto current = Current();
    return current && current->IsActive;
}

bool SubscriptionWrapperReadOnly::HasEnoughInsurance(double goldMoney) const {
    return IsActive() && goldMoney <= Current()->InsuranceLimit - Current()->InsuranceUsed;
}

void SubscriptionWrapper::UseInsurance(double goldMoney) {
    Current()->InsuranceUsed += goldMoney;
    OnChanged.Enqueue();
}

}
