/*
 * Reads the player's progress in bluelight events from `UserBluelightData` and edits the bonus ids
 * stored there. Lookups go through States(), which turns missing data into an empty list, so they
 * find null instead of failing.
 */
#include "model/market/BluelightWrapper.h"

#include "base/Number.h"
#include "model/config/StaticData.h"
#include "model/market/UserBluelightData.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/DepositType.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(BluelightWrapper, UserBluelightData, "bl")

const Ref<UserBluelightData>& BluelightWrapper::BluelightData() const { return GameData().Get<UserBluelightData>(); }

double BluelightWrapper::PointsOverflow() const { return HasData() ? BluelightData()->PointsOverflow : 0; }

List<Ref<BluelightState>> BluelightWrapper::States() const {
    if (!HasData() || !BluelightData()->BluelightByEventIds) return List<Ref<BluelightState>>::New();
    return BluelightData()->BluelightByEventIds.Values();
}

Ref<BluelightState> BluelightWrapper::GetState(int64_t eventId) const {
    return States().FirstOrDefault([&](const auto& state) { return state->EventId == eventId; });
}

Ref<BluelightState> BluelightWrapper::GetActive() const {
    // Uses the game data's `NormalizationTime` as the current time. If several events are active,
    // the first one in the list wins.
    return States().FirstOrDefault([this](const auto& state) { return state->IsActive(GameData().NormalizationTime); });
}

int32_t BluelightWrapper::GetPointsToNextStep(const Ref<BluelightState>& state) {
    return state ? ToInt32(state->PointsRequired) - ToInt32(state->Points) : -1;
}

double BluelightWrapper::GetPointByPrice(double price) {
    const auto& rates = StaticData::Current()->BluelightCurrencies2;
    const auto type = static_cast<int32_t>(PaymentsManager::GetDepositType());
    // A deposit type without a rate earns 0 points. Halves go to the even number: a price of 5 at
    // a rate of 0.5 gives 2.5, so 2 points, but 7 gives 3.5, so 4.
    return rates ? RoundHalfToEven(price * rates.GetValueOrDefault(type)) : 0;
}

bool BluelightWrapper::RemoveBonus(int64_t eventId, int32_t bonusId) {
    // `state` is a shared reference, so the removal below changes the player's stored data.
    const auto state = GetState(eventId);
    return state && state->ObtainedBonusIds && state->ObtainedBonusIds.Remove(bonusId);
}

bool BluelightWrapper::AddBonus(int64_t eventId, int32_t bonusId) {
    const auto state = GetState(eventId);
    // A missing list isn't created here, so the bonus is then not recorded.
    if (!state || !state->ObtainedBonusIds) return false;
    state->ObtainedBonusIds.Add(bonusId);
    return true;
}

}
