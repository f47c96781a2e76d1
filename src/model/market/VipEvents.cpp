#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

namespace {

/// A VIP level gives its bonuses only for a limited time. This event happens at the end of this time.
class NEventVipState : public NEvent {
public:
    explicit NEventVipState(const Ref<VipState>& state) : NEvent(state->EndTime, state), _state(state) {}

protected:
    /// Extends the time of the bonuses if the player has switched on the automatic renewal and can pay. Otherwise ends
    /// the bonuses.
    void PostProcess(UserEditGuard& user, DateTime) override {
        if (TryContinue(user)) return;
        // Read this bonus now, because it is 0 after SetActiveState().
        const bool hadRobberyBonus = user.Vip().GetRobberyCounterBonus() != 0;
        user.Vip().SetActiveState(nullptr);
        const auto activator = StaticBlackMarketData::Find(_state->ActivatorId);
        user.Notifications().Enqueue(New<EffectExpiredNotification>(activator), Time());
        // The player can rob only a limited number of times, and the bonus raises this limit if the server has turned
        // on `IsCheatGrabFixed`. The limit is now lower, so compute again when the next robbery is possible.
        if (hadRobberyBonus && Features()->IsCheatGrabFixed) user.Units().RefreshNextAvailableRobberyDate();
        // Compute the sums of all the player's bonuses again, now without those of the VIP level.
        user.ConstructionData()->UpdateAcceleration(user, Time());
    }

private:
    /// The player has used an item to activate the VIP level. Buys this item again and extends the time of the level by
    /// the item's duration. Returns false if the player hasn't switched on the automatic renewal or can't pay.
    bool TryContinue(const UserEditGuard& user) const {
        const auto item = _state->Continue ? StaticBlackMarketData::Find(_state->ActivatorId) : nullptr;
        const auto price = item && item->VipActivatorData ? user.Shop().GetBlackMarketItemPrice(item) : nullptr;
        if (!price || !user.Resources().IsEnough(price)) return false;
        _state->StartTime = _state->EndTime;
        _state->EndTime = _state->StartTime.AddSeconds(item->VipActivatorData->DurationSeconds);
        user.Resources().Subtract(*price);
        return true;
    }

    const Ref<VipState> _state;
};

}

Ref<INEvent> EventSources::Vip(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->VipData;
    const auto state = data && Features()->Vip->Enabled ? data->ActiveState : nullptr;
    return state && state->EndTime <= time ? New<NEventVipState>(state) : nullptr;
}

}
